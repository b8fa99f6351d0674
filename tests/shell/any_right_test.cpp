#include "app/drawer/drawer_module.h"
#include "app/shell/menu.h"
#include "tests/shell/any_hand.h"
#include "tests/shell/office_and_till.h"

namespace zeq {
namespace {

/// People with roles that nobody has thought of press what the till offers them. ZEQ_ROLES=20 has so many of
/// them at work, ZEQ_ROLES_SEED gives them other rights.
class AnyRight : public OfficeAndTill {
  protected:
    std::set<Permission> anyRights() {
        std::set<Permission> rights;
        for (const auto& each : namesOf<Permission>())
            if (hand.random.bounded(2)) rights.insert(each.value);
        return rights;
    }
    QString openAnyPage() {
        const StaffAccess& person = **till->access().signedIn();
        std::vector<QString> open;
        for (const MenuPage& page : menuPages())
            if (linkOpens(factsOfRights(person), page)) open.push_back(page.id);
        const QString id = hand.any(open);
        till->host().write(OpenMenuChange{{}, id});
        return id;
    }
    QString doAnything() {
        const int what = hand.random.bounded(100);
        if (what < 10) return openAnyPage();
        if (what < 75) {
            return hand.tapAnything(*window, [](const Control& control, int part) {
                const auto* parts = dynamic_cast<const PaintedParts*>(&control);
                // They name what is still to be done, also where that takes somebody else.
                const QString& key = control.objectName();
                const bool isReminder = key.startsWith(u"drawer-unpaid-") || key.startsWith(u"missing-");
                return !isReminder && control.canAct() &&
                       (part < 0 ? control.hasWork() : parts->part(part).enabled);
            });
        }
        if (what < 90)
            hand.typeAnything(*window);
        else {
            const QString at = window->focusWidget() ? window->focusWidget()->objectName() : QString();
            hand.pressAnyKey(*window);
            return u"key at "_s + at;
        }
        return {};
    }
    void expectNoRefusal(const QStringList& steps) {
        NoticeQueue& notices = layerOf(&window->stage()).notices();
        for (const Notice& notice : std::vector(*notices)) {
            EXPECT_FALSE(notice.text.startsWith(u"Эрх дутуу"))
                << notice.text.toStdString() << " after " << steps.join(u", ").toStdString();
            notices.dismiss(notice.id);
        }
    }

    AnyHand hand{wishedNumber("ZEQ_ROLES_SEED", 7)};
};

TEST_F(AnyRight, OpensWhatTheTillOffers) {
    const int roles = wishedNumber("ZEQ_ROLES", 0);
    if (roles == 0) GTEST_SKIP() << "ZEQ_ROLES says how many people come";
    grant(allRights());
    till->drawer().openDay(Tugriks(50'000));
    for (int role = 0; role < roles; ++role) {
        until([&] { return !till->sync().pull().status()->isRunning; });
        // A form that the last person left open offers what only they could do.
        till->lock();
        settle();
        signIn();
        const std::set<Permission> rights = anyRights();
        grant(rights);
        QString names;
        for (const Permission right : rights)
            names += wireText(right) + u' ';
        SCOPED_TRACE(names.toStdString());
        // What was open closes with the change, and says so.
        layerOf(&window->stage()).notices().set({});
        QStringList steps;
        for (int press = 0; press < 500; ++press) {
            if (!*till->access().signedIn()) signIn();
            steps << doAnything();
            if (steps.size() > 6) steps.removeFirst();
            settle();
            expectNoRefusal(steps);
        }
        EXPECT_EQ(missedByServer(), std::set<QString>());
    }
}

}  // namespace
}  // namespace zeq

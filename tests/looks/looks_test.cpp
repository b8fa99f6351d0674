#include <gtest/gtest.h>

#include <QDir>
#include <QRegularExpression>
#include <QTest>

#include "app/core/literals.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/shell/menu.h"
#include "app/shell/shell_messages.h"
#include "app/shell/ui/terminal_shell.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "tests/business/year.h"
#include "tests/looks/judge.h"
#include "tests/support/print.h"

namespace zeq {
namespace {

/// The window of a till that has been at work for a day, for somebody who looks at everything in it.
class Looks : public Year {
  public:
    explicit Looks(QSize shape, double textScale) : Year(7), shape_(shape), textScale_(textScale) {
        setMotionPreferences({.animationsDisabled = true});
        liveDay(60min);
        open();
        pass(40min);
        till_ = business_.tills()[0].get();
        till_->restart([this](Till& till) { addTillPages(till, theme_, preferences_); });
        // Nobody touches it with a finger.
        till_->till().settings().setIdleLockMinutes(0);
        signInOwner();
        till_->database().run("UPDATE mirror_branches SET sales_channels = ?",
                              uR"(["register","table","counter","booking"])"_s);
        window_ = std::make_unique<TillWindow>(till_->till(), theme_, preferences_);
        preferences_.set({textScale, true});
        window_->resize(shape);
        window_->show();
        window_->activateWindow();
        rest();
    }
    ~Looks() override { window_.reset(); }

    void lookAtEverything() {
        for (const auto& section : menuSections())
            lookAtPlace(section.id);
        for (const ModulePage* page : till_->till().host().pages()) {
            const MenuPage* entry = menuPage(page->id);
            if (entry && entry->mode != PageMode::onlyCounter) lookAtPlace(page->id);
        }
        EXPECT_GT(places_, 40);
    }

  private:
    /// Whatever opens is deaf to presses at first.
    void rest() { business_.pass(600ms); }
    void signInOwner() {
        till_->signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
        ASSERT_TRUE(*till_->till().access().signedIn());
        rest();
    }
    void go(const QString& place) {
        till_->till().host().write(OpenMenuChange{{}, place});
        rest();
    }
    QString place() {
        const auto* shell = window_->findChild<TerminalShell*>();
        if (!shell) return {};
        return shell->page() ? shell->page()->id : textOf(shell->section()).id;
    }
    bool isDialogOpen() { return window_->stage().layer().isOpen(); }

    /// The place itself, and what each kind of its buttons opens.
    void lookAtPlace(const QString& place) {
        go(place);
        if (this->place() != place) return;
        ++places_;
        look(place);
        std::set<QString> done;
        while (const auto next = nextPress(done)) {
            next->spot.press();
            rest();
            if (isDialogOpen() || next->isView) look(place + u'~' + next->key);
            for (int tries = 0; isDialogOpen() && tries < 6; ++tries) {
                QWidget* focus = window_->focusWidget();
                QTest::keyClick(focus ? focus : window_.get(), Qt::Key_Escape);
                rest();
            }
            ASSERT_FALSE(isDialogOpen()) << place.toStdString() << ' ' << next->key.toStdString();
            // Some buttons end somebody's work.
            if (!*till_->till().access().signedIn()) signInOwner();
            if (this->place() != place) go(place);
        }
    }

    struct Press {
        QString key;
        Spot spot;
        /// Shows another side of the same page.
        bool isView;
    };
    std::optional<Press> nextPress(std::set<QString>& done) {
        static const QRegularExpression number(u"[0-9a-f]{8}-[-0-9a-f]{27}|\\d+"_s);
        static const QRegularExpression barred(
            u"^menu-|^breadcrumb|^header|posapi-status|sync-status|update|lock|open-office"_s);
        for (const Press& press : presses()) {
            if (!press.key.isEmpty() && !press.key.contains(barred) &&
                done.insert(QString(press.key).remove(number)).second)
                return press;
        }
        return std::nullopt;
    }
    std::vector<Press> presses() {
        std::vector<Press> all;
        for (QWidget* widget : window_->findChildren<QWidget*>()) {
            auto* control = dynamic_cast<Control*>(widget);
            if (!control || !control->isVisibleTo(window_.get())) continue;
            const auto* parts = dynamic_cast<const PartsControl*>(control);
            if (!parts && control->canAct()) all.push_back({control->objectName(), {control, -1}, false});
            // Of long lists the first will do.
            const bool isChoice = control->inherits("zeq::KitSegmentedChoice");
            for (int part = 0; parts && part < std::min(parts->partCount(), isChoice ? 12 : 2); ++part)
                all.push_back({parts->part(part).key, {control, part}, isChoice});
        }
        return all;
    }

    void look(QString name) {
        for (const QString& fault : judge_.look(*window_))
            ADD_FAILURE() << name.toStdString() << ": " << fault.toStdString();
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        for (const auto& [mode, colour] :
             {std::pair(ThemeModeChoice::dark, u"dark"_s), {ThemeModeChoice::light, u"light"_s}}) {
            theme_.choose(mode);
            zeq::settle();
            window_->grab().save(u"%1/%2-%3-%4%5.png"_s.arg(folder, name.replace(u'/', u'_'), colour,
                                                            QString::number(shape_.width()),
                                                            textScale_ > 1 ? u"-large"_s : QString()));
        }
    }

    QSize shape_;
    double textScale_;
    int places_ = 0;
    PlayedTill* till_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> window_;
    Judge judge_;
};

struct Shape {
    QSize size;
    double textScale;
};

class Look : public testing::TestWithParam<Shape> {};

TEST_P(Look, EverythingCanBeRead) {
    Looks(GetParam().size, GetParam().textScale).lookAtEverything();
}

/// The shapes that have shown most faults; with pictures, all of them.
std::vector<Shape> shapes() {
    std::vector<Shape> shapes{{{1366, 768}, 1}, {{1024, 768}, 1.5}, {{600, 960}, 1.5}};
    if (qEnvironmentVariableIsSet("ZEQ_PICTURES"))
        shapes.insert(shapes.end(), {{{1366, 768}, 1.5}, {{1024, 768}, 1}, {{600, 960}, 1}});
    return shapes;
}

INSTANTIATE_TEST_SUITE_P(, Look, testing::ValuesIn(shapes()), [](const auto& shape) {
    return std::to_string(shape.param.size.width()) + (shape.param.textScale > 1 ? "Large" : "");
});

}  // namespace
}  // namespace zeq

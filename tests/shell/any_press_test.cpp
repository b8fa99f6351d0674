#include <gtest/gtest.h>

#include <QRandomGenerator>
#include <QTest>

#include "app/catalog/catalog.h"
#include "app/core/data_folder.h"
#include "app/core/open_page.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/kit/motion/motion.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/preview/preview.h"
#include "app/server/till_access.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "app/shell/window_channel.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

/// Somebody who tries the till presses, types and scans whatever comes, on all pages, while hours pass.
/// ZEQ_PRESSES=9000 does so for longer, ZEQ_PRESSES_SEED makes it somebody else: the even ones have a salon.
class AnyPress : public testing::Test {
  protected:
    static int number(const char* name, int usual) {
        return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : usual;
    }
    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        const QString business = seed % 2 ? u"shop"_s : u"salon"_s;
        till = std::make_unique<Till>(Till::Place{.folder = memoryFolder(), .previewOf = business}, windows);
        addTillPages(*till, theme, preferences);
        till->start();
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        window->resize(1366, 768);
        window->show();
        window->activateWindow();
        settle();
    }

    template <class T>
    const T& any(const std::vector<T>& all) {
        return all[size_t(random.bounded(int(all.size())))];
    }
    void signIn() {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.preselectSignInPerson(*till->access().staffOffered());
        signIn.setPinDigits(previewPin);
        waitFor(signIn.submitPinSignIn());
    }
    void tapAnything() {
        std::vector<QPoint> places;
        for (Control* control : window->findChildren<Control*>()) {
            const QString& key = control->objectName();
            if (!control->isVisible() || !layerOf(&window->stage()).isReachable(control)) continue;
            // Nobody shows this window on a screen, and the menu would lead out of each page at once.
            if (key == u"main-window-fullscreen" || (key.startsWith(u"menu-") && random.bounded(12)))
                continue;
            const auto* parts = dynamic_cast<const PaintedParts*>(control);
            const int part = parts && parts->partCount() > 0 ? random.bounded(parts->partCount()) : -1;
            if (part < 0 && !control->hasWork()) continue;
            const QPoint place = control->mapTo(window.get(), Spot{control, part}.box().center());
            if (window->rect().contains(place)) places.push_back(place);
        }
        if (!places.empty()) QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, any(places));
    }
    void typeAnything() {
        const std::vector texts{u"Миний цай"_s, u"4500"_s, u"5"_s, u"99112233"_s, u"-"_s};
        for (const QChar character : any(texts)) {
            QKeyEvent event(QEvent::KeyPress, character.toUpper().unicode(), {}, QString(character));
            if (window->focusWidget()) QCoreApplication::sendEvent(window->focusWidget(), &event);
        }
    }
    void doAnything() {
        if (!*till->access().signedIn()) signIn();
        const int what = random.bounded(100);
        if (what < 2) {
            till->host().write(OpenMenuChange{{}, any(till->host().pages())->id});
        } else if (what < 68) {
            tapAnything();
        } else if (what < 83) {
            typeAnything();
        } else if (what < 95) {
            const std::vector keys{Qt::Key_Return, Qt::Key_Return, Qt::Key_Escape,
                                   Qt::Key_Tab,    Qt::Key_F12,    Qt::Key_F2};
            QTest::keyClick(window->windowHandle(), any(keys));
        } else if (what < 99) {
            const ProductList& products = *till->host().answer(CatalogProductsQuery{});
            scanInto(window.get(), std::next(products.begin(), random.bounded(int(products.size())))->sku);
        } else {
            setClockWrong(setClockWrong({}) + std::chrono::minutes(random.bounded(90)));
        }
        settle();
    }

    const int seed = number("ZEQ_PRESSES_SEED", 7);
    QRandomGenerator random{quint32(seed)};
    WindowChannel windows;
    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<Till> till;
    std::unique_ptr<TillWindow> window;
};

TEST_F(AnyPress, LeavesAPreviewWithoutAFailure) {
    for (int presses = number("ZEQ_PRESSES", 1000); presses > 0; --presses)
        doAnything();
    Rows failures =
        till->database().query("SELECT payload FROM outbox_records WHERE operation_type = 'app_error'");
    while (failures.next())
        ADD_FAILURE() << failures.get<QString>(0).toStdString();
}

}  // namespace
}  // namespace zeq

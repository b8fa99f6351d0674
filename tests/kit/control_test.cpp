/*
 * Presses, focuses and blocks controls on a shown stage and checks when they act and what they
 * tell a screen reader. A press runs the handler given to whenPressed, and a handler that returns
 * a Task keeps the button busy until the task ends. Further tests cover how scrollers follow the
 * focus, and how a control painted in parts answers for each part.
 */
#include "app/kit/control.h"

#include <gmock/gmock.h>

#include <QScrollBar>

#include "app/core/barred.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

TEST(Control, PressesByMouseAndKeyboardOnlyWhileItCanAct) {
    int presses = 0;
    auto* button = new KitButton(u"save"_s, u"Хадгалах"_s);
    ShownStage window(holder(&row()->add(button)));
    // No handler is set yet, so this press must be lost and not kept for later.
    window.press(u"save"_s);
    EXPECT_EQ(presses, 0);
    button->whenPressed([&] { ++presses; });
    window.press(u"save"_s);
    button->setFocus();
    window.key(Qt::Key_Return);
    window.key(Qt::Key_Space);
    // One press by mouse, one by Return and one by Space.
    EXPECT_EQ(presses, 3);

    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier, {}, true);
    // A repeat of a held Return, which must not press again.
    QApplication::sendEvent(button, &held);
    button->setBlocked(u"Эхлээд өдрөө нээнэ үү."_s);
    window.press(u"save"_s);
    const auto* tip = window.stage.findChild<QWidget*>(u"tip"_s);
    // The next line reads the tip, so the test has to stop here if there is none. A blocked button
    // answers a press with its reason.
    ASSERT_TRUE(tip);
    EXPECT_EQ(tip->accessibleName(), button->blockedReason());
    // Freed before it is made busy, so that being busy alone has to stop the next press.
    button->setBlocked({});
    button->setBusy(true);
    window.press(u"save"_s);
    // Still 3: the held key, the blocked press and the busy one all counted for nothing.
    EXPECT_EQ(presses, 3);
    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(button);
    // A busy button tells the reader that it can't be used, but keeps its name.
    EXPECT_TRUE(reader->state().disabled);
    EXPECT_EQ(reader->text(QAccessible::Name), u"Хадгалах"_s);
}

struct Saving {
    // The test holds this answer back, so save() stays under way until give() is called.
    Pending<Done> server;
    int started = 0;
    Task<> save() {
        ++started;
        co_await server;
    }
    Task<int> count() { co_return ++started; }
    Task<> fail() {
        // Awaits before it throws, so the error has to travel through the task and not straight
        // out of the handler.
        co_await pause(0ms);
        throw Failure(FailureKind::network, u"save"_s, u"no network"_s);
    }
};

TEST(Control, NothingMovesWhileAButtonIsAtWork) {
    auto* button = new KitIconButton(u"receipts"_s, {}, u"Баримт"_s);
    button->setNote(u"F7"_s);
    button->whenPressed([] {});
    ShownStage window(holder(&row()->add(button)));
    const QSize wished = button->sizeHint();
    button->setBusy(true);
    // If the wished size changed with the work, the layout would shift everything beside the
    // button.
    EXPECT_EQ(button->sizeHint(), wished);
}

TEST(Control, SaysWhichRightIsMissing) {
    const QString missing = u"Эрх дутуу: Бараа засах. Эзэмшигч олгоно."_s;
    // The text of a missing right is meant for the user and passes as it is. Any other failure,
    // like the "SQL" below, must not show its inner words and gets a general sentence.
    EXPECT_EQ(failureText(std::make_exception_ptr(Barred(u"catalog.write"_s, missing))), missing);
    const Failure other(FailureKind::state, u"save"_s, u"SQL"_s);
    EXPECT_EQ(failureText(std::make_exception_ptr(other)), u"Үйлдэл амжилтгүй боллоо. Дахин оролдоно уу."_s);
}

TEST(Control, ComesIntoSightWithTheFocus) {
    std::vector<KitTextField*> fields;
    auto* lines = column();
    for (int i = 0; i < 40; ++i) {
        fields.push_back(new KitTextField(u"field-%1"_s.arg(i), {}));
        lines->add(fields.back());
    }
    ShownStage window(new ScrollBox(holder(lines)));
    // Makes sure that the last of the 40 fields begins out of sight. Otherwise the check at the
    // end would prove nothing.
    EXPECT_TRUE(fields.back()->visibleRegion().isEmpty());
    fields.back()->setFocus(Qt::OtherFocusReason);
    settle();
    // One pixel may be lost to rounding.
    EXPECT_GE(fields.back()->visibleRegion().boundingRect().height(), fields.back()->height() - 1);
}

TEST(Control, LeavesALongListWhereItStood) {
    auto* list = new KitButton(u"list"_s, u"Бараа"_s);
    list->whenPressed([] {});
    // Far higher than the window, so it can never come into sight whole. Scrolling to it would
    // only move the user's place.
    list->setFixedHeight(5000);
    auto* scroll = new ScrollBox(list);
    auto* next = new KitTextField(u"next"_s, {});
    ShownStage window(holder(&column()->add(scroll, 1).add(next)));
    list->setFocus();
    settle();
    EXPECT_EQ(scroll->verticalScrollBar()->value(), 0);
    // Stands for a user who has scrolled. Neither leaving the list nor arriving at the next field
    // may change it.
    scroll->verticalScrollBar()->setValue(70);
    window.key(Qt::Key_Tab);
    EXPECT_TRUE(next->input()->hasFocus());
    EXPECT_EQ(scroll->verticalScrollBar()->value(), 70);
}

TEST(Control, EnterBehindWhatIsBeingCheckedPressesNothing) {
    int presses = 0;
    auto* pin = new KitButton(u"pin"_s, u"ПИН"_s);
    auto* light = new KitButton(u"light"_s, u"Гэрэл"_s);
    light->whenPressed([&] { ++presses; });
    ShownStage window(holder(&column()->add(pin).add(light)));
    pin->setFocus();
    settle();
    // Qt passes the focus of a disabled widget on to the next one, here the light. A Return meant
    // for the first button would then switch it.
    pin->setEnabled(false);
    settle();
    window.key(Qt::Key_Return);
    EXPECT_EQ(presses, 0);
    pin->setEnabled(true);
    EXPECT_TRUE(pin->hasFocus()) << "who waited goes on where he was";
}

TEST(Control, AStripStaysAtItsBeginningWhenTheFocusComes) {
    auto* strip = new KitButton(u"strip"_s, u"Бүгд"_s);
    strip->whenPressed([] {});
    strip->setFixedWidth(5000);
    auto* scroll = new FadingScroller(strip);
    ShownStage window(holder(&column()->add(scroll).stretch()));
    strip->setFocus();
    settle();
    // There must be something to scroll, or a value of 0 would say nothing.
    EXPECT_GT(scroll->horizontalScrollBar()->maximum(), 0);
    EXPECT_EQ(scroll->horizontalScrollBar()->value(), 0);
}

TEST(Control, RunsItsWorkOnceAndIsFreeAfterAnError) {
    setFailureReporter([](std::exception_ptr, const QString&) {});
    // Declared before the window, so it outlives the button whose handlers refer to it.
    Saving saving;
    auto* button = new KitButton(u"save"_s, u"Хадгалах"_s);
    button->whenPressed([&] { return saving.save(); });
    ShownStage window(holder(&row()->add(button)));
    window.press(u"save"_s);
    EXPECT_TRUE(button->isBusy());
    // Pressed while the first save still waits for the server. It must not start another.
    window.press(u"save"_s);
    EXPECT_EQ(saving.started, 1);
    saving.server.give({});
    settle();
    EXPECT_FALSE(button->isBusy());

    // Nobody needs its answer.
    button->whenPressed([&] { return saving.count(); });
    window.press(u"save"_s);
    // The count could only rise because the button was free again after the first task.
    EXPECT_EQ(saving.started, 2);

    button->whenPressed([&] { return saving.fail(); });
    window.press(u"save"_s);
    // The failure comes by way of a pause, so the notice is waited for and not expected right
    // after the press. The button must be free again by then.
    until([&] { return window.stage.layer().notices()->size() == 1; });
    EXPECT_TRUE(button->canAct());
    EXPECT_TRUE(window.stage.layer().notices()->front().isError);
}

TEST(Control, MayEndItselfWhenPressed) {
    auto* button = new KitButton(u"close"_s, u"Хаах"_s);
    // The handler destroys the button that is just running it, so nothing in the press may touch
    // the button afterwards.
    button->whenPressed([button] { delete button; });
    ShownStage window(holder(&row()->add(button)));
    window.press(u"close"_s);
    EXPECT_FALSE(window.spot(u"close"_s));
}

/// Six keys in two rows.
class Keys : public PartsControl {
  public:
    int partCount() const override { return 6; }
    Part part(int index) const override {
        // Three keys to a row, 50 apart and 48 wide. Key 5 is in column 2 of row 1, so its box
        // begins at 100, 50. Key 1 is disabled, to be passed over.
        return {.key = u"key-"_s + QString::number(index),
                .name = QString::number(index),
                .box = QRectF(index % 3 * 50, index / 3 * 50, 48, 48),
                .enabled = index != 1};
    }
    void pressPart(int index) override { pressed << index; }
    QList<int> pressed;

  protected:
    void paint(Canvas&, QRectF) override {}
    // Three columns and two rows of 50 just hold the six keys.
    QSizeF wishedSize() const override { return {150, 100}; }
};

TEST(PaintedParts, AnswerForKeysFocusAndScreenReaders) {
    auto* keys = new Keys;
    ShownStage window(holder(&column()->add(keys).stretch()));
    window.press(u"key-5"_s);
    // This key is disabled, so it leaves no entry in the list.
    window.press(u"key-1"_s);
    keys->setFocus();
    // Counted from key 5, Up leads to 2, and Left passes the disabled 1 and ends at 0, which
    // Return then presses.
    window.key(Qt::Key_Up);
    window.key(Qt::Key_Left);
    window.key(Qt::Key_Return);
    EXPECT_EQ(keys->pressed, (QList<int>{5, 0}));

    QAccessibleInterface* reader = QAccessible::queryAccessibleInterface(keys);
    // Each part is a child to the reader. The test stops here if they are missing, as the next
    // lines use them unasked.
    ASSERT_EQ(reader->childCount(), 6);
    EXPECT_EQ(reader->child(4)->text(QAccessible::Name), u"4"_s);
    EXPECT_TRUE(reader->child(0)->state().focused);
    // A press by the screen reader must end in the same pressPart as one by mouse or key.
    reader->child(4)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
    EXPECT_EQ(keys->pressed.last(), 4);
}

}  // namespace zeq

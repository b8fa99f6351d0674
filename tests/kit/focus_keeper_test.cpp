/*
 * Checks that a field which is disabled while it waits has the keyboard focus again once it is
 * enabled, whatever was opened, closed or disabled meanwhile, and even if its window was inactive.
 * The fixture puts the field between two buttons on a card, and the tests switch the field or the
 * card off and on and ask a question from the card. Focus that was moved on purpose during the
 * wait is the exception and stays where it is.
 */
#include "app/kit/input/focus_keeper.h"

#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

/// A field that waits for an answer, say while a PIN is checked, between two buttons.
struct WaitingField : testing::Test {
    // The members below are ready before this body runs, so the card is filled when it is already
    // in the window. The buttons are where Qt could move the focus when the field is disabled.
    WaitingField() {
        button(u"before"_s);
        lines->add(field);
        button(u"after"_s);
        field->input()->setFocus();
        settle();
    }
    void button(const QString& key) {
        auto* button = new KitButton(key, key);
        button->whenPressed([] {});
        lines->add(button);
    }
    void setWaiting(bool waits) { field->setEnabled(!waits); }
    void open() { flows.start(asks()); }
    Task<> asks() { co_await ask(card, {.title = u"Үргэлжлүүлэх үү?"_s}); }

    // The order counts: the card is made from the lines and the window from the card. The flows
    // come last and so are destroyed first.
    Box* lines = column();
    QWidget* card = holder(lines);
    KitTextField* field = new KitTextField(u"pin"_s, {.label = u"PIN"_s});
    ShownStage window{holder(&column()->add(card).stretch())};
    Flows flows;
};

TEST_F(WaitingField, HasTheFocusAgainWhateverCameBetween) {
    const auto waits = [this] { setWaiting(true); };
    const auto goesOn = [this] { setWaiting(false); };
    const auto opens = [this] { open(); };
    const auto closes = [this] { window.key(Qt::Key_Escape); };
    const auto cardWaits = [this] { card->setEnabled(false); };
    const auto cardGoesOn = [this] { card->setEnabled(true); };
    using Steps = std::vector<std::function<void()>>;
    // Every step is followed by a settle. Two calls in one step, like waits() and goesOn() in the
    // second case, have none between them, so whatever was put off by the first finds the state
    // after the second.
    const std::pair<const char*, Steps> cases[] = {
        {"nothing", {waits, goesOn}},
        {"the answer comes at once", {[&] { waits(), goesOn(); }}},
        {"the card around it waits, too", {waits, cardWaits, cardGoesOn, goesOn}},
        {"a question", {waits, opens, closes, goesOn}},
        {"a question at once", {[&] { waits(), opens(); }, closes, goesOn}},
        {"the answer comes behind a question", {waits, opens, goesOn, closes}},
        {"it begins to wait behind a question", {opens, waits, closes, goesOn}},
    };
    // The cases share one window, so each has to leave the field enabled and focused for the next.
    for (const auto& [name, steps] : cases) {
        SCOPED_TRACE(name);
        for (const auto& step : steps) {
            step();
            settle();
            // The card's own focus widget is asked, as the application's may be in the question. A
            // button here would take an Enter meant for the field.
            if (!field->isEnabled()) EXPECT_FALSE(qobject_cast<KitButton*>(card->focusWidget()));
        }
        EXPECT_TRUE(field->input()->hasFocus());
    }
}

TEST_F(WaitingField, HasTheFocusAgainInAWindowThatWasLeftMeanwhile) {
    setWaiting(true);
    settle();
    QWidget other;
    other.show();
    other.activateWindow();
    // Activation comes from the window system later. Without this wait the field might be enabled
    // while its window is still active.
    until([&] { return !window.stage.isActiveWindow(); });
    setWaiting(false);
    window.stage.activateWindow();
    until([&] { return window.stage.isActiveWindow(); });
    settle();
    EXPECT_TRUE(field->input()->hasFocus());
}

/// What a dialog waited for comes while somebody looks at another program.
TEST_F(WaitingField, HasTheFocusAgainWhenADialogClosesBehindAnotherProgram) {
    for (const bool opensBefore : {true, false}) {
        SCOPED_TRACE(opensBefore);
        if (opensBefore) open();
        settle();
        QWidget other;
        other.show();
        other.activateWindow();
        until([&] { return !window.stage.isActiveWindow(); });
        if (!opensBefore) open();
        settle();
        window.spot(u"question-yes"_s).press();
        settle();
        window.stage.activateWindow();
        until([&] { return window.stage.isActiveWindow(); });
        settle();
        EXPECT_TRUE(field->input()->hasFocus());
        // Gives the second round the same start, even if the first one failed.
        field->input()->setFocus();
    }
}

TEST_F(WaitingField, LeavesTheFocusWhereSomebodyWentMeanwhile) {
    setWaiting(true);
    settle();
    window.spot(u"after"_s).focus();
    settle();
    setWaiting(false);
    settle();
    EXPECT_EQ(QApplication::focusWidget()->objectName(), u"after"_s);
    // A question that closes must return the focus to the button as well, not to the field that
    // waited earlier.
    open();
    settle();
    window.key(Qt::Key_Escape);
    EXPECT_EQ(QApplication::focusWidget()->objectName(), u"after"_s);
}

}  // namespace zeq

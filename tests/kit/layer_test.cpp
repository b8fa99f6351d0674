/*
 * Checks what lies over a page: dialogs, with their focus, their answers and what closes them, and
 * notices, with their order, their lifetime and the taps they take or let through. Questions are
 * asked in coroutines that a Flows object holds, so a test starts one, settles until the dialog is
 * there, acts, and settles again before it reads the answer. The rules for which notice gives way
 * to which are tested on a bare NoticeQueue; time, place and taps need a shown stage.
 */
#include "app/kit/overlays/layer.h"

#include <gmock/gmock.h>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/popup_list.h"
#include "app/kit/overlays/standing_notices.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

// A page that asks and writes down what it was told. Each question that is answered or dismissed
// adds one entry to answers, so the list also shows how often an answer came.
struct Asker : QWidget {
    Asker() { column(this)->add(field = new KitTextField(u"search"_s, {.label = u"Хайх"_s})).stretch(); }
    Task<> askOnce() { answers << (co_await ask(this, {.title = u"Устгах уу?"_s, .confirm = u"Устгах"_s})); }
    Task<> askNumber() { number = co_await promptText(this, {.title = u"Тоо"_s}); }
    KitTextField* field;
    QList<bool> answers;
    std::optional<QString> number;
    Flows flows;
};

TEST(Layer, AnswersOnceAndGivesTheFocusBack) {
    auto* screen = new Asker;
    ShownStage window(screen);
    int shortcuts = 0;
    bindKey(screen, Qt::Key_F4, [&] { ++shortcuts; });
    screen->field->setFocus();
    window.key(Qt::Key_F4);
    EXPECT_EQ(shortcuts, 1);

    screen->flows.start(screen->askOnce());
    settle();
    EXPECT_FALSE(screen->field->input()->hasFocus());
    // The page's shortcut and a setFocus() from code both try to get past the open dialog. The
    // count must stay at 1 and the field must stay without focus.
    window.key(Qt::Key_F4);
    screen->field->input()->setFocus();
    settle();
    EXPECT_FALSE(screen->field->input()->hasFocus());
    EXPECT_EQ(shortcuts, 1);

    // Both presses come before the answer is taken.
    const Spot yes = window.spot(u"question-yes"_s);
    // Both buttons are looked up before the first press, as that press may already take the dialog
    // away.
    const Spot no = window.spot(u"question-no"_s);
    yes.press();
    no.press();
    settle();
    EXPECT_EQ(screen->answers, QList<bool>{true});
    EXPECT_TRUE(screen->field->input()->hasFocus());
    EXPECT_FALSE(window.stage.layer().isOpen());
}

TEST(Layer, ADialogWhosePageGoesGivesItNoFocus) {
    auto* page = new QWidget;
    page->setFocusPolicy(Qt::StrongFocus);
    auto* button = new KitButton(u"ask"_s, u"Мөнгө гаргах"_s, {}, page);
    button->whenPressed([button]() -> Task<> { co_await ask(button, {.title = u"Мөнгө гаргах"_s}); });
    ShownStage window(page);
    page->setFocus();
    button->press();
    settle();
    ASSERT_TRUE(window.stage.layer().isOpen());
    // Replaces the page and with it the button whose handler still waits for the answer. The
    // dialog must close though the place its focus came from is gone.
    window.stage.setContent(new QWidget);
    settle();
    EXPECT_FALSE(window.stage.layer().isOpen());
    // The till's sign-in screen asks who had it.
    EXPECT_TRUE(!window.stage.focusWidget() || window.stage.isAncestorOf(window.stage.focusWidget()));
}

// Its dialog closes in the middle of that, and what the till has to say is laid out anew.
TEST(Layer, APageThatGoesMayHaveADialogAndANotice) {
    struct Asking : QWidget {
        using QWidget::QWidget;
        // Being a member, it goes with the widget, and so does the flow that waits in it.
        Flows flows;
    };
    auto* page = new QWidget;
    ShownStage window(page);
    auto* part = new QWidget(page);
    auto* asking = new Asking(part);
    part->show();
    // The widget is a parameter, not a capture: a coroutine keeps its parameters in its own frame,
    // while captures would go with this temporary lambda at the end of the statement.
    asking->flows.start([](const QWidget* from) -> Task<> {
        co_await ask(from, {.title = u"?"_s, .confirm = u"!"_s});
    }(asking));
    showNotice(page, u"late"_s, {.isError = true});
    settle();
    ASSERT_TRUE(window.stage.layer().isOpen());
    // Qt deletes the children from within the parent's destructor, so the flow ends and its dialog
    // closes while part is half destroyed.
    delete part;
    settle();
    EXPECT_FALSE(window.stage.layer().isOpen());
}

TEST(Layer, DismissingMeansNothing) {
    ManualClock clock(now());
    auto* screen = new Asker;
    ShownStage window(screen);
    screen->flows.start(screen->askOnce());
    settle();
    window.key(Qt::Key_Escape);
    screen->flows.start(screen->askOnce());
    settle();
    const auto tapBeside = [&] {
        QTest::mouseClick(window.stage.childAt(5, 5), Qt::LeftButton, {}, {5, 5});
        settle();
    };
    // The dialog has only just opened, so the tap is ignored; the one answer so far is the
    // Escape's.
    tapBeside();
    EXPECT_EQ(screen->answers.size(), 1) << "it was meant for the page below";
    // Half a second later the same tap counts and gives the second false.
    clock.advance(500ms);
    tapBeside();
    EXPECT_EQ(screen->answers, (QList<bool>{false, false}));
}

TEST(Layer, ATapBesideThrowsNothingAwayThatWasTyped) {
    auto* screen = new Asker;
    ShownStage window(screen);
    const auto tapBeside = [&] {
        // There is no ManualClock in this test, so the half second in which a tap beside is
        // ignored has to pass in real time.
        QTest::qWait(500);
        QTest::mouseClick(window.stage.childAt(5, 5), Qt::LeftButton, {}, {5, 5});
        settle();
    };
    screen->flows.start(screen->askNumber());
    settle();
    tapBeside();
    EXPECT_FALSE(window.stage.layer().isOpen());
    screen->flows.start(screen->askNumber());
    settle();
    window.key(Qt::Key_5);
    // With the 5 typed, this tap must leave the dialog open; otherwise the Return after it would
    // have nothing to confirm.
    tapBeside();
    window.key(Qt::Key_Return);
    EXPECT_EQ(screen->number, u"5"_s);
}

TEST(Layer, ADialogClosesWithTheFlowThatWaits) {
    auto* screen = new Asker;
    ShownStage window(screen);
    screen->flows.start(screen->askOnce());
    settle();
    EXPECT_TRUE(window.stage.layer().isOpen());
    // Nobody is left to take an answer, so the dialog must go without one.
    screen->flows.endAll();
    settle();
    EXPECT_FALSE(window.stage.layer().isOpen());
}

TEST(Layer, TabStaysInside) {
    auto* screen = new Asker;
    ShownStage window(screen);
    screen->flows.start(screen->askOnce());
    settle();
    QStringList names;
    for (int i = 0; i < 3; ++i) {
        window.key(Qt::Key_Tab);
        names << QApplication::focusWidget()->objectName();
    }
    // The third Tab goes round to the first button again instead of on to the search field below.
    EXPECT_EQ(names, (QStringList{u"question-no"_s, u"question-yes"_s, u"question-no"_s}));
}

TEST(Layer, TabFollowsTheEyeToWhatWasMadeLater) {
    ShownStage window(new QWidget);
    auto* content = new QWidget;
    auto* lines = column(content);
    const auto add = [lines](const QString& key, int place) {
        auto* button = new KitButton(key, key);
        button->whenPressed([] {});
        lines->insertWidget(place, button);
        button->show();
    };
    add(u"first"_s, 0);
    add(u"last"_s, 1);
    window.stage.layer().open(content, {});
    settle();
    // Made last but laid out at index 1. Qt's own tab order follows creation and would give first,
    // last, between.
    add(u"between"_s, 1);
    settle();
    window.spot(u"first"_s).focus();
    QStringList names;
    for (int i = 0; i < 3; ++i) {
        window.key(Qt::Key_Tab);
        names << QApplication::focusWidget()->objectName();
    }
    EXPECT_EQ(names, (QStringList{u"between"_s, u"last"_s, u"first"_s}));

    // What held the focus between them has gone, and only its place is left.
    auto* place = new QWidget;
    // Index 2 is after "between" and pushes "last" to 3, so Tab must find "last" and Backtab
    // "between". setFocus() works on a plain widget whatever its focus policy.
    lines->insertWidget(2, place);
    place->show();
    for (const auto& [key, next] : {std::pair(Qt::Key_Tab, u"last"_s), {Qt::Key_Backtab, u"between"_s}}) {
        place->setFocus();
        window.key(key);
        EXPECT_EQ(QApplication::focusWidget()->objectName(), next);
    }
}

TEST(NoticeQueue, KeepsThreeAndReplacesItsKind) {
    NoticeQueue queue;
    const auto texts = [&] {
        QStringList result;
        for (const Notice& notice : *queue)
            result << notice.text;
        return result.join(u' ');
    };
    // The spaces go: the text is expected as "a" below.
    queue.show(u" a "_s, {.persistent = true});
    queue.show(u"b"_s);
    queue.show(u"c"_s, {.persistent = true});
    // Blank text adds no notice and pushes none out.
    queue.show(u"  "_s);
    // With a, b and c this would be the fourth. b gives way although a is older, because a is
    // persistent and b isn't.
    queue.show(u"d"_s, {.persistent = true});
    EXPECT_EQ(texts(), u"a c d"_s);
    // Now the other three are all persistent, so the oldest of them, a, makes room for the
    // newcomer.
    queue.show(u"e"_s, {.key = u"sync"_s});
    EXPECT_EQ(texts(), u"c d e"_s);
    // The same key replaces e in its place; c needn't go.
    queue.show(u"f"_s, {.key = u"sync"_s});
    EXPECT_EQ(texts(), u"c d f"_s);
}

TEST(StandingNotices, AreToldOnceAndGoWithTheirMatter) {
    auto* page = new QWidget;
    ShownStage window(page);
    // The second matter has no text yet, so only the first is told.
    Observable<std::vector<StandingNotices::Matter>> open({{u"1"_s, u"Болд"_s}, {u"2"_s, {}}});
    new StandingNotices(page, u"refused-"_s, open, [&open] { return *open; });
    const NoticeQueue& notices = window.stage.layer().notices();
    const auto texts = [&] {
        settle();
        QStringList texts;
        for (const Notice& notice : *notices)
            texts << notice.text;
        return texts;
    };
    EXPECT_EQ(texts(), QStringList{u"Болд"_s});
    // The second matter gets its text now but was in the list before, so it isn't new. Only the
    // third is told.
    open.set({{u"1"_s, u"Болд"_s}, {u"2"_s, u"Сараа"_s}, {u"3"_s, u"Дорж"_s}});
    EXPECT_EQ(texts(), (QStringList{u"Болд"_s, u"Дорж"_s})) << "somebody saw the second one";
    window.stage.layer().notices().dismiss(notices->front().id);
    // The first matter is still open but was dismissed by hand, so it doesn't come back. The third
    // has left the list and takes its notice along.
    open.set({{u"1"_s, u"Болд"_s}});
    EXPECT_EQ(texts(), QStringList());
}

TEST(NoticeQueue, SuccessTakesTheFailuresPlace) {
    NoticeQueue queue;
    queue.show(u"no paper"_s, {.isError = true});
    queue.show(u"new version"_s, {.persistent = true});
    EXPECT_EQ(queue->size(), 2U);
    // The error goes and the persistent notice stays: two before and two after, with "new version"
    // now in front.
    queue.show(u"printed"_s);
    ASSERT_EQ(queue->size(), 2U);
    EXPECT_EQ(queue->front().text, u"new version"_s);
}

TEST(NoticeStack, TakesNoticesAwayInTime) {
    ManualClock clock(Instant(1h));
    ShownStage window(new QWidget);
    showNotice(window.stage.content(), u"saved"_s);
    // Shown after "saved", because a success that comes later would remove the error.
    showNotice(window.stage.content(), u"failed"_s, {.isError = true});
    showNotice(window.stage.content(), u"update"_s, {.persistent = true});
    NoticeQueue& queue = window.stage.layer().notices();
    // "saved" is gone after 4 s and "failed" after 8 s. The persistent one is left until its close
    // button is pressed.
    clock.advance(4s);
    EXPECT_EQ(queue->size(), 2U);
    clock.advance(4s);
    ASSERT_EQ(queue->size(), 1U);
    settle();
    window.press(u"message-close"_s);
    EXPECT_TRUE(queue->empty());
}

TEST(NoticeStack, ABannersWayOnStaysFree) {
    auto* banner = new KitMessageBanner(u"banner"_s, u"Зарахад дутуу"_s, Tone::care);
    int presses = 0;
    banner->setAction(u"open"_s, u"Нөхөх"_s, [&] { ++presses; });
    ShownStage window(holder(&column()->add(banner).stretch()));
    showNotice(banner, u"Бараа нэмэгдсэнгүй: 4860012345678"_s, {.persistent = true});
    settle();
    const Spot button = window.spot(u"open"_s);
    const QPoint place = button.widget->mapTo(&window.stage, button.box().center());
    // Sent to the window and not to the button, so Qt picks the widget on top. A click given
    // straight to the button would arrive even under a notice.
    QTest::mouseClick(window.stage.windowHandle(), Qt::LeftButton, {}, place);
    settle();
    EXPECT_EQ(presses, 1);
}

TEST(NoticeStack, GivesWayToTheNextPagesHead) {
    auto* banner = new KitMessageBanner(u"banner"_s, u"Зарахад дутуу"_s, Tone::care);
    banner->setAction(u"open"_s, u"Нөхөх"_s, [] {});
    auto *page = new KitTextField(u"page"_s, {}), *next = new KitTextField(u"next"_s, {});
    ShownStage window(holder(&column()->add(banner).stretch().add(page).add(next)));
    banner->hide();
    page->input()->setFocus();
    showNotice(banner, u"Бараа нэмэгдсэнгүй: 4860012345678"_s, {.persistent = true, .key = u"unsold"_s});
    settle();
    // The notice's key is part of its widget's name, which is how it is found here.
    const auto top = [&] { return window.spot(u"toast-unsold"_s).widget->y(); };
    const int before = top();
    // The banner was hidden when the notice was placed. Now its action appears at the head of the
    // page, and the notice has to move down.
    banner->show();
    next->input()->setFocus();
    settle();
    QTest::qWait(20);
    EXPECT_GT(top(), before);
}

TEST(NoticeStack, ATapOnAFailureTakesItAwayAndPressesNothingBelow) {
    ManualClock clock(Instant(1h));
    auto* below = new KitButton(u"below"_s, u"below"_s);
    // Smaller ones at the head are left free.
    below->setMinimumHeight(300);
    int presses = 0;
    below->whenPressed([&] { ++presses; });
    ShownStage window(holder(&column()->add(below).stretch()));
    NoticeQueue& queue = window.stage.layer().notices();
    // A second press at the same spot would be half of a double click.
    int beside = 10;
    // Each tap lands 20 pixels further left, at width - 30, then width - 50 and so on, and then
    // lets a second pass, so a notice is a second old at the tap after next to its showing.
    const auto tap = [&] {
        beside += 20;
        const QPoint place(window.stage.width() - beside, 24);
        QTest::mouseClick(window.stage.windowHandle(), Qt::LeftButton, {}, place);
        clock.advance(1s);
        settle();
    };
    showNotice(below, u"saved"_s);
    clock.advance(1s);
    // A success lies over the button but lets the tap through.
    tap();
    EXPECT_EQ(presses, 1);
    showNotice(below, u"failed"_s, {.isError = true});
    // Whoever was about to press didn't see it yet.
    tap();
    EXPECT_EQ(presses, 2);
    // The failure is a second old by now, so the tap removes it and doesn't reach the button.
    tap();
    EXPECT_EQ(presses, 2);
    // "saved" has run out as well: one second before the first tap and one with each of the three
    // taps make its 4 s.
    EXPECT_TRUE(queue->empty());
    tap();
    EXPECT_EQ(presses, 3);
    showNotice(below, u"update"_s, {.persistent = true});
    // Back to the right edge, at width - 30. There a tap takes the persistent notice away even
    // with no time passed, and the button below isn't pressed.
    beside = 10;
    tap();
    EXPECT_TRUE(queue->empty());
    EXPECT_EQ(presses, 3);
}

}  // namespace zeq

/*
 * Checks that quick, repeated or late presses do only what the user meant. One page offers tiles
 * behind a dialog, a card, a stepper and a slow button, and counts what reaches each of them. The
 * tests start its questions as flows, send real clicks and keys, and compare the counters.
 * Handlers that sleep block the event loop on purpose, so that input piles up meanwhile.
 */
#include <gtest/gtest.h>

#include <QThread>
#include <QTimer>

#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "tests/window/real_window.h"

namespace zeq {
namespace {

/// Behind the dialog's button lies another one.
class Page : public QWidget {
  public:
    Page() {
        auto* all = column(this);
        // Twelve rows of six tiles fill the page, so that a click passing through the dialog would
        // hit one and be counted.
        for (int i = 0; i < 12; ++i) {
            auto* line = row();
            for (int j = 0; j < 6; ++j) {
                auto* tile = new KitButton(u"tile-%1-%2"_s.arg(i).arg(j), u"Бараа"_s);
                tile->whenPressed([this] { ++presses; });
                line->add(tile, 1);
            }
            all->add(line, 1);
        }
        // The words are a widget of their own inside the card, so a press on them meets the label
        // first.
        column(card)->add(words);
        card->whenPressed([this] { ++cards; });
        all->add(card).add(stepper).add(slow);
        stepper->set(u"0"_s, {.more = [this] { ++count; }});
        slow->whenPressed([this] {
            ++runs;
            // Long enough for the second click of a pair to arrive while the first is still being
            // handled.
            QThread::msleep(700);
        });
    }
    Task<> question() { isMeant = co_await ask(this, {.title = u"Хаах уу?"_s, .confirm = u"Тийм"_s}); }
    Task<> questionBeforeWork() {
        co_await question();
        // Blocks the thread 40 ms after the answer, so a second click is only heard once the
        // dialog has long been answered.
        QTimer::singleShot(40, this, [] { QThread::msleep(900); });
    }

    /// Enter confirms each.
    Task<> twoQuestions() {
        Question first{.title = u"Хаах уу?"_s, .confirm = u"Тийм"_s, .confirmKey = Qt::Key_Return};
        // Copied before the first is moved from below.
        Question second = first;
        isMeant = co_await ask(this, std::move(first));
        // This answer is dropped, so isMeant tells of the first question only.
        co_await ask(this, std::move(second));
    }

    int presses = 0, count = 0, runs = 0, cards = 0;
    bool isMeant = false;
    KitButton* card = new KitButton(u"card"_s, {});
    Label* words = new Label(u"Танхим"_s);
    KitStepper* stepper = new KitStepper(u"steps"_s);
    KitButton* slow = new KitButton(u"slow"_s, u"Удаан"_s);
    // Declared last and therefore destroyed first, while the members that its tasks use still
    // exist.
    Flows flows;
};

TEST(RealWindow, TapsInARowEndAtTheDialogThatTheyClose) {
    auto* page = new Page;
    RealWindow window(page);
    page->flows.start(page->question());
    window.afterMotions();
    // One click answers; the seven after it must not reach the tiles behind.
    window.click(u"question-yes"_s, 8);
    window.afterMotions();
    EXPECT_TRUE(page->isMeant);
    EXPECT_EQ(page->presses, 0);
    // After a pause the same place takes clicks again, so the page is not left blocked.
    QTest::qWait(500);
    window.click(u"tile-3-3"_s);
    EXPECT_EQ(page->presses, 1);
}

TEST(RealWindow, ADoubleClickStaysOneWhereTheWindowHearsOfItLate) {
    auto* page = new Page;
    RealWindow window(page);
    page->flows.start(page->questionBeforeWork());
    window.afterMotions();
    window.click(u"question-yes"_s, 2);
    window.afterMotions();
    EXPECT_TRUE(page->isMeant);
    EXPECT_EQ(page->presses, 0);
}

TEST(RealWindow, ASecondEnterDoesNotAnswerTheNextQuestion) {
    auto* page = new Page;
    RealWindow window(page);
    page->flows.start(page->twoQuestions());
    window.afterMotions();
    // Two Returns 150 ms apart: the first answers the first question, the second must leave the
    // next one open.
    RealWindow::input({u"key"_s, u"--repeat"_s, u"2"_s, u"--repeat-delay"_s, u"150"_s, u"Return"_s});
    EXPECT_TRUE(page->isMeant);
    EXPECT_TRUE(findSpot(&window.stage, u"question-yes"_s));
    window.afterMotions();
    // Half a second later a Return counts as a new press and closes the second question.
    QTest::qWait(500);
    RealWindow::press(u"Return"_s);
    window.afterMotions();
    EXPECT_FALSE(findSpot(&window.stage, u"question-yes"_s));
}

TEST(RealWindow, APressOnTheWordsInsideACardIsTheCards) {
    auto* page = new Page;
    RealWindow window(page);
    const QPoint middle = page->words->mapToGlobal(page->words->rect().center());
    // The button is held for 0.1 s, so press and release arrive apart from each other.
    RealWindow::input({u"mousemove"_s, QString::number(middle.x()), QString::number(middle.y()),
                       u"mousedown"_s, u"1"_s, u"sleep"_s, u"0.1"_s, u"mouseup"_s, u"1"_s});
    EXPECT_EQ(page->cards, 1);
}

TEST(RealWindow, EveryTapOnAStepperCountsButNoneThatWaited) {
    auto* page = new Page;
    RealWindow window(page);
    window.click(u"steps-more"_s, 5);
    EXPECT_EQ(page->count, 5);
    // The second click comes during the 700 ms of the first run and must be dropped, not run
    // afterwards.
    window.click(u"slow"_s, 2);
    EXPECT_EQ(page->runs, 1);
}

}  // namespace
}  // namespace zeq

/*
 * Opens panel windows and dialogs from coroutines and checks what their callers get back. A test
 * starts a flow, lets it settle until the window stands, presses buttons or keys on the stage and
 * then reads what the flow wrote down. The content of a window is made by a builder that receives
 * an Answer; calling it gives a value, and dismissing it gives none.
 */
#include "app/kit/overlays/panel_window.h"

#include <gmock/gmock.h>

#include "app/kit/buttons/stepper.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/row_tile.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

// The lambda keeps its own copy of the answer, because the button is pressed long after this
// builder has returned.
static KitPanelWindow::Content payment(const Answer<int>& answer) {
    auto* confirm = new PanelPrimaryAction(u"payment-confirm"_s, u"Төлбөр батлах"_s, KitIconName::check);
    confirm->whenPressed([answer] { answer(7); });
    return {new Label(u"Дүн"_s), new PanelSummaryFooter(confirm)};
}

TEST(PanelSummaryFooter, LargeTextsMakeNoFigureSmaller) {
    auto* action = new PanelPrimaryAction(u"confirm"_s, u"Төлбөр батлах"_s, KitIconName::check);
    auto* footer = new PanelSummaryFooter(action);
    footer->setRows(
        {{u"Төлөх дүн"_s, u"128 500 ₮"_s}, {u"Авсан"_s, u"130 000 ₮"_s}, {u"Хариулт"_s, u"1 500 ₮"_s}});
    ShownStage window(holder(&column()->add(footer).stretch()), {600, 700});
    // What remains without the button is the room for the figures and the gaps, and larger text
    // must not shrink it.
    const int usual = footer->height() - action->height();
    window.stage.setTextScale(1.5);
    settle();
    EXPECT_GE(footer->height() - action->height(), usual);
    EXPECT_GT(action->y(), usual / 2) << "the figures stand above the button";
}

// Writes down the result of each window it opens. A payment closed without an answer counts as 0,
// but a choice counts as -1, because 0 is the place of its first row.
struct PanelUser : QWidget {
    Task<> pay() {
        const PanelWindow window{.key = u"payment"_s, .head = {.title = u"Төлбөр авах"_s}};
        answers << (co_await showPanelWindow<int>(this, window, payment)).value_or(0);
    }
    Task<> pickDish() {
        std::vector<DialogChoice> choices;
        choices.push_back({u"sold-out"_s, u"Дууссан болгох"_s});
        choices.push_back({u"cancel"_s, u"Болих"_s});
        answers << (co_await choose(this, u"dish"_s, u"Хуушуур"_s, std::move(choices))).value_or(-1);
    }
    QList<int> answers;
    Flows flows;
};

TEST(KitPanelWindow, AnswersOrClosesInEveryShape) {
    for (const QSize size : {QSize(1600, 900), QSize(500, 800)}) {
        auto* cashier = new PanelUser;
        ShownStage window(cashier, size);
        cashier->flows.start(cashier->pay());
        settle();
        window.press(u"payment-confirm"_s);
        cashier->flows.start(cashier->pay());
        settle();
        const Spot close = window.spot(u"window-close"_s);
        // Two presses with no settling in between must end in a single 0.
        close.press();
        close.press();
        settle();
        cashier->flows.start(cashier->pay());
        settle();
        window.key(Qt::Key_Escape);
        EXPECT_EQ(cashier->answers, (QList<int>{7, 0, 0}));
    }
}

/// Lets go only when somebody says so.
struct CarefulForm : QWidget {
    // Each call is counted before it waits, so a test sees that the question was asked while it is
    // still open. The Pending is renewed before the form may be dismissed, so that the next
    // question waits for its own answer.
    Task<> leave() {
        ++asked;
        const bool goes = co_await mayGo;
        mayGo = {};
        if (goes) answer.dismiss();
    }
    Answer<int> answer;
    Pending<bool> mayGo;
    int asked = 0;
};

TEST(KitPanelWindow, AsksItsContentOnceAtATime) {
    CarefulForm* form = nullptr;
    const auto build = [&](const Answer<int>& answer) {
        form = new CarefulForm;
        form->answer = answer;
        return KitPanelWindow::Content{.body = form, .close = [form] { return form->leave(); }};
    };
    auto* page = new QWidget;
    ShownStage window(page);
    Flows flows;
    // The coroutine takes the builder as a parameter and captures nothing: parameters live in its
    // frame, while captures would live in the lambda.
    const auto open = [](const QWidget* from, auto build) -> Task<> {
        co_await showPanelWindow<int>(from, {.key = u"draft"_s}, build);
    };
    flows.start(open(page, build));
    settle();
    window.press(u"window-close"_s);
    // The first question is still open, so Escape must not ask another. After the refusal below,
    // Escape asks again and the count becomes 2.
    window.key(Qt::Key_Escape);
    EXPECT_EQ(form->asked, 1);
    form->mayGo.give(false);
    settle();
    ASSERT_TRUE(window.spot(u"draft"_s));
    window.key(Qt::Key_Escape);
    EXPECT_EQ(form->asked, 2);
    form->mayGo.give(true);
    settle();
    EXPECT_FALSE(window.spot(u"window-close"_s));
}

TEST(KitPanelWindow, ItsRowsAreChosenByArrows) {
    QStringList chosen;
    const auto build = [&](const Answer<int>& answer) {
        auto* rows = column();
        for (const QString& name : {u"soup"_s, u"tea"_s, u"bread"_s}) {
            auto* row = new RowTile(name, rowStyles::list, {.title = name});
            row->whenPressed([&chosen, answer, name] {
                chosen << name;
                answer(1);
            });
            rows->add(row);
        }
        return KitPanelWindow::Content{holder(rows)};
    };
    auto* page = new QWidget;
    ShownStage window(page);
    Flows flows;
    const auto open = [](const QWidget* from, auto build) -> Task<> {
        co_await showPanelWindow<int>(from, {.key = u"dishes"_s}, build);
    };
    flows.start(open(page, build));
    settle();
    // Three times Down reaches bread, the last row, and Up goes back to tea.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Up, Qt::Key_Return})
        window.key(key);
    EXPECT_EQ(chosen, QStringList{u"tea"_s});
}

TEST(ChoiceDialog, GivesTheChosenPlace) {
    auto* cashier = new PanelUser;
    ShownStage window(cashier);
    cashier->flows.start(cashier->pickDish());
    settle();
    window.press(u"cancel"_s);
    cashier->flows.start(cashier->pickDish());
    settle();
    window.key(Qt::Key_Escape);
    // Cancel is the second choice and so gives its place, 1; Escape chooses nothing.
    EXPECT_EQ(cashier->answers, (QList<int>{1, -1}));
}

TEST(KitStepper, StopsAtItsBounds) {
    auto* stepper = new KitStepper(u"copies"_s);
    int less = 0;
    // Only an action for less is handed over, so the press on copies-more must not reach it and
    // part 2 must be disabled.
    stepper->set(u"999"_s, {.less = [&] { ++less; }});
    ShownStage window(holder(&row()->add(stepper)));
    window.press(u"copies-more"_s);
    window.press(u"copies-less"_s);
    EXPECT_EQ(less, 1);
    EXPECT_FALSE(stepper->part(2).enabled);
}

}  // namespace zeq

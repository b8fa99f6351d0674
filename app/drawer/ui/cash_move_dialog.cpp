/*
 * Opens a panel window that asks for an amount, a reason and, for one of the reasons, a note, and
 * returns them as one signed result. Each edit of the amount and each choice of a reason runs
 * refresh(), which shows or hides the note and blocks saving until both are there. save() then
 * checks the note and answers, while cancelling dismisses the answer. The form makes the buttons
 * but hands them over apart from itself, as the window's footer.
 */
#include "app/drawer/ui/cash_move_dialog.h"

#include "app/core/literals.h"
#include "app/drawer/ui/amount_pad.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

namespace {

/// Those that a person gives; the others are noted with what they belong to.
constexpr DrawerMoveReason offeredReasons[] = {DrawerMoveReason::supplier, DrawerMoveReason::bank,
                                               DrawerMoveReason::change, DrawerMoveReason::other};

// The place of a segment is the index of its reason in offeredReasons; reasons(), choose() and
// reason() rely on that order.
class CashMoveForm : public QWidget {
  public:
    // Members are made in the order of their declaration, so amount_ has to stay declared before
    // pad_ and keys_, which are built on it.
    CashMoveForm(bool takesOut, const Answer<CashMoveResult>& answer)
        : takesOut_(takesOut),
          answer_(answer),
          amount_(new AmountField(u"drawer-move-amount"_s, {.label = u"Дүн"_s, .suffix = u"₮"_s},
                                  AmountField::Size::large)),
          reason_(new KitSegmentedChoice(u"drawer-move-reason"_s)),
          note_(new KitTextField(u"drawer-move-note"_s, {.label = u"Тайлбар"_s})),
          pad_(new AmountPad(amount_)),
          keys_(addNumberPad(amount_, {.title = u"Дүн"_s, .isMoney = true})),
          save_(new KitButton(u"drawer-move-save"_s, u"Хадгалах"_s)),
          cancel_(new KitButton(u"drawer-move-cancel"_s, u"Болих"_s, KitButtonTone::secondary)),
          buttons_(row()) {
        reason_->setOptions(reasons(-1));
        reason_->setExpanded(true);
        reason_->whenChosen([this](int place) { choose(place); });
        note_->setMaxLength(120);
        connect(note_, &KitTextField::textEdited, this, [this] { note_->setError({}); });
        connect(note_, &KitTextField::submitted, save_, &Control::press);
        connect(amount_, &AmountField::amountEdited, this, [this] { refresh(); });
        connect(amount_, &KitTextField::submitted, this, [this] {
            // Enter in the amount leads to the reason if only that is missing; otherwise it
            // presses save.
            const bool needsReason = !amount_->amount().isZero() && !reason();
            needsReason ? reason_->setFocus(Qt::TabFocusReason) : save_->press();
        });
        save_->whenPressed([this] { save(); });
        cancel_->whenPressed([answer] { answer.dismiss(); });
        column(this)
            ->gap(12)
            .add(amount_)
            .add(settingsCaption(u"Шалтгаан"_s))
            .add(reason_)
            .add(note_)
            .add(pad_);
        footer_ = holder(&buttons_->gap(12).stretch().add(cancel_).add(save_));
        refresh();
        whenReshaped(this, [this] { arrange(); });
    }
    QWidget* footer() const { return footer_; }

  protected:
    void showEvent(QShowEvent*) override { amount_->input()->setFocus(); }

  private:
    bool isTall() const { return screenLayoutOf(this) == ScreenLayout::tall; }
    /// On tall layouts the pad has its place in the window, and the buttons share the width.
    void arrange() {
        amount_->setHasKeys(isTall());
        setShown(pad_, isTall());
        setShown(keys_, !isTall());
        // Item 0 is the stretch, items 1 and 2 are the buttons. Tall layouts give them the factors
        // 0, 1, 1; others give 1, 0, 0, which pushes the buttons to the end.
        for (int i = 0; i < buttons_->count(); ++i)
            buttons_->setStretch(i, isTall() == (i > 0));
    }
    /// A check stands before the chosen one.
    static std::vector<ChoiceOption> reasons(int chosen) {
        std::vector<ChoiceOption> options;
        for (const DrawerMoveReason reason : offeredReasons)
            options.push_back({u"drawer-move-reason-"_s + wireText(reason), labelOf(reason)});
        if (chosen >= 0) options[size_t(chosen)].icon = KitIconName::check;
        return options;
    }
    void choose(int place) {
        // The options are built anew to move the check, then the place is selected. refresh()
        // comes after that because it reads the selection, and before the focus because the note
        // has to be shown to take it.
        reason_->setOptions(reasons(place));
        reason_->setSelected(place);
        note_->setError({});
        refresh();
        if (reason() == DrawerMoveReason::other)
            note_->input()->setFocus();
        else if (!amount_->amount().isZero())
            save_->setFocus(Qt::TabFocusReason);
    }
    std::optional<DrawerMoveReason> reason() const {
        if (reason_->selected() < 0) return {};
        return offeredReasons[reason_->selected()];
    }
    void refresh() {
        setShown(note_, reason() == DrawerMoveReason::other);
        // Names the first thing that is missing: 0 asks for the amount even without a reason,
        // 5'000 without a reason asks for the reason, and with both the text is empty.
        save_->setBlocked(amount_->amount() <= Tugriks() ? u"Дүн оруулна уу"_s
                          : !reason()                    ? u"Шалтгаан сонгоно уу"_s
                                                         : QString());
    }
    void save() {
        // A note that was typed before another reason was chosen is dropped.
        const QString note = reason() == DrawerMoveReason::other ? note_->text().trimmed() : QString();
        // Blanks alone don't count as a note: the error shows and no answer is given.
        if (reason() == DrawerMoveReason::other && note.isEmpty())
            return note_->setError(u"Тайлбар бичнэ үү"_s);
        // The field holds the size and takesOut_ the sign: 5'000 taken out is answered as -5'000.
        // *reason() needs a chosen reason, which refresh() demands for saving.
        answer_({takesOut_ ? -amount_->amount() : amount_->amount(), *reason(), note});
    }

    bool takesOut_;
    Answer<CashMoveResult> answer_;
    AmountField* amount_;
    KitSegmentedChoice* reason_;
    KitTextField* note_;
    AmountPad* pad_;
    QWidget* keys_;
    KitButton* save_;
    KitButton* cancel_;
    Box* buttons_;
    QWidget* footer_;
};

}  // namespace

Task<std::optional<CashMoveResult>> askCashMove(const QWidget* from, bool takesOut) {
    const PanelWindow window{.key = u"drawer-move"_s,
                             .head = {.title = takesOut ? u"Мөнгө гаргах"_s : u"Мөнгө оруулах"_s,
                                      .icon = takesOut ? KitIconName::minus : KitIconName::plus,
                                      .closeLabel = u"Болих"_s},
                             .width = 440};
    const auto build = [takesOut](const Answer<CashMoveResult>& answer) {
        auto* form = new CashMoveForm(takesOut, answer);
        return KitPanelWindow::Content{form, form->footer()};
    };
    co_return co_await showPanelWindow<CashMoveResult>(from, window, build);
}

}  // namespace zeq

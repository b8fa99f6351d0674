/*
 * Asks in a dialog for the reason to cancel a line that was already sent. pickVoidReason reads
 * from the current branch's policies whether a reason is required, then suspends until the dialog
 * is answered. Each press on a chip reports the choice to a callback that blocks or frees the
 * confirm button, so the rule is kept before an answer can be given.
 */
#include "app/tables/ui/void_reason.h"

#include "app/admin/branch.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/overlays/kit_dialog.h"

namespace zeq {

namespace {

/// Three reasons, of which one may be chosen.
class ReasonChips : public QWidget {
  public:
    ReasonChips(const QString& what, std::function<void(const QString& reason)> changed) {
        auto* text = paragraph(what, {.size = 15});
        text->setObjectName(u"kitchen-void-what"_s);
        auto* line = new Wrap(8);
        const QString reasons[] = {u"Зочин болив"_s, u"Буруу оруулсан"_s, u"Удсан"_s};
        for (const QString& reason : reasons) {
            auto* chip = new KitToggleChip(u"kitchen-void-reason-%1"_s.arg(chips_.size()), reason);
            // Reason and callback are copied: the array and the parameter are gone by the time of
            // a press.
            chip->whenPressed([this, reason, changed] {
                // Pressing the chosen chip again clears the choice.
                chosen_ = chosen_ == reason ? QString() : reason;
                for (const auto& [each, text] : chips_)
                    each->setSelected(text == chosen_);
                changed(chosen_);
            });
            chips_.push_back({chip, reason});
            line->add(chip);
        }
        column(this)
            ->insets(0, 4)
            .gap(8)
            .add(text)
            .space(8)
            .add(settingsCaption(u"Шалтгаан"_s))
            .add(holder(line));
    }
    const QString& chosen() const { return chosen_; }

  private:
    std::vector<std::pair<KitToggleChip*, QString>> chips_;
    QString chosen_;
};

}  // namespace

Task<std::optional<QString>> pickVoidReason(const QWidget* from, const Host& host, QString what) {
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    const bool needsReason = host.answer(BranchPoliciesQuery{{}, branch})->voidNeedsReason;
    // The references point into the coroutine's frame, which lives on while the dialog is awaited.
    const std::function<QWidget*(const Answer<QString>&)> build = [&](const Answer<QString>& answer) {
        auto* cancel = new KitButton(u"kitchen-void-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
        cancel->whenPressed([answer] { answer.dismiss(); });
        auto* confirm = new KitButton(u"kitchen-void-confirm"_s, u"Цуцлах"_s, KitButtonTone::danger);
        const auto allow = [confirm, needsReason](const QString& reason) {
            confirm->setBlocked(needsReason && reason.isEmpty() ? u"Шалтгаан сонгоно уу"_s : QString());
        };
        // Nothing is chosen at first and the chips report presses only, so the starting state is
        // set here.
        allow({});
        auto* reasons = new ReasonChips(what, allow);
        // Confirming without a reason gives an empty text, which differs from the dismissal's
        // missing value.
        confirm->whenPressed([answer, reasons] { answer(QString(reasons->chosen())); });
        return new KitDialogFrame(u"kitchen-void-dialog"_s, u"Илгээсэн мөр цуцлах уу?"_s, reasons,
                                  {cancel, confirm});
    };
    co_return co_await showAppDialog<QString>(from, build);
}

}  // namespace zeq

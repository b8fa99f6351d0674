/*
 * Shows the window in which a person corrects how much of one product lies in one storage, either
 * by a new amount or by a change. The fields write into a StockAdjustment, and the callbacks given
 * to show() draw the form from it. The current stock isn't part of that record: level() asks for
 * it whenever it is needed, since sales go on while the window is open. Saving runs book(), which
 * checks, asks about striking figures and then books the difference.
 */
#include "app/inventory/ui/adjust_dialog.h"

#include "app/core/text.h"
#include "app/inventory/stock_adjustment.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

// The form itself. A non-empty refusal_ means that the person may not adjust stock: the form still
// opens and shows the figures, but amount, reasons and note take no input, saving is off and the
// refusal is shown below them.
class AdjustForm : public FormOf<StockAdjustment> {
  public:
    AdjustForm(const StockDesk& desk, Product product, Storage storage, std::function<void()> close)
        : FormOf(
              {.newLabel = u"Хадгалах"_s, .key = u"stock-amount"_s}, [] { return StockAdjustment(); },
              std::move(close)),
          desk_(desk),
          product_(std::move(product)),
          storage_(std::move(storage)),
          refusal_(desk.refusal(Permission::inventoryAdjust)) {
        body().add(makeMode()).add(makeAmount()).add(makeFigures()).add(makeReasons()).add(makeNote());
        if (!refusal_.isEmpty()) body().add(noteText(refusal_, u"stock-amount-blocked"_s));
        setSave([this] { return book(); }, refusal_.isEmpty(), u"Нөөцийн засвар бүртгэгдлээ."_s);
        // The figures depend on the stock as well as on the record, so the form follows its
        // changes too.
        follow(desk.host.answer(StockChangesQuery{}));
    }

  private:
    QWidget* makeMode() {
        auto* modes = new KitSegmentedChoice(u"stock-amount-mode"_s);
        std::vector<ChoiceOption> options;
        for (const auto& mode : namesOf<StockAmountMode>())
            options.push_back({u"stock-amount-mode-"_s + wireText(mode.value), labelOf(mode.value)});
        modes->setOptions(std::move(options));
        modes->setExpanded(true);
        // The place is cast to the mode, so the values of StockAmountMode must count up from 0 in
        // the order of namesOf. The amount is cleared because the same digits mean something else
        // now: 5 as the new amount isn't 5 more.
        modes->whenChosen([this](int place) {
            set(&StockAdjustment::mode, StockAmountMode(place));
            set(&StockAdjustment::amount, QString());
        });
        show([modes](const StockAdjustment& now) { modes->setSelected(int(now.mode)); });
        return modes;
    }
    QWidget* makeAmount() {
        auto* amount = bound(new NumberField(u"stock-amount-field"_s, {.label = u"Шинэ тоо"_s},
                                             {.isDecimal = true, .isSigned = true}),
                             &StockAdjustment::amount, 16);
        amount->setAutofocus(true);
        amount->setEnabled(refusal_.isEmpty());
        if (refusal_.isEmpty()) addPadButton(amount, [this, amount] { return typeByFinger(amount); });
        show([this, amount](const StockAdjustment& now) {
            const bool isNew = now.mode == StockAmountMode::newAmount;
            amount->setDecoration(
                {.label = isNew ? u"Шинэ тоо"_s : u"Өөрчлөлт"_s, .suffix = labelOf(product_.unit)});
        });
        return amount;
    }
    // The pad knows no sign: above it stands whether goods come or go.
    Task<> typeByFinger(KitTextField* amount) {
        // Shared, because the choice above the pad changes it while this coroutine waits for the
        // number.
        const auto isTaken = std::make_shared<bool>(amount->text().startsWith(u'-'));
        NumberPrompt prompt{.title = product_.name,
                            .initial = amount->text(),
                            .isDecimal = product_.unit != ItemUnit::piece,
                            .unit = labelOf(product_.unit)};
        // The direction is offered for a change, or where the field already has a minus that the
        // person may want to drop. When record().takesOff() holds it isn't offered, and a minus
        // from the field is kept.
        if (!record().takesOff() && (*isTaken || record().mode == StockAmountMode::change))
            prompt.content = [isTaken] { return makeDirection(isTaken); };
        const auto text = co_await promptText(amount, std::move(prompt));
        if (!text) co_return;
        // 3 with "Хасах" becomes -3. An empty answer stays empty, so no lone minus is left in the
        // field.
        amount->setText(*isTaken && !text->isEmpty() ? u'-' + *text : *text);
        // In Qt textEdited stands for typing and setText doesn't send it, so it is sent by hand
        // for the form to take up the number.
        emit amount->textEdited(amount->text());
    }
    static QWidget* makeDirection(const std::shared_ptr<bool>& isTaken) {
        auto* direction = new KitSegmentedChoice(u"stock-amount-direction"_s);
        direction->setOptions({{u"stock-amount-add"_s, u"Нэмэх"_s}, {u"stock-amount-take"_s, u"Хасах"_s}});
        direction->setExpanded(true);
        direction->setSelected(*isTaken);
        direction->whenChosen([direction, isTaken](int place) {
            *isTaken = place == 1;
            direction->setSelected(place);
        });
        return direction;
    }
    QWidget* makeFigures() {
        auto* figures = new InfoTiles(u"stock-amount-figures"_s);
        show([this, figures](const StockAdjustment& now) {
            const Thousandths current = level();
            // Without a value while the amount gives no usable number; the tiles then show a dash.
            // With 10 in stock and a change of -3 they read 10, -3 and 7, the middle one in
            // Tone::problem.
            const auto change = now.change(current, product_.unit);
            const qint64 more = change.value_or(Thousandths()).value;
            const Tone tone = more < 0 ? Tone::problem : more > 0 ? Tone::care : Tone::none;
            figures->setFacts(
                {{u"Одоо"_s, quantityText(current, product_.unit)},
                 {u"Зөрүү"_s, change ? changeText(*change, product_.unit) : u"—"_s, {}, tone},
                 {u"Болох"_s, change ? quantityText(current + *change, product_.unit) : u"—"_s}});
        });
        return figures;
    }
    QWidget* makeReasons() {
        auto* chips = new QWidget;
        auto* wrap = new Wrap(8, Qt::AlignLeft, chips);
        for (const auto& reason : namesOf<StockAmountReason>()) {
            auto* chip =
                new KitToggleChip(u"stock-amount-reason-"_s + wireText(reason.value), labelOf(reason.value));
            if (refusal_.isEmpty())
                chip->whenPressed([this, value = reason.value] { set(&StockAdjustment::reason, value); });
            show([chip, value = reason.value](const StockAdjustment& now) {
                chip->setSelected(now.reason == value);
            });
            wrap->add(chip);
        }
        auto* all = column();
        return holder(&all->gap(8).add(settingsCaption(u"Шалтгаан"_s)).add(chips));
    }
    QWidget* makeNote() {
        auto* note = textField(u"stock-amount-note"_s, u"Тайлбар"_s, &StockAdjustment::note, 180);
        note->setEnabled(refusal_.isEmpty());
        return note;
    }

    Thousandths level() const {
        const StockOfItemsQuery query{{}, storage_.id, {product_.id}};
        return desk_.host.answer(query).value(product_.id);
    }
    // Books the adjustment, or returns why not. It works on a copy of the record, so what is typed
    // while the question stands doesn't alter what was confirmed. The refusal check comes first
    // because the lines below dereference the change and the parsed amount without testing them.
    Task<std::optional<Refusal>> book() {
        const StockAdjustment wanted = record();
        if (auto refusal = wanted.refusal(level(), product_.unit)) co_return refusal;
        const bool losesMuch = wanted.losesMuch(level(), product_.unit);
        if (losesMuch || wanted.isLarge(product_.unit)) {
            // A large loss is shown as the difference, even if the amount is large as well;
            // otherwise the question repeats the amount as it was entered.
            const QString figure =
                losesMuch
                    ? changeText(*wanted.change(level(), product_.unit), product_.unit)
                    : quantityText(*parseQuantityThousandths(wanted.amount, product_.unit), product_.unit);
            const bool isMeant = co_await ask(
                this, {.title = figure + u". Зөв үү?"_s, .confirm = u"Зөв"_s, .message = product_.name});
            // A refusal without text: nothing is booked, and only the amount field is named.
            if (!isMeant) co_return Refusal{{}, u"stock-amount-field"_s};
        }
        // Something may have been sold while the question stood.
        const auto change = wanted.change(level(), product_.unit);
        // The change is worked out again from the present stock. For a new amount of 7 with 10 in
        // stock, the question is about -3; if one is sold meanwhile, -2 is booked and 7 remain. If
        // the difference is gone by then, nothing is booked and saving still succeeds.
        if (!change->isZero()) {
            desk_.inventory.adjustStock(product_.id, storage_.id, *change, wanted.reasonText());
        }
        co_return std::nullopt;
    }

    // Copies, so that the form doesn't depend on the objects it was built from.
    const StockDesk desk_;
    const Product product_;
    const Storage storage_;
    const QString refusal_;
};

}  // namespace

// Finishes when the window is done. Product and storage are taken by value and live in the
// coroutine, where make refers to them; desk is a reference and has to last until the form has
// been made.
Task<> adjustStock(const QWidget* from, const StockDesk& desk, Product product, Storage storage) {
    Inspector inspector{.key = u"stock-amount-window"_s,
                        .title = u"Тоо засах"_s,
                        .subtitle = product.name + u" · "_s + storage.label,
                        .icon = KitIconName::edit,
                        .width = 640};
    const auto make = [&](std::function<void()> close) {
        return new AdjustForm(desk, product, storage, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq

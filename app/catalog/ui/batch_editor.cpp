/*
 * Changes a few things in many items at once. Each picker starts at an entry that leaves its field
 * alone, and what is picked instead goes into one ItemChange, where an unset member means "don't
 * touch". Saving checks the tax code first, then hands the ids and the change to the catalogue and
 * counts what was saved. editBatch() owns the flag that the form sets through a reference, and
 * returns it once the form has closed. Apart from the form, BatchCard shows how many items are
 * ticked, and taxChoices() works out which taxes can be picked together.
 */
#include "app/catalog/ui/batch_editor.h"

#include "app/catalog/classification.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_form.h"
#include "app/core/usual_texts.h"
#include "app/fiscal/classification_rows.h"
#include "app/fiscal/filing_checks.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

namespace {

// Both the key of the field and the one that save() puts in its refusals, so that a refusal points
// at this field.
const QString taxCodeKey = u"batch-tax-code"_s;
/// No id or name begins with this sign.
const QString keep = QChar(u'\0') + u"keep"_s;

// The added entry has a value of its own because an empty one is taken: it means "none", which
// clears a field instead of leaving it alone.
std::vector<PickerOption> withKeep(std::vector<PickerOption> options) {
    options.insert(options.begin(), {.value = keep, .label = u"Өөрчлөхгүй"_s});
    return options;
}

// For records with an `active` member the inactive ones are left out. For types without one the
// check isn't compiled at all, so one function serves both.
template <class Record>
std::vector<PickerOption> optionsOf(const std::vector<Record>& records) {
    std::vector<PickerOption> options;
    for (const Record& record : records) {
        if constexpr (requires { record.active; }) {
            if (!record.active) continue;
        }
        options.push_back({.value = record.id, .label = record.name});
    }
    return options;
}

/// What stays at "Өөрчлөхгүй" stays in every item.
class BatchForm : public FormOf<ItemChange> {
  public:
    /// `isSaved` becomes true when at least one item was changed.
    BatchForm(const CatalogDesk& desk, QSet<QString> ids, bool& isSaved, std::function<void()> close)
        : FormOf(
              {.newLabel = QString::number(ids.size()) + u" бараа хадгалах"_s, .key = u"batch"_s},
              [] { return ItemChange(); }, std::move(close)),
          desk_(desk),
          ids_(std::move(ids)),
          isSaved_(isSaved) {
        // Has to come before show(): the function given there uses codeNote_, which has no value
        // until makeFields() sets it.
        makeFields();
        setSave([this] { return atOnce(save()); }, true, {});
        show([this](const ItemChange& change) {
            setShown(codeNote_, isFreedOfVat(change));
            allowSaving(!change.isEmpty());
        });
    }

  private:
    void makeFields() {
        const CatalogStates& states = desk_.states();
        const auto isActive = [](const ProductCategory& category) { return category.active; };
        // "None" arrives here as an empty string and not as nullopt, so taking the category away
        // differs from keeping it. The same goes for the supplier.
        auto* category = field(u"category"_s, u"Ангилал"_s,
                               withNone(u"Ангилалгүй"_s, categoryOptions(*states.categories, isActive)),
                               [this](const auto& value) { set(&ItemChange::categoryId, value); });
        auto* supplier =
            field(u"supplier"_s, u"Нийлүүлэгч"_s, withNone(u"Нийлүүлэгчгүй"_s, optionsOf(*desk_.suppliers())),
                  [this](const auto& value) { set(&ItemChange::supplierId, value); });
        auto* unit = field(u"unit"_s, u"Нэгж"_s, nameOptions<ItemUnit>(), [this](const auto& value) {
            set(&ItemChange::unit, value ? fromWire<ItemUnit>(*value) : std::nullopt);
        });
        auto* active = onOff(u"active"_s, u"Идэвхтэй"_s, u"Идэвхтэй"_s, u"Идэвхгүй"_s, &ItemChange::active);
        auto* counted =
            onOff(u"track-stock"_s, u"Нөөц тоолно"_s, u"Тоолно"_s, u"Тоолохгүй"_s, &ItemChange::trackStock);
        std::vector<PickerOption> taxes;
        // One option can stand for two taxes but holds a single string, so the ids are joined here
        // and split again when chosen: "a" and "b" become "a+b" and then two ids again. This needs
        // ids that contain no plus sign.
        for (const TaxChoice& choice : taxChoices(*states.taxCategories))
            taxes.push_back({.value = choice.ids.join(u'+'), .label = choice.name});
        auto* tax = field(u"tax"_s, u"Татвар"_s, std::move(taxes), [this](const auto& value) {
            set(&ItemChange::taxCategoryIds, value ? std::optional(value->split(u'+')) : std::nullopt);
        });
        auto* tag = field(u"tag"_s, u"Шошго нэмэх"_s, optionsOf(*states.tags),
                          [this](const auto& value) { set(&ItemChange::addedTagId, value); });
        auto* taxCode = new KitTextField(taxCodeKey, {.label = u"НӨАТ-гүй барааны код"_s});
        taxCode->setMaxLength(10);
        connect(taxCode, &KitTextField::textEdited, this, [this](const QString& text) {
            set(&ItemChange::taxProductCode, textOrNone(text.trimmed()));
        });
        addToFields(taxCode);
        body().add(noteText(u"Сонгосон талбар л солигдоно"_s));
        for (auto* line : {new KitFieldRow({category, supplier}), new KitFieldRow({unit, active}),
                           new KitFieldRow({tax, taxCode}), new KitFieldRow({counted, tag})})
            body().add(line);
        codeNote_ = noteText(taxProductCodeSource, u"batch-tax-code-source"_s);
        body().add(codeNote_);
    }

    // Looks only at taxes chosen in this form. While they are kept the answer is false, even if
    // the items themselves bear no VAT.
    bool isFreedOfVat(const ItemChange& change) const {
        return change.taxCategoryIds && isFreeOfVat(taxTypeOf(desk_.taxesOf(*change.taxCategoryIds).taxes()));
    }
    /// Filed receipts would have to say why they bear no VAT, and can't: nobody could pay for them.
    bool lacksTaxCode(const ItemChange& change) const {
        // The items are asked only if the change frees them of VAT, brings no code of its own, and
        // the till files receipts.
        if (!isFreedOfVat(change) || change.taxProductCode || !tillFilesReceipts(desk_.host)) return false;
        // One item without a code is enough: if 29 of 30 have theirs, the form still asks for a
        // code. A code given here makes this check unnecessary, since it goes to all of them.
        return std::ranges::any_of(ids_, [this](const QString& id) {
            return desk_.host.answer(ItemClassificationQuery{{}, id, {}, {}}).taxProductCode.isEmpty();
        });
    }

    // Turns a yes-or-no member into three states: "on" gives true, "off" gives false, and the
    // entry that keeps gives nullopt.
    OptionField* onOff(const QString& key, const QString& label, const QString& on, const QString& off,
                       std::optional<bool> ItemChange::*member) {
        return field(key, label, {{.value = u"on"_s, .label = on}, {.value = u"off"_s, .label = off}},
                     [this, member](const auto& value) {
                         set(member, value ? std::optional(*value == u"on") : std::nullopt);
                     });
    }

    using Choose = std::function<void(const std::optional<QString>&)>;
    OptionField* field(const QString& key, const QString& label, std::vector<PickerOption> options,
                       Choose choose) {
        auto* field = new OptionField(u"batch-"_s + key, {.label = label});
        field->setOptions(withKeep(std::move(options)));
        field->setSelected(keep);
        // The function outlives this call, so it takes `choose` along by move instead of referring
        // to it.
        field->whenChosen([field, choose = std::move(choose)](const QString& value) {
            field->setSelected(value);
            // Going back to the first entry sends nullopt, which takes an earlier choice out of
            // the change again.
            choose(value == keep ? std::nullopt : std::optional(value));
        });
        return field;
    }

    // What could be changed is, and the window closes: the others keep their marks in the list.
    std::optional<Refusal> save() {
        if (const auto code = record().taxProductCode; code && !isTaxProductCode(*code))
            return Refusal{itemErrorText(ItemValidationError::invalidTaxProductCode), taxCodeKey};
        if (lacksTaxCode(record())) return Refusal{fillInText, taxCodeKey};
        // Gives the number of items saved; the rest count as failed. With 12 ids and 10 saved, the
        // notice is an error that speaks of 2.
        const int saved = desk_.catalog.changeItems(ids_, record());
        const int failed = int(ids_.size()) - saved;
        // Also true after a partial success, because the caller's list is out of date then too.
        isSaved_ = saved > 0;
        showNotice(this,
                   failed == 0 ? QString::number(saved) + u" бараа хадгаллаа"_s
                               : QString::number(failed) + u" бараа хадгалагдсангүй"_s,
                   {.isError = failed > 0});
        return {};
    }

    const CatalogDesk desk_;
    const QSet<QString> ids_;
    Label* codeNote_;
    // A variable of editBatch(), which has to live as long as this form.
    bool& isSaved_;
};

}  // namespace

BatchCard::BatchCard(QWidget* parent)
    : KitCard(KitCardSize::large, u"items-batch-card"_s, parent),
      count_(new Label({}, {.size = 22, .weight = TextWeight::heavy})),
      edit_(new KitButton(u"items-batch-edit"_s, u"Олноор засах"_s)),
      all_(new KitButton(u"items-batch-all"_s, {}, KitButtonTone::secondary)),
      clear_(new KitButton(u"items-batch-clear"_s, u"Сонголт арилгах"_s, KitButtonTone::secondary)) {
    edit_->setIcon(KitIconName::edit);
    column(this)->insets(18).gap(12).add(count_).add(edit_).add(all_).add(clear_);
    hide();
}

void BatchCard::whenPressed(Work edit, Work tickAll, Work clear) {
    edit_->whenPressed(std::move(edit));
    all_->whenPressed(std::move(tickAll));
    clear_->whenPressed(std::move(clear));
}

// Sets the texts and the button for ticking all, but doesn't make the card itself visible, which
// its constructor hid.
void BatchCard::show(int ticked, int all) {
    count_->setText(QString::number(ticked) + u" бараа сонгосон"_s);
    all_->setLabel({u"Бүгдийг сонгох (%1)"_s.arg(all)});
    setShown(all_, all > 0);
}

// With taxes A and B and a city tax C the choices are A, A + C, B, B + C, in this order. A city
// tax is never offered alone, so a list of nothing but city taxes gives no choices.
std::vector<TaxChoice> taxChoices(const std::vector<TaxCategory>& taxes) {
    std::vector<TaxChoice> choices;
    for (const TaxCategory& tax : taxes) {
        if (isCityTax(tax)) continue;
        choices.push_back({tax.name, {tax.id}});
        for (const TaxCategory& city : taxes) {
            if (isCityTax(city)) choices.push_back({tax.name + u" + "_s + city.name, {tax.id, city.id}});
        }
    }
    return choices;
}

// The desk and the ids are taken by value: a coroutine goes on after its caller's temporaries are
// gone.
Task<bool> editBatch(const QWidget* from, CatalogDesk desk, QSet<QString> ids) {
    Inspector inspector{.key = u"items-batch"_s,
                        .title = QString::number(ids.size()) + u" бараа засах"_s,
                        .icon = KitIconName::product,
                        .width = 640};
    // Lives in the coroutine's frame, which stays while the form is awaited, so the reference held
    // by the form remains valid. A form closed without saving leaves it false.
    bool isSaved = false;
    co_await showRecordForm(from, std::move(inspector), [&](std::function<void()> close) {
        return new BatchForm(desk, ids, isSaved, std::move(close));
    });
    co_return isSaved;
}

}  // namespace zeq

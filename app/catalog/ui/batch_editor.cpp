#include "app/catalog/ui/batch_editor.h"

#include "app/catalog/ui/category_options.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/kit_button.h"
#include "app/kit/label.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

namespace {

/// No id or name begins with this sign.
const QString keep = QChar(u'\0') + u"keep"_s;

std::vector<PickerOption> withKeep(std::vector<PickerOption> options) {
    options.insert(options.begin(), {.value = keep, .label = u"Өөрчлөхгүй"_s});
    return options;
}

template <class Records>
std::vector<PickerOption> optionsOf(const Records& records) {
    std::vector<PickerOption> options;
    for (const auto& record : records)
        options.push_back({.value = record.id, .label = record.name});
    return options;
}

/// Six fields; what stays at "Өөрчлөхгүй" stays in every item.
class BatchForm : public InspectorBody {
  public:
    BatchForm(const CatalogDesk& desk, std::function<void()> changed) : changed_(std::move(changed)) {
        const CatalogStates& states = desk.states();
        auto* category =
            field(u"category"_s, u"Ангилал"_s, withNone(u"Ангилалгүй"_s, categoryOptions(*states.categories)),
                  [this](const auto& value) { change_.categoryId = value; });
        auto* supplier =
            field(u"supplier"_s, u"Нийлүүлэгч"_s, withNone(u"Нийлүүлэгчгүй"_s, optionsOf(*desk.suppliers())),
                  [this](const auto& value) { change_.supplierId = value; });
        std::vector<PickerOption> units, taxes;
        for (const auto& unit : namesOf<ItemUnit>())
            units.push_back(
                {.value = QString::fromUtf16(unit.wire), .label = QString::fromUtf16(unit.label)});
        auto* unit = field(u"unit"_s, u"Нэгж"_s, std::move(units), [this](const auto& value) {
            change_.unit = value ? fromWire<ItemUnit>(*value) : std::nullopt;
        });
        auto* active =
            field(u"active"_s, u"Идэвхтэй"_s,
                  {{.value = u"on"_s, .label = u"Идэвхтэй"_s}, {.value = u"off"_s, .label = u"Идэвхгүй"_s}},
                  [this](const auto& value) {
                      change_.active = value ? std::optional(*value == u"on") : std::nullopt;
                  });
        for (const TaxChoice& choice : taxChoices(*states.taxCategories))
            taxes.push_back({.value = choice.ids.join(u'+'), .label = choice.name});
        auto* tax = field(u"tax"_s, u"Татвар"_s, std::move(taxes), [this](const auto& value) {
            change_.taxCategoryIds = value ? std::optional(value->split(u'+')) : std::nullopt;
        });
        auto* tag = field(u"tag"_s, u"Шошго нэмэх"_s, optionsOf(*states.tags),
                          [this](const auto& value) { change_.addedTagId = value; });
        add(noteText(u"Сонгосон талбар л солигдоно"_s));
        add(new KitFieldRow({category, supplier}));
        add(new KitFieldRow({unit, active}));
        add(new KitFieldRow({tax, tag}));
    }

    const ItemChange& change() const { return change_; }

  private:
    using Choose = std::function<void(const std::optional<QString>&)>;

    OptionField* field(const QString& key, const QString& label, std::vector<PickerOption> options,
                       Choose choose) {
        auto* field = new OptionField(u"batch-"_s + key, {.label = label});
        field->setOptions(withKeep(std::move(options)));
        field->setSelected(keep);
        field->whenChosen([this, field, choose = std::move(choose)](const QString& value) {
            field->setSelected(value);
            choose(value == keep ? std::nullopt : std::optional(value));
            changed_();
        });
        return field;
    }

    ItemChange change_;
    std::function<void()> changed_;
};

bool changeItems(const QWidget* from, const CatalogDesk& desk, const QSet<QString>& ids,
                 const ItemChange& change) {
    const int saved = desk.catalog.changeItems(ids, change);
    const int failed = int(ids.size()) - saved;
    if (failed == 0) {
        showNotice(from, QString::number(saved) + u" бараа хадгаллаа"_s);
    } else {
        showNotice(from, QString::number(failed) + u" бараа хадгалагдсангүй"_s, {.isError = true});
    }
    return saved > 0;
}

KitPanelWindow::Content batchContent(const CatalogDesk& desk, const QSet<QString>& ids,
                                     const Answer<bool>& answer) {
    auto* footer = new InspectorFooter({.cancelKey = u"batch-cancel"_s,
                                        .saveLabel = QString::number(ids.size()) + u" бараа хадгалах"_s,
                                        .saveKey = u"batch-save"_s});
    const auto form = std::make_shared<BatchForm*>();
    *form = new BatchForm(desk, [=] {
        const ItemChange change = (*form)->change();
        footer->whenSaved(change.isEmpty() ? Work()
                                           : Work([=] { answer(changeItems(footer, desk, ids, change)); }));
    });
    footer->whenCancelled([answer] { answer(false); });
    return {.body = *form, .footer = footer};
}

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

void BatchCard::show(int ticked, int all) {
    count_->setText(QString::number(ticked) + u" бараа сонгосон"_s);
    all_->setLabel({u"Бүгдийг сонгох (%1)"_s.arg(all)});
    setShown(all_, all > 0);
}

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

Task<bool> editBatch(const QWidget* from, CatalogDesk desk, QSet<QString> ids) {
    Inspector inspector{.key = u"items-batch"_s,
                        .title = QString::number(ids.size()) + u" бараа засах"_s,
                        .icon = KitIconName::product,
                        .width = 640};
    const std::function<KitPanelWindow::Content(const Answer<bool>&)> build =
        [&](const Answer<bool>& answer) { return batchContent(desk, ids, answer); };
    const auto saved = co_await showInspector<bool>(from, std::move(inspector), build);
    co_return saved.value_or(false);
}

}  // namespace zeq

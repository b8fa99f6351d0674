#include "app/catalog/ui/item_basics.h"

#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_barcodes.h"
#include "app/core/literals.h"
#include "app/kit/choices/chip_list.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

namespace {

constexpr int mostName = 600;
constexpr int mostSku = 128;
constexpr int mostDescription = 8000;

QString trackStockNote(ItemKind kind) {
    switch (kind) {
        case ItemKind::good:
            return u"Зарах бүрд үлдэгдэл хасна"_s;
        case ItemKind::service:
            return u"Үйлчилгээнд нөөц тоолохгүй."_s;
        case ItemKind::composite:
            return u"Багц өөрийн нөөцгүй: зарагдахад бүрэлдэхүүнийх нь нөөцөөс хасагдана."_s;
    }
    return {};
}

/// Those in use, and the chosen one.
std::vector<PickerOption> supplierOptions(const std::vector<Supplier>& suppliers,
                                          const std::optional<QString>& chosen) {
    std::vector<PickerOption> options;
    for (const Supplier& supplier : suppliers) {
        if (supplier.active || supplier.id == chosen)
            options.push_back({.value = supplier.id, .label = supplier.name});
    }
    return withNone(u"Нийлүүлэгчгүй"_s, std::move(options));
}

}  // namespace

ItemBasics::ItemBasics(ItemEdit& item)
    : item_(item),
      name_(textField(u"item-name"_s, u"Нэр"_s, mostName, &ItemDraft::name)),
      sku_(textField(u"item-sku"_s, u"Код"_s, mostSku, &ItemDraft::sku)),
      kind_(kindField()),
      unit_(unitField()),
      duration_(followed(
          new NumberField(u"item-duration"_s, {.label = u"Үргэлжлэх хугацаа (мин)"_s}, {.mostDigits = 4}),
          &ItemDraft::duration)),
      category_(optionField(u"item-category"_s, u"Ангилал"_s, &ItemDraft::categoryId)),
      supplier_(optionField(u"item-supplier"_s, u"Нийлүүлэгч"_s, &ItemDraft::supplierId)),
      openingPart_(openingStock()),
      barcodes_(new ItemBarcodes(item)),
      tags_(new ChipList({u"item-tag-"_s, u"items-add-tag"_s}, u"Шошго хасах"_s, u"Шошго нэмэх"_s)),
      description_(new KitTextArea(u"item-description"_s, {.label = u"Тайлбар"_s}, 2)) {
    category_->setAdd(u"Шинэ ангилал"_s, [this] { adding_.run([this] { return addCategory(); }); });
    description_->setMaxLength(mostDescription);
    connect(description_, &KitTextArea::textEdited, this, [this](const QString& text) {
        item_.change([&text](ItemForm& form) { form.draft.description = text; });
    });
    tags_->whenRemoved(
        [this](int place) { item_.change([place](ItemForm& form) { form.draft.tagIds.removeAt(place); }); });
    tags_->addButton()->whenPressed([this] { return chooseTags(); });
    column(this)
        ->gap(12)
        .add(name_)
        .add(new KitFieldRow({sku_, kind_, unit_}))
        .add(duration_)
        .add(new KitFieldRow({category_, supplier_}))
        .add(openingPart_)
        .add(settingsCaption(u"Баркод"_s))
        .add(barcodes_)
        .add(settingsCaption(u"Шошго"_s))
        .add(tags_)
        .add(description_)
        .add(switches())
        .stretch();
}

KitTextField* ItemBasics::textField(const QString& key, const QString& label, int most,
                                    QString ItemDraft::*member) {
    auto* field = new KitTextField(key, {.label = label});
    field->setMaxLength(most);
    return followed(field, member);
}

KitTextField* ItemBasics::followed(KitTextField* field, QString ItemDraft::*member) {
    connect(field, &KitTextField::textEdited, this, [this, member](const QString& text) {
        item_.change([&](ItemForm& form) { form.draft.*member = text; });
    });
    return field;
}

KitDropdownField* ItemBasics::kindField() {
    auto* field = new KitDropdownField(u"item-kind"_s, {.label = u"Төрөл"_s});
    field->whenChosen([this](int place) {
        item_.change([place](ItemForm& form) { form.setKind(namesOf<ItemKind>()[size_t(place)].value); });
        if (item_.draft().kind == ItemKind::composite) item_.changeComponents([](auto&) {});
    });
    std::vector<PopupRow> rows;
    for (const auto& kind : namesOf<ItemKind>()) {
        const bool isOffered = kind.value != ItemKind::composite || item_.desk().catalog.keepsBundles();
        rows.push_back(
            {.key = u"item-kind-"_s + QString::fromUtf16(kind.wire),
             .text = QString::fromUtf16(kind.label),
             .enabled = isOffered,
             .subtitle = isOffered ? QString() : itemErrorText(ItemValidationError::compositeUnavailable)});
    }
    field->setOptions(std::move(rows));
    return field;
}

KitDropdownField* ItemBasics::unitField() {
    auto* field = new KitDropdownField(u"item-unit"_s, {.label = u"Нэгж"_s});
    field->whenChosen([this](int place) {
        item_.change([place](ItemForm& form) { form.draft.unit = namesOf<ItemUnit>()[size_t(place)].value; });
    });
    std::vector<PopupRow> rows;
    for (const auto& unit : namesOf<ItemUnit>())
        rows.push_back(
            {.key = u"item-unit-"_s + QString::fromUtf16(unit.wire), .text = QString::fromUtf16(unit.label)});
    field->setOptions(std::move(rows));
    return field;
}

OptionField* ItemBasics::optionField(const QString& key, const QString& label,
                                     std::optional<QString> ItemDraft::*member) {
    auto* field = new OptionField(key, {.label = label});
    field->whenChosen([this, member](const QString& value) {
        item_.change([&](ItemForm& form) { form.draft.*member = textOrNone(value); });
    });
    return field;
}

QWidget* ItemBasics::openingStock() {
    storage_ = new KitDropdownField(u"item-opening-storage"_s, {.label = u"Агуулах"_s});
    storage_->whenChosen([this](int place) {
        const QString id = storagesInUse(*item_.desk().storages())[size_t(place)].id;
        item_.change([&id](ItemForm& form) { form.storageId = id; });
    });
    opening_ =
        new NumberField(u"item-opening-quantity"_s, {.label = u"Эхний үлдэгдэл"_s}, {.isDecimal = true});
    connect(opening_, &KitTextField::textEdited, this, [this](const QString& text) {
        item_.change([&text](ItemForm& form) { form.openingQuantity = text; });
    });
    openingHint_ =
        noteText(u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s, u"item-opening-hint"_s);
    auto* all = column();
    all->gap(8).add(new KitFieldRow({storage_, opening_})).add(openingHint_);
    return holder(all);
}

QWidget* ItemBasics::switches() {
    trackStock_ = settingSwitch(u"item-track-stock"_s, u"Нөөц тоолно"_s, {}, [this](bool on) {
        item_.change([on](ItemForm& form) { form.draft.trackStock = on; });
    });
    active_ = settingSwitch(u"item-active"_s, u"Идэвхтэй"_s, u"Кассанд харагдана"_s, [this](bool on) {
        item_.change([on](ItemForm& form) { form.draft.active = on; });
    });
    auto* all = column();
    all->gap(10).add(trackStock_).add(active_);
    return holder(all);
}

void ItemBasics::refresh() {
    const ItemDraft& draft = item_.draft();
    const auto errorFor = [this](ItemValidationError error) {
        return item_.error() == error ? itemErrorText(error) : QString();
    };
    name_->setText(draft.name);
    name_->setError(errorFor(ItemValidationError::requiredName));
    sku_->setText(draft.sku);
    sku_->setError(errorFor(ItemValidationError::duplicateSku));
    kind_->setSelected(int(draft.kind));
    unit_->setSelected(int(draft.unit));
    duration_->setText(draft.duration);
    duration_->setError(errorFor(ItemValidationError::invalidDuration));
    setShown(duration_, draft.kind == ItemKind::service);
    description_->setText(draft.description);
    refreshPlaces();
    refreshOpeningStock();
    barcodes_->refresh();
    refreshTags();
    refreshSwitches();
}

void ItemBasics::refreshPlaces() {
    const ItemDraft& draft = item_.draft();
    auto options = withNone(u"Ангилалгүй"_s, categoryOptions(*item_.desk().states().categories));
    if (draft.categoryId == shelfCategory)
        options.insert(options.begin() + 1, {.value = shelfCategory, .label = item_.form().library->shelf});
    // What isn't known any more shows as none, and stays until something else is chosen.
    const QString category = draft.categoryId.value_or(QString());
    category_->setSelected(findOption(options, category) ? category : QString());
    category_->setOptions(std::move(options));
    auto suppliers = supplierOptions(*item_.desk().suppliers(), draft.supplierId);
    const QString supplier = draft.supplierId.value_or(QString());
    supplier_->setSelected(findOption(suppliers, supplier) ? supplier : QString());
    supplier_->setOptions(std::move(suppliers));
}

void ItemBasics::refreshOpeningStock() {
    setShown(openingPart_, item_.form().offersOpeningStock());
    if (!item_.form().offersOpeningStock()) return;
    const Storage* chosen = item_.openingStorage();
    std::vector<PopupRow> rows;
    int selected = -1;
    for (const Storage& storage : storagesInUse(*item_.desk().storages())) {
        if (chosen && storage.id == chosen->id) selected = int(rows.size());
        rows.push_back({.key = u"item-opening-storage-"_s + storage.id, .text = storage.label});
    }
    storage_->setOptions(std::move(rows));
    storage_->setSelected(selected);
    setShown(openingHint_, !chosen);
    opening_->setEnabled(chosen);
    opening_->setDecoration({.label = u"Эхний үлдэгдэл"_s, .suffix = labelOf(item_.draft().unit)});
    opening_->setText(item_.form().openingQuantity);
    opening_->setError(item_.isOpeningQuantityWrong() ? u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s
                                                      : QString());
}

void ItemBasics::refreshTags() {
    const auto& tags = *item_.desk().states().tags;
    std::vector<ChipList::Chip> chips;
    for (const QString& id : item_.draft().tagIds) {
        const auto tag = std::ranges::find(tags, id, &Tag::id);
        chips.push_back({tag == tags.end() ? u"—"_s : tag->name});
    }
    tags_->setChips(chips);
    tags_->addButton()->setEnabled(!tags.empty());
}

void ItemBasics::refreshSwitches() {
    const ItemDraft& draft = item_.draft();
    RowContent content = trackStock_->content();
    content.subtitle = trackStockNote(draft.kind);
    trackStock_->setContent(std::move(content));
    trackStock_->setEnabled(draft.kind == ItemKind::good);
    trackStock_->setOn(draft.trackStock && draft.kind == ItemKind::good);
    active_->setOn(draft.active);
}

Task<> ItemBasics::addCategory() {
    const QString id = co_await zeq::addCategory(this, item_.desk());
    if (!id.isEmpty()) item_.change([&id](ItemForm& form) { form.draft.categoryId = id; });
}

Task<> ItemBasics::chooseTags() {
    PickerMenu menu;
    for (const Tag& tag : *item_.desk().states().tags)
        menu.options.push_back({.value = tag.id, .label = tag.name});
    const QStringList now = item_.draft().tagIds;
    menu.selection = QSet<QString>(now.begin(), now.end());
    menu.selectionChanged = [this](const QSet<QString>& chosen) {
        item_.change([&chosen](ItemForm& form) {
            QStringList& ids = form.draft.tagIds;
            ids.removeIf([&chosen](const QString& id) { return !chosen.contains(id); });
            for (const QString& id : chosen) {
                if (!ids.contains(id)) ids << id;
            }
        });
    };
    co_await showPickerMenu(tags_->addButton(), std::move(menu));
}

}  // namespace zeq

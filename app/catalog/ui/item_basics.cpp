/*
 * Builds the fields for an item's basic details and ties them to the form's draft. What the user
 * enters goes into the draft through the form, and the functions given to show() write the draft
 * back into the fields, hiding or disabling what doesn't suit the item's kind. Choices such as
 * categories, suppliers and tags come from the desk. For a new item, choosing a category also sets
 * whether stock is counted, until somebody uses that switch.
 */
#include "app/catalog/ui/item_basics.h"

#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_barcodes.h"
#include "app/catalog/ui/item_opening.h"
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

// The notes for a service and a bundle tell why the switch above them can't be used. There is no
// default case, so a compiler that checks enum switches can point out a kind that was forgotten
// here.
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
        // A supplier that is no longer active stays on offer for the item that has it, or the
        // field couldn't name it. An unset `chosen` equals no id, which leaves just the active
        // ones.
        if (supplier.active || supplier.id == chosen)
            options.push_back({.value = supplier.id, .label = supplier.name});
    }
    return withNone(u"Нийлүүлэгчгүй"_s, std::move(options));
}

}  // namespace

// The field makers in this list already use form_, and members are set in the order of their
// declaration, so form_ has to be declared before them.
ItemBasics::ItemBasics(ItemForm& form)
    : form_(form),
      name_(nameField()),
      category_(categoryField()),
      supplier_(supplierField()),
      barcodes_(new ItemBarcodes(form)),
      tags_(new ChipList({u"item-tag-"_s, u"items-add-tag"_s}, u"Шошго хасах"_s, u"Шошго нэмэх"_s)) {
    auto* sku = form.codeField(u"item-sku"_s, u"Код"_s, &ItemDraft::sku, mostSku);
    auto* duration = durationField();
    opening_ = new ItemOpening(form);
    // A chip's place is also the place of its id in tagIds, because refreshTags() makes one chip
    // for each id in the same order.
    tags_->whenRemoved([this](int place) {
        QStringList ids = form_.record().tagIds;
        ids.removeAt(place);
        form_.set(&ItemDraft::tagIds, ids);
    });
    tags_->addButton()->whenPressed([this] { return chooseTags(); });
    form.show([this](const ItemDraft& draft) { refreshTags(draft); });
    auto* description = form.bound(new KitTextArea(u"item-description"_s, {.label = u"Тайлбар"_s}, 2),
                                   &ItemDraft::description, mostDescription);
    column(this)
        ->gap(12)
        .add(name_)
        .add(new KitFieldRow({sku, kindField(), unitField()}))
        .add(duration)
        .add(new KitFieldRow({category_, supplier_}))
        .add(opening_)
        .add(settingsCaption(u"Баркод"_s))
        .add(barcodes_)
        .add(settingsCaption(u"Шошго"_s))
        .add(tags_)
        .add(description)
        .add(switches())
        .stretch();
}

// From the name Enter leads to the price: a new item needs no more.
KitTextField* ItemBasics::nameField() {
    auto* field = new KitTextField(u"item-name"_s, {.label = u"Нэр"_s});
    field->setMaxLength(mostName);
    connect(field, &KitTextField::textEdited, this,
            [this](const QString& text) { form_.set(&ItemDraft::name, text); });
    connect(field, &KitTextField::submitted, this, [this] { form_.focusPrice(); });
    form_.show([field](const ItemDraft& draft) { field->setText(draft.name); });
    return field;
}

KitTextField* ItemBasics::durationField() {
    auto* field = form_.bound(
        new NumberField(u"item-duration"_s, {.label = u"Үргэлжлэх хугацаа (мин)"_s}, {.mostDigits = 4}),
        &ItemDraft::typedDuration, 0);
    // The field is only hidden for other kinds; this doesn't clear what was typed.
    form_.show([field](const ItemDraft& draft) { setShown(field, draft.kind == ItemKind::service); });
    return field;
}

// A row's place stands for the kind both ways: a choice looks it up in namesOf(), and the draft's
// kind is shown by its number. So the names must follow the enum's order from 0, and no row may be
// left out.
KitDropdownField* ItemBasics::kindField() {
    auto* field = new KitDropdownField(u"item-kind"_s, {.label = u"Төрөл"_s});
    field->whenChosen([this](int place) { form_.setKind(namesOf<ItemKind>()[size_t(place)].value); });
    std::vector<PopupRow> rows;
    for (const auto& kind : namesOf<ItemKind>()) {
        // Without bundles the row stays, disabled and with the reason below it. Dropping it would
        // shift the places of any rows after it, and an item that is a bundle already couldn't
        // show its kind.
        const bool isOffered = kind.value != ItemKind::composite || form_.desk().catalog.keepsBundles();
        rows.push_back(
            {.key = u"item-kind-"_s + QString::fromUtf16(kind.wire),
             .text = QString::fromUtf16(kind.label),
             .enabled = isOffered,
             .subtitle = isOffered ? QString() : itemErrorText(ItemValidationError::compositeUnavailable)});
    }
    field->setOptions(std::move(rows));
    form_.show([field](const ItemDraft& draft) { field->setSelected(int(draft.kind)); });
    return field;
}

// As with the kinds, the names must stand in the enum's order, since the place is used as the
// unit's number.
KitDropdownField* ItemBasics::unitField() {
    auto* field = new KitDropdownField(u"item-unit"_s, {.label = u"Нэгж"_s});
    field->whenChosen(
        [this](int place) { form_.set(&ItemDraft::unit, namesOf<ItemUnit>()[size_t(place)].value); });
    std::vector<PopupRow> rows;
    for (const auto& unit : namesOf<ItemUnit>())
        rows.push_back(
            {.key = u"item-unit-"_s + QString::fromUtf16(unit.wire), .text = QString::fromUtf16(unit.label)});
    field->setOptions(std::move(rows));
    form_.show([field](const ItemDraft& draft) { field->setSelected(int(draft.unit)); });
    return field;
}

OptionField* ItemBasics::categoryField() {
    auto* field = new OptionField(u"item-category"_s, {.label = u"Ангилал"_s});
    field->whenChosen([this](const QString& id) {
        // This entry isn't written to the draft as if it were a category's id.
        if (id == newCategory) return;
        form_.set(&ItemDraft::categoryId, textOrNone(id));
        // Choosing a listed category drops the name of a new one, so the draft doesn't carry both.
        form_.set(&ItemDraft::newCategoryName, {});
        beginAsOthersOf(id);
    });
    field->setAdd(u"Шинэ ангилал"_s,
                  [this](const QString& name) { adding_.run([this, name] { return addCategory(name); }); });
    form_.show([this](const ItemDraft& draft) { refreshCategory(draft); });
    return field;
}

// A café counts its bottles and no coffee.
void ItemBasics::beginAsOthersOf(const QString& categoryId) {
    const ItemDraft draft = form_.record();
    // The switch is left alone for a stored item, after somebody has used it, for anything but a
    // good, and once there is an opening receipt.
    if (form_.stored() || isTrackingChosen_ || draft.kind != ItemKind::good || opening_->receipt()) return;
    // The active goods of the category vote: one that counts stock adds 1, one that doesn't takes
    // 1 away. Five against two gives 3 and turns counting on; one against four gives -3 and turns
    // it off. A tie or a category without goods gives 0, which also means on.
    int more = 0;
    for (const Product& product : *form_.desk().states().products) {
        const bool isLike = product.active && product.kind == ItemKind::good;
        if (isLike && product.categoryId == categoryId) more += product.trackStock ? 1 : -1;
    }
    form_.set(&ItemDraft::trackStock, more >= 0);
}

OptionField* ItemBasics::supplierField() {
    auto* field = new OptionField(u"item-supplier"_s, {.label = u"Нийлүүлэгч"_s});
    field->whenChosen([this](const QString& id) { form_.set(&ItemDraft::supplierId, textOrNone(id)); });
    form_.show([this](const ItemDraft& draft) { refreshSupplier(draft); });
    return field;
}

QWidget* ItemBasics::switches() {
    auto* trackStock = settingSwitch(u"item-track-stock"_s, u"Нөөц тоолно"_s, {}, [this](bool on) {
        // Remembered so that a category chosen later doesn't overrule the user. beginAsOthersOf()
        // sets the draft without this mark, so it can decide again with each new category.
        isTrackingChosen_ = true;
        form_.set(&ItemDraft::trackStock, on);
    });
    form_.show([trackStock](const ItemDraft& draft) {
        // The content is taken whole and only its subtitle replaced, which keeps the title.
        RowContent content = trackStock->content();
        content.subtitle = trackStockNote(draft.kind);
        trackStock->setContent(std::move(content));
        trackStock->setEnabled(draft.kind == ItemKind::good);
        // For a service or a bundle the switch shows off, whatever the draft says. The draft's
        // value isn't changed here.
        trackStock->setOn(draft.trackStock && draft.kind == ItemKind::good);
    });
    auto* active = form_.toggle(settingSwitch, u"item-active"_s, u"Идэвхтэй"_s, u"Кассанд харагдана"_s,
                                &ItemDraft::active);
    auto* all = column();
    all->gap(10).add(trackStock).add(active);
    return holder(all);
}

void ItemBasics::refreshCategory(const ItemDraft& draft) {
    // An inactive category is offered only if the draft has it, so that opening an old item still
    // shows where it belongs.
    const auto isOffered = [&](const ProductCategory& category) {
        return category.active || category.id == draft.categoryId;
    };
    showCategory(category_,
                 withNone(u"Ангилалгүй"_s, categoryOptions(*form_.desk().states().categories, isOffered)),
                 draft.categoryId, draft.newCategoryName);
}

void ItemBasics::refreshSupplier(const ItemDraft& draft) {
    auto options = supplierOptions(*form_.desk().suppliers(), draft.supplierId);
    const QString chosen = draft.supplierId.value_or(QString());
    // An id that isn't among the options shows as no supplier, while the draft keeps it. The
    // search has to come before the options are moved into the field.
    supplier_->setSelected(findOption(options, chosen) ? chosen : QString());
    supplier_->setOptions(std::move(options));
}

void ItemBasics::refreshTags(const ItemDraft& draft) {
    const auto& tags = *form_.desk().states().tags;
    std::vector<ChipList::Chip> chips;
    for (const QString& id : draft.tagIds) {
        const auto tag = std::ranges::find(tags, id, &Tag::id);
        // A tag that can't be found still gets a chip, a dash. Skipping it would shift the places,
        // and removing a later chip would take away the wrong id.
        chips.push_back({tag == tags.end() ? u"—"_s : tag->name});
    }
    tags_->setChips(chips);
    tags_->addButton()->setBlocked(tags.empty() ? u"Шошго алга"_s : QString());
}

// `name` is taken by value because the coroutine goes on after its caller has returned, when a
// reference could be dead. The `zeq::` is needed, as this method hides the free function of the
// same name.
Task<> ItemBasics::addCategory(QString name) {
    const QString id = co_await zeq::addCategory(this, form_.desk(), name);
    // An empty id means that no category came of it, and the draft keeps the one it had.
    if (!id.isEmpty()) form_.set(&ItemDraft::categoryId, std::optional(id));
}

// Opens a menu with the draft's tags ticked and writes each tick to the draft at once, not only
// when the menu closes.
Task<> ItemBasics::chooseTags() {
    PickerMenu menu;
    for (const Tag& tag : *form_.desk().states().tags)
        menu.options.push_back({.value = tag.id, .label = tag.name});
    const QStringList known = form_.record().tagIds;
    menu.selection = QSet<QString>(known.begin(), known.end());
    // What a colleague does meanwhile isn't ticked here, and stays.
    menu.selectionChanged = [this, before = *menu.selection](const QSet<QString>& chosen) mutable {
        // Read anew at each change, since the draft may have changed while the menu was open.
        QStringList ids = form_.record().tagIds;
        // Only what was ticked before and no longer is goes away. With A and B ticked at first, C
        // added by a colleague and A and D chosen now, B goes, C stays and D comes last: A, C, D.
        ids.removeIf([&](const QString& id) { return before.contains(id) && !chosen.contains(id); });
        for (const QString& id : chosen) {
            if (!ids.contains(id)) ids << id;
        }
        // The next change is compared with this one. With the first selection kept instead, a tag
        // ticked and then unticked in the same menu would stay in the draft.
        before = chosen;
        form_.set(&ItemDraft::tagIds, ids);
    };
    co_await showPickerMenu(tags_->addButton(), std::move(menu));
}

}  // namespace zeq

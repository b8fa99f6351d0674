/*
 * Adds a product to the catalogue in the middle of receiving goods and hands it back to the
 * caller. The form starts from what was searched for, filled out from the product library where
 * the code is known there. Fields write into the form's record, a scanned code can fill several of
 * them, and saving sends the record as one command. The product gets back through an optional that
 * makeNewItem() owns and the form refers to.
 */
#include "app/inventory/ui/new_item_dialog.h"

#include "app/catalog/item_draft.h"
#include "app/catalog/library_product.h"
#include "app/catalog/new_item_tax.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_barcodes.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/inventory/entry_lines.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/input/scans.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

namespace {

// The second part is the key of the field at fault, which must match the keys used in NewItemForm.
// A failure to save belongs to no field and leaves it empty.
Refusal refusalOf(QuickAddError error) {
    switch (error) {
        case QuickAddError::requiredName:
            return {u"Нэр оруулна уу."_s, u"new-item-name"_s};
        case QuickAddError::duplicateBarcode:
            return {u"Энэ баркод өөр бүтээгдэхүүнд бүртгэлтэй байна."_s, u"new-item-barcode"_s};
        case QuickAddError::invalidCost:
            return {wrongCostText(), u"new-item-cost"_s};
        case QuickAddError::invalidPrice:
            return {wrongCostText(), u"new-item-price"_s};
        case QuickAddError::notSaved:
            break;
    }
    return {notSavedText, {}};
}

/// The taxes that a product has one of; those of cities come on top.
std::vector<TaxCategory> mainTaxes(const StockDesk& desk) {
    // The tax field picks by position in this list, so its options and its choice must both come
    // from here.
    std::vector<TaxCategory> taxes = *desk.host.answer(TaxCategoriesQuery{});
    std::erase_if(taxes, [](const TaxCategory& tax) { return !tax.active || tax.code.toUpper() == u"CITY"; });
    return taxes;
}

/// In its category, where the shop has that already.
QuickAddProductCommand itemFrom(const StockDesk& desk, const LibraryProduct& known) {
    QuickAddProductCommand item = newItemFrom(known);
    const auto* category = categoryNamed(*desk.host.answer(CatalogCategoriesQuery{}), known.shelf);
    // Without a match the item keeps the category name that the library gave. With one, the id is
    // set and the name emptied, so the command never asks for an existing category to be made
    // again.
    if (!category) return item;
    item.categoryId = category->id;
    item.newCategoryName.clear();
    return item;
}

// Lives no longer than the makeNewItem() call that opened it, since made_ refers to a variable
// there.
class NewItemForm : public FormOf<QuickAddProductCommand> {
    using Item = QuickAddProductCommand;

  public:
    NewItemForm(const StockDesk& desk, const Item& item, std::optional<Product>& made,
                std::function<void()> close)
        : FormOf(
              {.newLabel = u"Хадгалах"_s, .key = u"new-item"_s}, [item] { return item; }, std::move(close)),
          desk_(desk),
          made_(made) {
        auto* name = textField(u"new-item-name"_s, u"Нэр"_s, &Item::name, 200);
        // The cursor starts in the name if that is missing, and otherwise in the cost, the next
        // thing to type.
        name->setAutofocus(item.name.isEmpty());
        auto* barcode = textField(u"new-item-barcode"_s, u"Баркод"_s, &Item::barcode, 128);
        auto* all = column();
        all->gap(12)
            .add(name)
            .add(new KitFieldRow({barcode, makeUnit()}))
            .add(new KitFieldRow({makeCategory(), makeTax()}))
            .add(new KitFieldRow({cost_ = makeAmount(u"new-item-cost"_s, u"Өртөг"_s, &Item::cost),
                                  makeAmount(u"new-item-price"_s, u"Борлуулах үнэ"_s, &Item::price)}));
        cost_->setAutofocus(!item.name.isEmpty());
        body().add(holder(all));
        setSave([this] { return add(); });
        takeCodes(this, [this](const QString& code) { takeCode(code); });
        // The category and tax fields draw their options from these answers, so the form follows
        // both.
        follow(desk.host.answer(TaxCategoriesQuery{}));
        follow(desk.host.answer(CatalogCategoriesQuery{}));
    }

  private:
    // Handles a scan at any time while the form is open. A code that is already taken changes
    // nothing. A free one becomes the barcode, and the library's name and category follow only if
    // the name is empty or is still the one the library gave for the previous code. So scanning a
    // second product replaces the first one's name, but a name typed by hand stays.
    void takeCode(const QString& code) {
        if (refuseTakenCode(this, *desk_.host.answer(CatalogProductsQuery{}), code)) return;
        const QString name = record().name.trimmed();
        // Has to be looked up before the barcode is overwritten below, or it would find the new
        // code's product and not the previous one.
        const auto before = desk_.host.answer(LibraryProductQuery{{}, record().barcode});
        const auto known = desk_.host.answer(LibraryProductQuery{{}, code});
        set(&Item::barcode, code);
        // What somebody typed stays.
        if (!known || !(name.isEmpty() || (before && before->name == name))) return;
        const Item item = itemFrom(desk_, *known);
        set(&Item::name, item.name);
        set(&Item::categoryId, item.categoryId);
        set(&Item::newCategoryName, item.newCategoryName);
        cost_->setFocus(Qt::OtherFocusReason);
    }
    // The member pointer says which field of the command the text goes to, so cost and price share
    // this code. The text is passed on as typed; wrong amounts come back as an error from the
    // command.
    KitTextField* makeAmount(const QString& key, const QString& label, QString Item::*text) {
        auto* field = new AmountField(key, {.label = label, .suffix = u"₮"_s});
        connect(field, &AmountField::amountEdited, this, [this, field, text] { set(text, field->text()); });
        addNumberPad(field, {.title = label, .isMoney = true});
        addToFields(field);
        return field;
    }
    QWidget* makeUnit() {
        auto* field = new KitDropdownField(u"new-item-unit"_s, {.label = u"Нэгж"_s});
        std::vector<PopupRow> units;
        for (const auto& unit : namesOf<ItemUnit>())
            units.push_back({.key = u"new-item-unit-"_s + wireText(unit.value), .text = labelOf(unit.value)});
        field->setOptions(std::move(units));
        // The position is turned straight into the unit, which requires namesOf<ItemUnit>() to
        // list the units in the order of their values, starting at zero.
        field->whenChosen([this](int place) { set(&Item::unit, ItemUnit(place)); });
        show([field](const Item& item) { field->setSelected(int(item.unit)); });
        return field;
    }
    QWidget* makeCategory() {
        auto* field = new OptionField(u"new-item-category"_s, {.label = u"Ангилал"_s});
        field->whenChosen([this](const QString& id) {
            // This row stands for the category that is yet to be made, so choosing it leaves the
            // record as it is. Any other choice drops the new name, and an empty id means no
            // category.
            if (id == newCategory) return;
            set(&Item::categoryId, id.isEmpty() ? std::nullopt : std::optional(id));
            set(&Item::newCategoryName, {});
        });
        show([this, field](const Item& item) {
            const auto isActive = [](const ProductCategory& category) { return category.active; };
            const auto& categories = *desk_.host.answer(CatalogCategoriesQuery{});
            showCategory(field, withNone(u"Сонгоогүй"_s, categoryOptions(categories, isActive)),
                         item.categoryId, item.newCategoryName);
        });
        return field;
    }
    QWidget* makeTax() {
        auto* field = new KitDropdownField(u"new-item-tax"_s, {.label = u"Татвар"_s});
        field->whenChosen([this](int place) {
            set(&Item::taxCategoryId, std::optional(mainTaxes(desk_).at(size_t(place)).id));
        });
        // The options are rebuilt at each showing, as the taxes can change while the form is open.
        // If the record has no tax, the default for new items is shown as chosen. With taxes A and
        // B and B chosen, the position is 1; a tax that isn't in the list gives -1, which selects
        // nothing.
        show([this, field](const Item& item) {
            const std::vector<TaxCategory> taxes = mainTaxes(desk_);
            std::vector<PopupRow> options;
            for (const TaxCategory& tax : taxes)
                options.push_back({.key = u"new-item-tax-"_s + tax.id, .text = tax.name});
            field->setOptions(std::move(options));
            const QString chosen = item.taxCategoryId.value_or(desk_.host.answer(NewItemTaxQuery{}));
            const auto place = std::ranges::find(taxes, chosen, &TaxCategory::id);
            field->setSelected(place == taxes.end() ? -1 : int(place - taxes.begin()));
        });
        return field;
    }

    // An empty result tells the form that the save went through. made_ is filled only in that
    // case, so a refused try leaves nothing for the caller.
    Task<std::optional<Refusal>> add() {
        const auto result = co_await desk_.host.carryOut(record());
        if (const auto* error = std::get_if<QuickAddError>(&result)) co_return refusalOf(*error);
        made_ = std::get<Product>(result);
        co_return std::nullopt;
    }

    const StockDesk desk_;
    std::optional<Product>& made_;
    KitTextField* cost_;
};

}  // namespace

// Gives back the stored product, or nothing if the window is closed without saving.
Task<std::optional<Product>> makeNewItem(const QWidget* from, const StockDesk& desk, QString sought,
                                         QString supplierId) {
    std::optional<Product> made;
    const auto known = desk.host.answer(LibraryProductQuery{{}, sought});
    // The library is asked with the sought text as a barcode. Whatever it finds, the text itself
    // then goes into the barcode if it looks like a product code, and into the name if not.
    QuickAddProductCommand item = known ? itemFrom(desk, *known) : QuickAddProductCommand();
    (isProductCode(sought) ? item.barcode : item.name) = sought;
    if (!supplierId.isEmpty()) item.supplierId = supplierId;
    Inspector inspector{.key = u"new-item-window"_s,
                        .title = u"Шинэ бараа"_s,
                        .subtitle = u"Орлогод шууд нэмэгдэнэ"_s,
                        .icon = KitIconName::tag,
                        .width = 640};
    // Capturing by reference works because this coroutine's variables live until showRecordForm()
    // is done, which is also what keeps made valid for the form.
    const auto make = [&](std::function<void()> close) {
        return new NewItemForm(desk, item, made, std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
    co_return made;
}

}  // namespace zeq

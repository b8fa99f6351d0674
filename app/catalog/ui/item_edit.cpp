/*
 * Keeps the state of one item being edited and stores it. Edits go through change, which forgets
 * the last error, marks the item as unsaved and tells the watchers; choose does the telling alone.
 * Saving has two steps: the catalogue stores the product, and then a separate stock receipt brings
 * in the opening quantity. The second can fail after the first has succeeded, which is why an
 * Outcome tells saved and complete apart. Refusals come back as a text, with the error kept for
 * the editor to find the field.
 */
#include "app/catalog/ui/item_edit.h"

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/inventory/goods_receipt.h"
#include "app/inventory/stock.h"
#include "app/kit/input/action.h"
#include "app/sale/order_edits.h"

namespace zeq {

namespace {

// Used when the product itself is already stored, so it sends the person to the stock receipt and
// not back to saving.
const QString stockMissing =
    u"Бүтээгдэхүүн хадгалагдсан ч эхний үлдэгдэл орсонгүй. Нөөц → Хүлээн авалт хэсгээс оруулна уу."_s;

}  // namespace

QString itemErrorText(ItemValidationError error) {
    using enum ItemValidationError;
    // There is no default case, so that a compiler that checks switches over enums can point out
    // an error without a text.
    switch (error) {
        case requiredName:
            return fillInText;
        case invalidDuration:
            return u"5–1440 минут"_s;
        case requiredTax:
            return u"Татвар заавал"_s;
        case invalidPrice:
        case invalidCost:
            return wholeAmountText;
        case duplicateBarcode:
            return u"Энэ баркод өөр бүтээгдэхүүнд бүртгэлтэй байна."_s;
        case requiredComponent:
            return u"Бүрэлдэхүүн нэмээгүй байна. Дор хаяж нэг бүтээгдэхүүн нэмнэ үү."_s;
        case invalidComponent:
            return u"Бүрэлдэхүүний тоо буруу байна."_s;
        case usedInComposite:
            return u"Энэ бүтээгдэхүүн багцад орсон тул устгах эсвэл багц болгох боломжгүй."_s;
        case duplicateSku:
            return u"Ийм кодтой бараа бүртгэлтэй байна."_s;
        case compositeUnavailable:
            return u"Багц барааг сервер хадгалдаггүй тул кассанд үүсгэхгүй."_s;
        case taxesNotStorable:
            return u"Бараанд нэг үндсэн татвар, нэг НХАТ (CITY) л сонгоно."_s;
    }
    return {};
}

ItemEdit::ItemEdit(const CatalogDesk& desk, const Product* product, const QString& code)
    : desk_(desk), form_(product, code) {
    // The tax comes first, because the margin is worked out from the taxes in the draft.
    takeDefaultTax();
    form_.updateMargin(taxes());
}

void ItemEdit::takeDefaultTax() {
    const auto& all = *desk_.states().taxCategories;
    // While no taxes are known, the test stops before the flag is touched, so a later call tries
    // again. Once they are there the flag drops for good, and a person who clears the tax doesn't
    // get it back.
    if (all.empty() || !std::exchange(awaitsTaxes_, false)) return;
    if (form_.draft.taxCategoryIds.isEmpty()) form_.draft.taxCategoryIds << defaultTaxCategoryId(all);
}

void ItemEdit::followStored() {
    const Product* present = form_.saved ? desk_.states().products->find(form_.saved->id) : nullptr;
    // Nothing is told to the watchers here: ItemEditor::refresh calls this while it watches the
    // item, and telling would ask for another refresh.
    if (!present || *present == *form_.saved) return;
    form_.follow(*present);
    form_.updateMargin(taxes());
}

std::optional<Tugriks> ItemEdit::tillPrice() const {
    const auto price = parseWholeAmount(draft().price);
    return price ? std::optional(taxes().tillPrice(*price)) : std::nullopt;
}

// The chosen storage wins; if its id isn't in the list, the first storage of an open branch stands
// in. The pointer leads into the desk's list, so copy what you need before waiting for anything.
const Storage* ItemEdit::openingStorage() const {
    const auto& storages = *desk_.storages();
    for (const Storage& storage : storages) {
        if (storage.id == form_.storageId) return &storage;
    }
    const auto open = std::ranges::find_if(storages, &Storage::isInOpenBranch);
    return open == storages.end() ? nullptr : &*open;
}

void ItemEdit::change(const std::function<void(ItemForm&)>& change) {
    change(form_);
    error_.reset();
    isOpeningQuantityWrong_ = false;
    isChanged_ = true;
    tellChanged();
}

// Leaves the error and the unsaved mark alone, so such a choice doesn't make the editor ask before
// it closes.
void ItemEdit::choose(const std::function<void(ItemForm&)>& change) {
    change(form_);
    tellChanged();
}

void ItemEdit::changeTaxes(const std::function<void(QStringList&)>& change) {
    // The ids change before the margin is updated, since taxes() reads them from the draft. The
    // parameter hides the method of the same name, hence this->change.
    change(form_.draft.taxCategoryIds);
    this->change([this](ItemForm& form) { form.updateMargin(taxes()); });
}

void ItemEdit::changeComponents(const std::function<void(std::vector<ItemDraft::Component>&)>& change) {
    change(form_.draft.components);
    this->change([this](ItemForm& form) {
        // Order matters: the cost is first taken from the components, and setCost then gets that
        // new cost together with the taxes.
        form.takeComponentCost(*desk_.states().products);
        form.setCost(form.draft.cost, taxes());
    });
}

ItemEdit::Outcome ItemEdit::refuse(const QString& text) {
    // Cleared before the watchers are told, so that they find the editor free again.
    isSaving_ = false;
    tellChanged();
    return {.text = text};
}

Task<ItemEdit::Outcome> ItemEdit::save() {
    if (isSaving_) co_return Outcome{};
    // The storage's id is copied now, because the list may change while the save waits.
    const Storage* storage = form_.offersOpeningStock() ? openingStorage() : nullptr;
    const QString storageId = storage ? storage->id : QString();
    Thousandths opening;
    // Checked before anything is stored, so a wrong quantity leaves no half-saved item. A typed
    // "3" becomes 3000 thousandths; unreadable or negative text, or no storage to put it in,
    // refuses with an empty text, and the flag marks the field. A typed 0 passes but makes no
    // receipt.
    if (form_.offersOpeningStock() && !form_.openingQuantity.trimmed().isEmpty()) {
        const auto quantity = parseQuantityThousandths(form_.openingQuantity, draft().unit);
        isOpeningQuantityWrong_ = !quantity || *quantity < Thousandths(0) || !storage;
        if (isOpeningQuantityWrong_) co_return refuse({});
        opening = *quantity;
    }
    isSaving_ = true;
    tellChanged();
    // Looks the product up afresh and lays the typed values over it, so that changes made
    // elsewhere meanwhile aren't written back to their old state.
    const Product* present = form_.saved ? desk_.states().products->find(form_.saved->id) : nullptr;
    ItemDraft wanted = present ? form_.laidOver(*present) : draft();
    // This id stands for the library's shelf and not for a stored category, so it is swapped for
    // the name of a new one. It may only be chosen while the form holds a library product.
    if (wanted.categoryId == shelfCategory) {
        wanted.categoryId.reset();
        wanted.newCategoryName = form_.library->shelf;
    }
    std::variant<Product, ItemValidationError> saved = ItemValidationError::requiredName;
    try {
        saved = desk_.catalog.saveItem(wanted);
    } catch (...) {
        co_return refuse(failureText(std::current_exception()));
    }
    if (const auto* error = std::get_if<ItemValidationError>(&saved)) {
        error_ = *error;
        co_return refuse(itemErrorText(*error));
    }
    // From here the form has a stored product: the receipt below needs its id, and another save
    // changes this product instead of making a second.
    form_.take(std::get<Product>(saved));
    isChanged_ = false;
    QString missing;
    if (opening > Thousandths(0)) missing = co_await keepOpeningStock(storageId, opening);
    isSaving_ = false;
    error_.reset();
    tellChanged();
    co_return Outcome{true, missing.isEmpty(), missing.isEmpty() ? u"Хадгалагдлаа."_s : missing};
}

// The storage's id is taken by value, so it lives in the coroutine itself during the wait. A
// refused command gives the general text; an exception adds its reason.
Task<QString> ItemEdit::keepOpeningStock(QString storageId, Thousandths quantity) {
    ReceiveStockCommand receive;
    receive.storageId = storageId;
    receive.lines.push_back({form_.saved->id, quantity, {}});
    QString reason;
    try {
        const auto problem = co_await desk_.host.carryOut(receive);
        co_return problem ? stockMissing : QString();
    } catch (...) {
        reason = failureText(std::current_exception());
    }
    co_return stockMissing + u' ' + reason;
}

// Needs a stored item. A product in a bundle or in a supply is refused before the catalogue is
// asked to deactivate it.
QString ItemEdit::archive() {
    if (isInBundle(form_.saved->id, *desk_.states().products))
        return itemErrorText(ItemValidationError::usedInComposite);
    const QString supply = desk_.host.answer(ProductInSupplyQuery{{}, form_.saved->id});
    if (!supply.isEmpty()) return supply;
    try {
        desk_.catalog.products().deactivate(form_.saved->id);
    } catch (...) {
        return failureText(std::current_exception());
    }
    return {};
}

}  // namespace zeq

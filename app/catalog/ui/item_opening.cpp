/*
 * Asks for the first stock of a new good and turns it into a command for later. The form hands its
 * draft to refresh, which shows the fields when they apply and fills the storages; typing and
 * choosing tell the form that it was edited. The check and the command read the number through the
 * same method, so they can't disagree. The command is built without a product, because the item
 * has to be stored before keepFirstStock can name it and carry it out.
 */
#include "app/catalog/ui/item_opening.h"

#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/input/action.h"
#include "app/kit/marks/label.h"

namespace zeq {

// Used twice, as refresh hands over a whole new decoration with the unit and has to repeat the
// label.
static const QString quantityLabel = u"Эхний үлдэгдэл"_s;

ItemOpening::ItemOpening(ItemForm& form)
    : form_(form),
      where_(new KitDropdownField(u"item-opening-storage"_s, {.label = u"Агуулах"_s})),
      quantity_(new NumberField(u"item-opening-quantity"_s, {.label = quantityLabel}, {.isDecimal = true})),
      hint_(noteText(u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s, u"item-opening-hint"_s)) {
    // The place counts in storagesInUse, the same list that refresh makes the options from.
    // Another order or filter here would pick the wrong storage.
    where_->whenChosen([this](int place) {
        storageId_ = storagesInUse(*form_.desk().storages())[size_t(place)].id;
        form_.edited();
    });
    connect(quantity_, &KitTextField::textEdited, this, [this] { form_.edited(); });
    form.addToFields(quantity_);
    column(this)->gap(8).add(new KitFieldRow({where_, quantity_})).add(hint_);
    form.show([this](const ItemDraft& draft) { refresh(draft); });
}

bool ItemOpening::isOffered() const {
    const ItemDraft draft = form_.record();
    return !form_.stored() && draft.kind == ItemKind::good && draft.trackStock;
}

// A chosen id that isn't in the list any more, or none chosen yet, falls back to the first storage
// in an open branch.
const Storage* ItemOpening::storage() const {
    const auto& storages = *form_.desk().storages();
    const auto chosen = std::ranges::find(storages, storageId_, &Storage::id);
    if (chosen != storages.end()) return &*chosen;
    const auto open = std::ranges::find_if(storages, &Storage::isInOpenBranch);
    return open == storages.end() ? nullptr : &*open;
}

// Zero means nothing to receive, none means an error. A blank field or an item that isn't offered
// this gives zero; a number that is negative or unreadable, or one without a storage, gives none.
std::optional<Thousandths> ItemOpening::quantity() const {
    if (!isOffered() || quantity_->text().trimmed().isEmpty()) return Thousandths();
    const auto quantity = parseQuantityThousandths(quantity_->text(), form_.record().unit);
    return quantity && *quantity >= Thousandths() && storage() ? quantity : std::nullopt;
}

std::optional<Refusal> ItemOpening::problem() const {
    if (quantity()) return {};
    return Refusal{u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s, quantity_->objectName()};
}

// An amount above zero has passed the storage check in quantity(), so storage() can't be null
// below.
std::optional<ReceiveStockCommand> ItemOpening::receipt() const {
    const auto amount = quantity();
    if (!amount || amount->isZero()) return {};
    ReceiveStockCommand receive;
    receive.storageId = storage()->id;
    receive.lines.push_back({{}, *amount, {}});
    return receive;
}

void ItemOpening::refresh(const ItemDraft& draft) {
    setShown(this, isOffered());
    if (!isOffered()) return;
    const Storage* chosen = storage();
    std::vector<PopupRow> rows;
    // Stays -1 when no storage can be chosen; if the second row is the chosen one, it becomes 1.
    int selected = -1;
    for (const Storage& storage : storagesInUse(*form_.desk().storages())) {
        if (chosen && storage.id == chosen->id) selected = int(rows.size());
        rows.push_back({.key = u"item-opening-storage-"_s + storage.id, .text = storage.label});
    }
    where_->setOptions(std::move(rows));
    where_->setSelected(selected);
    setShown(hint_, !chosen);
    quantity_->setEnabled(chosen);
    quantity_->setDecoration({.label = quantityLabel, .suffix = labelOf(draft.unit)});
}

Task<QString> keepFirstStock(CatalogDesk desk, ReceiveStockCommand receive, QString productId) {
    const QString missing =
        u"Бүтээгдэхүүн хадгалагдсан ч эхний үлдэгдэл орсонгүй. Нөөц → Хүлээн авалт хэсгээс оруулна уу."_s;
    // front() needs a line to be there; receipt() puts in exactly one.
    receive.lines.front().productId = productId;
    QString reason;
    try {
        const auto problem = co_await desk.host.carryOut(receive);
        // The item is already stored, so a refusal doesn't undo it: the user is told to enter the
        // stock by hand. An exception adds its own text to that.
        co_return problem ? missing : QString();
    } catch (...) {
        reason = failureText(std::current_exception());
    }
    co_return missing + u' ' + reason;
}

}  // namespace zeq

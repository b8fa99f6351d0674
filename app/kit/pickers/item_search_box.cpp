#include "app/kit/pickers/item_search_box.h"

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/kit/input/scans.h"

namespace zeq {

static bool isDigitsOnly(const QString& text) {
    const auto isDigit = [](QChar character) { return character >= u'0' && character <= u'9'; };
    return !text.isEmpty() && std::ranges::all_of(text, isDigit);
}

ItemSearchBox::ItemSearchBox(const QString& baseKey, const QString& hint, QWidget* parent)
    : SuggestSearchField(baseKey + u"-code"_s, baseKey,
                         hint.isEmpty() ? u"Баркод, код эсвэл нэрээр хайх"_s : hint, parent) {
    setSource([this](const QString& text) { return find(text); });
    connect(input(), &QLineEdit::textChanged, this, [this](const QString& text) {
        if (text != unknownCode_) unknownCode_.reset();
    });
    takeCodes(this, [this](const QString& code) { takeCode(code); });
}

ItemSearchBox::~ItemSearchBox() {
    freeOnWorker(std::move(items_));
}

std::shared_ptr<const ItemIndex> ItemSearchBox::setItems(std::shared_ptr<const ItemIndex> items) {
    std::swap(items_, items);
    forget();
    return items;
}

void ItemSearchBox::setValueOf(std::function<QString(const QString&)> value) {
    value_ = std::move(value);
    forget();
}

std::vector<Suggestion> ItemSearchBox::find(const QString& text) const {
    std::vector<Suggestion> found;
    for (const IndexedItem* item : items_->search(text)) {
        const QString& colour = item->colourKey.isEmpty() ? item->name : item->colourKey;
        found.push_back({.id = item->id,
                         .title = item->name,
                         .subtitle = item->barcodes.value(0, item->code),
                         .value = value_ ? value_(item->id) : QString(),
                         .mark = {.name = item->name, .colourKey = colour, .size = 34}});
    }
    return found;
}

QString ItemSearchBox::noMatchText() const {
    const QString code = text().trimmed(), why = absenceOf(code);
    if (!why.isEmpty()) return why;
    const bool isNewCode = isDigitsOnly(code) && !items_->knowsCode(code);
    return isNewCode ? code + u" баркод бүртгэлгүй"_s : u"Бараа олдсонгүй"_s;
}

bool ItemSearchBox::takesFirst() const {
    return !isDigitsOnly(text().trimmed()) || items_->withCode(text());
}

void ItemSearchBox::submit() {
    if (wasMoved() && isListed()) {
        if (const Suggestion* suggestion = marked()) return choose(QString(suggestion->id));
    }
    if (const IndexedItem* item = items_->withCode(text())) return choose(QString(item->id));
    if (isListed() && takesFirst() && !suggestions().empty())
        return choose(QString(suggestions().front().id));
    refuse();
}

void ItemSearchBox::takeCode(const QString& code) {
    setText(code);
    if (const IndexedItem* item = items_->withCode(code)) return choose(QString(item->id));
    if (refuse()) return;
    const QString why = absenceOf(code);
    refuseCode(this, why.isEmpty() ? code : why);
}

bool ItemSearchBox::refuse() {
    // The next scan replaces it.
    input()->selectAll();
    input()->setFocus(Qt::OtherFocusReason);
    const QString code = text().trimmed();
    if (!unknown_ || code.isEmpty() || items_->knowsCode(code)) return false;
    unknownCode_ = text();
    closeList();
    unknown_(code);
    return true;
}

void ItemSearchBox::choose(const QString& id) {
    closeList();
    if (const auto call = chosen_) call(id);
}

}  // namespace zeq

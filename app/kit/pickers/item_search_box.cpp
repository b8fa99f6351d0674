#include "app/kit/pickers/item_search_box.h"

#include "app/core/counted_code.h"
#include "app/core/literals.h"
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

void ItemSearchBox::setItems(std::shared_ptr<const ItemIndex> items) {
    if (items_ == items) return;
    items_ = std::move(items);
    forget();
}

void ItemSearchBox::followIndex(const Watchable& index) {
    index_ = &index;
    following_.emplace(this, [this] { takeNewest(); });
    following_->watch(index);
    takeNewest();
}

void ItemSearchBox::takeNewest() {
    setItems(newest_());
    if (isBeingMade_()) return;
    waiting_ = {};
    for (const QString& code : std::exchange(early_, {})) {
        if (const IndexedItem* item = items_->withCode(code, offered_))
            choose(QString(item->id));
        else if (code == text().trimmed() && takesFirst() && !suggestions().empty())
            choose(QString(suggestions().front().id));
        else if (unknown_)
            unknown_(code);
        else
            refuseAloud(code);
    }
}

void ItemSearchBox::setOffered(ItemIndex::Offered offered) {
    offered_ = std::move(offered);
    forget();
}

void ItemSearchBox::setValueOf(std::function<QString(const QString&)> value) {
    value_ = std::move(value);
    forget();
}

std::vector<Suggestion> ItemSearchBox::find(const QString& text) const {
    std::vector<Suggestion> found;
    for (const IndexedItem* item : items_->search(text, offered_)) {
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
    return !isDigitsOnly(text().trimmed()) || items_->withCode(text(), offered_);
}

void ItemSearchBox::submit() {
    if (wasMoved() && isListed()) {
        if (const Suggestion* suggestion = marked()) return choose(QString(suggestion->id));
    }
    if (const IndexedItem* item = items_->withCode(text(), offered_)) return choose(QString(item->id));
    if (isListed() && takesFirst() && !suggestions().empty())
        return choose(QString(suggestions().front().id));
    refuse();
}

void ItemSearchBox::takeCode(const QString& code) {
    if (isTooMany(text())) {
        setText({});
        return refuseCode(this, u"тоо 999 хүртэл"_s);
    }
    setText(code);
    if (const IndexedItem* item = items_->withCode(code, offered_)) return choose(QString(item->id));
    if (!refuse()) refuseAloud(code);
}

void ItemSearchBox::refuseAloud(const QString& code) {
    const QString why = absenceOf(code);
    refuseCode(this, why.isEmpty() ? code : why);
}

bool ItemSearchBox::refuse() {
    // The next scan replaces it.
    input()->selectAll();
    input()->setFocus(Qt::OtherFocusReason);
    const QString code = text().trimmed();
    if (code.isEmpty() || items_->knowsCode(code)) return false;
    const bool waits = isBeingMade_();
    if (!waits && !unknown_) return false;
    unknownCode_ = text();
    closeList();
    if (waits) {
        early_ << code;
        waiting_ = index_->watch([this] { takeNewest(); });
    } else {
        unknown_(code);
    }
    return true;
}

void ItemSearchBox::choose(const QString& id) {
    closeList();
    if (const auto call = chosen_) call(id);
}

}  // namespace zeq

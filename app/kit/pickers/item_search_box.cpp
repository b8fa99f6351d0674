/*
 * Turns scanned codes and typed text into a chosen item, and keeps track of a code that no item
 * has. Scans enter by takeCode(), typed text by submit(); both can lead to choose() or to
 * refuse(), which puts an unknown code into early_ while the index is being made and otherwise
 * tells unknown_. takeNewest() works through early_ once the index is ready. lost_ is the unknown
 * code, and isUnknownThere_ says whether it still stands in the field, which followText() checks
 * when the text changes.
 */
#include "app/kit/pickers/item_search_box.h"

#include "app/core/counted_code.h"
#include "app/core/literals.h"
#include "app/kit/input/scans.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

static bool isDigitsOnly(const QString& text) {
    // QChar::isDigit() would also accept the digits of other scripts.
    const auto isDigit = [](QChar character) { return character >= u'0' && character <= u'9'; };
    return !text.isEmpty() && std::ranges::all_of(text, isDigit);
}

ItemSearchBox::ItemSearchBox(const QString& baseKey, const QString& hint, QWidget* parent)
    : SuggestSearchField(baseKey + u"-code"_s, baseKey,
                         hint.isEmpty() ? u"Баркод, код эсвэл нэрээр хайх"_s : hint, parent) {
    setSource([this](const QString& text) { return find(text); });
    connect(input(), &QLineEdit::textChanged, this, &ItemSearchBox::followText);
    // Who clears the field has seen what stood there.
    connect(this, &KitTextField::textEdited, this, [this](const QString& text) {
        if (text.isEmpty()) forgetUnknown();
    });
    takeCodes(this, [this](const QString& code) { takeCode(code); });
}

void ItemSearchBox::setItems(std::shared_ptr<const ItemIndex> items) {
    if (items_ == items) return;
    items_ = std::move(items);
    forget();
}

void ItemSearchBox::followIndex(const Watchable& index) {
    // The address is kept, and the functions made in follow() refer to the index as well, so it
    // has to outlive their use here.
    index_ = &index;
    following_.emplace(this, [this] { takeNewest(); });
    following_->watch(index);
    takeNewest();
}

void ItemSearchBox::takeNewest() {
    setItems(newest_());
    if (isBeingMade_()) return;
    waiting_ = {};
    // early_ is emptied before the loop, as the listeners called from it may cause another code to
    // be added.
    for (const QString& code : std::exchange(early_, {})) {
        if (const IndexedItem* item = items_->withCode(code, offered_))
            choose(QString(item->id));
        else if (code == text().trimmed() && takesFirst() && !suggestions().empty())
            choose(QString(suggestions().front().id));
        else if (unknown_)
            tellUnknown(code, true);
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
    const QString problem = countProblemBefore(code);
    if (!problem.isEmpty()) return problem.first(1).toUpper() + problem.mid(1);
    const bool isNewCode = isDigitsOnly(code) && !items_->knowsCode(code);
    return isNewCode ? code + u" баркод бүртгэлгүй"_s : u"Бараа олдсонгүй"_s;
}

bool ItemSearchBox::takesFirst() const {
    return !isDigitsOnly(text().trimmed()) || items_->withCode(text(), offered_);
}

void ItemSearchBox::submit() {
    if (wasMoved() && isListed()) {
        // choose() takes the id by reference and closes the list before using it, hence a copy and
        // not a reference into the list.
        if (const Suggestion* suggestion = marked()) return choose(QString(suggestion->id));
    }
    if (const IndexedItem* item = items_->withCode(text(), offered_)) return choose(QString(item->id));
    if (isListed() && takesFirst() && !suggestions().empty())
        return choose(QString(suggestions().front().id));
    const QString problem = countProblemBefore(text());
    if (problem.isEmpty()) return void(refuse(false));
    QApplication::beep();
    input()->selectAll();
    showNotice(this, u"Бараа нэмэгдсэнгүй: "_s + problem, {.isError = true});
}

void ItemSearchBox::takeCode(const QString& code) {
    if (code != lost_) leaveUnknown();
    // What is selected was refused before.
    const bool isCount = isCounted_ && !input()->hasSelectedText();
    // Read before setText() below replaces what stands in front of the scan.
    const QString problem = isCount ? countProblem(text()) : QString();
    if (!problem.isEmpty()) {
        setText({});
        return refuseCode(this, code, problem);
    }
    setText(code);
    if (const IndexedItem* item = items_->withCode(code, offered_)) return choose(QString(item->id));
    if (!refuse(true)) refuseAloud(code);
}

void ItemSearchBox::refuseAloud(const QString& code) {
    refuseCode(this, code, absenceOf(code));
}

void ItemSearchBox::followText(const QString& text) {
    if (text != closedFor_) closedFor_.reset();
    // A scanned code stays in lost_ so that leaveUnknown() can still report it: with "4711"
    // scanned and "47112" typed over it, unknownCode() is empty but lost_ is "4711".
    if (!isUnknownThere_ || text.trimmed() == lost_) return;
    isUnknownThere_ = false;
    // Whoever corrects a typed code knows of it.
    if (!isScanned_) lost_.clear();
    emit unknownChanged();
}

void ItemSearchBox::forgetUnknown() {
    lost_.clear();
    if (std::exchange(isUnknownThere_, false)) emit unknownChanged();
}

void ItemSearchBox::leaveUnknown() {
    // Both are saved because forgetUnknown() resets them. The text is cleared after that, when
    // followText() no longer sees an unknown code there, so unknownChanged() is emitted once.
    const QString code = lost_;
    const bool isThere = isUnknownThere_;
    forgetUnknown();
    if (isThere) setText({});
    if (!code.isEmpty()) emit leftBehind(code);
}

void ItemSearchBox::keepUnknown(const QString& code) {
    if (code != lost_) leaveUnknown();
    lost_ = code;
    isScanned_ = true;
    // Another text stands there: it is kept, and the code is reported as left behind at once.
    if (!text().trimmed().isEmpty() && text().trimmed() != code) return leaveUnknown();
    isUnknownThere_ = true;
    closedFor_ = code;
    setText(code);
    emit unknownChanged();
}

void ItemSearchBox::tellUnknown(const QString& code, bool isScanned) {
    // Asked first, since keepUnknown() sets isScanned_. A scanned code that is then submitted by
    // hand still counts as scanned.
    const bool wasScanned = code == lost_ && isScanned_;
    keepUnknown(code);
    isScanned_ = isScanned || wasScanned;
    unknown_(code);
}

bool ItemSearchBox::refuse(bool isScanned) {
    // The next scan replaces it.
    input()->selectAll();
    input()->setFocus(Qt::OtherFocusReason);
    const QString code = text().trimmed();
    // False leaves the answer to the caller: the text is empty, an item has the code but isn't
    // offered, or nobody listens for unknown ones.
    if (code.isEmpty() || items_->knowsCode(code)) return false;
    const bool waits = isBeingMade_();
    if (!waits && !unknown_) return false;
    closedFor_ = text();
    closeList();
    if (waits) {
        early_ << code;
        waiting_ = index_->watch([this] { takeNewest(); });
    } else {
        tellUnknown(code, isScanned);
    }
    return true;
}

void ItemSearchBox::choose(const QString& id) {
    closeList();
    // Who looks for a name behind it has seen it; a number that is typed may be the next thing's.
    const QString typed = text().trimmed();
    // The catalogue has just learned of it: whoever takes it may have more of it to take.
    const bool isKnownNow = typed == lost_;
    // With "4711" lost, choosing by another typed number reports it through leftBehind(); choosing
    // by a name drops it without a word.
    if (!isKnownNow) isDigitsOnly(typed) ? leaveUnknown() : forgetUnknown();
    // The listener may delete the box, hence the QPointer, or set another listener, hence the copy
    // of chosen_. A code that is known now is forgotten after the call, so unknownCode() can still
    // answer during it.
    const QPointer<ItemSearchBox> self(this);
    if (const auto call = chosen_) call(id);
    if (self && isKnownNow) forgetUnknown();
}

}  // namespace zeq

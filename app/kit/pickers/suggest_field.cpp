/*
 * Opens a list of suggestions below a search field while the field keeps the focus. A change of
 * text or focus leads to follow(), which sets a short pause; after it showList() gets the answer
 * through suggestions() and opens or refills the popup. found_ belongs to the text in foundFor_,
 * and a chosen row is looked up in it by index, so the rows must be set again when found_ changes.
 * A chosen row and Enter both end in choose(), which closes the list, drops the focus and tells
 * the receiver.
 */
#include "app/kit/pickers/suggest_field.h"

#include <QKeyEvent>

#include "app/core/literals.h"

namespace zeq {

/// Shorter than anyone notices.
static constexpr milliseconds typingPause = 25ms;

SuggestSearchField::SuggestSearchField(const QString& baseKey, const QString& hint, QWidget* parent)
    : SuggestSearchField(baseKey + u"-search"_s, baseKey, hint, parent) {}

SuggestSearchField::SuggestSearchField(const QString& key, const QString& baseKey, const QString& hint,
                                       QWidget* parent)
    : KitSearchField(key, hint, parent), baseKey_(baseKey) {
    connect(input(), &QLineEdit::textChanged, this, &SuggestSearchField::follow);
    connect(this, &KitTextField::submitted, this, &SuggestSearchField::submit);
}

SuggestSearchField::~SuggestSearchField() {
    // The list's callback holds this field, so the popup must not outlive it.
    list_.close();
}

void SuggestSearchField::setSource(Find find) {
    find_ = std::move(find);
    forget();
}

void SuggestSearchField::forget() {
    foundFor_.reset();
    found_.clear();
    if (list_.isOpen()) showList();
}

const std::vector<Suggestion>& SuggestSearchField::suggestions() {
    // An unset foundFor_ differs from every text, even an empty one, so a reset makes the next
    // call ask again.
    if (foundFor_ != text()) {
        foundFor_ = text();
        found_ = find_ && !text().trimmed().isEmpty() ? find_(text()) : std::vector<Suggestion>();
    }
    return found_;
}

const Suggestion* SuggestSearchField::marked() {
    const auto& all = suggestions();
    if (all.empty()) return nullptr;
    // During the pause the rows still belong to the earlier text, so their marking does not count
    // and the first suggestion stands. The clamp turns -1, no current row, into 0, and with three
    // suggestions 5 into 2.
    const int place = rows_ && !pause_.isSet() ? rows_->currentPart() : 0;
    return &all[static_cast<size_t>(std::clamp(place, 0, static_cast<int>(all.size()) - 1))];
}

void SuggestSearchField::follow() {
    // Focus changes come here too; with the same text they keep what was found and what the arrows
    // chose.
    if (text() != lastText_) {
        lastText_ = text();
        wasMoved_ = false;
        // Prices and balances may have changed since the same was typed last.
        foundFor_.reset();
    }
    const bool shows = input()->hasFocus() && !text().trimmed().isEmpty() && mayShow();
    if (!shows) return closeList();
    pause_.set(typingPause, [this] { showList(); });
}

void SuggestSearchField::closeList() {
    // A pause left running would open the list again.
    pause_.cancel();
    list_.close();
}

std::vector<PopupRow> SuggestSearchField::listRows() const {
    // The row is disabled because found_ has no entry for its index 0.
    if (found_.empty())
        return {{.key = baseKey_ + u"-no-match"_s, .enabled = false, .subtitle = noMatchText()}};
    const QString hint = look().layout() == ScreenLayout::tall ? QString() : u"Enter"_s;
    std::vector<PopupRow> rows;
    for (const Suggestion& each : found_) {
        rows.push_back({.key = baseKey_ + u"-suggest-"_s + each.id,
                        .text = each.title,
                        .note = each.value,
                        .subtitle = each.subtitle,
                        .mark = each.mark,
                        .hint = hint});
    }
    return rows;
}

void SuggestSearchField::showList() {
    suggestions();
    // What the arrows chose stays chosen when the goods change meanwhile.
    const int before = wasMoved_ && list_.isOpen() ? rows_->currentPart() : -1;
    // Remembered by key, as the new answer may put the same suggestion in another row, and read
    // before setRows() resets the current one.
    const QString marked = before < 0 ? QString() : rows_->part(before).key;
    if (!list_.isOpen()) {
        rows_ = new PopupList(baseKey_ + u"-suggestions"_s);
        rows_->whenChosen([this](int index) {
            // The list ends with the choice, and the id with it.
            const QString id = found_[static_cast<size_t>(index)].id;
            choose(id);
        });
        rows_->setRows(listRows());
        list_ = showListBelow(this, rows_);
    } else {
        rows_->setRows(listRows());
    }
    const int place = marked.isEmpty() ? -1 : rows_->partWithKey(marked);
    // If the chosen suggestion is gone, the marking falls back to the default below and is no
    // longer held at the next refill.
    if (before >= 0) wasMoved_ = place >= 0;
    if (place >= 0)
        rows_->setCurrentPart(place);
    else if (!found_.empty() && takesFirst())
        rows_->setCurrentPart(0);
}

void SuggestSearchField::submit() {
    // Enter also counts during the pause: marked() then asks for the present text without waiting
    // for the list.
    if (!isListed()) return;
    if (const Suggestion* suggestion = marked()) choose(QString(suggestion->id));
}

void SuggestSearchField::choose(const QString& id) {
    closeList();
    // A copy, so the receiver may set another one while it runs.
    const auto call = selected_;
    input()->clearFocus();
    if (call) call(id);
}

bool SuggestSearchField::eventFilter(QObject* object, QEvent* event) {
    if (object != input()) return KitSearchField::eventFilter(object, event);
    // Queued, so that follow() asks for the focus once this event has been dealt with.
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut) {
        QMetaObject::invokeMethod(
            this, [this] { follow(); }, Qt::QueuedConnection);
    }
    // The arrows are kept from the input only while there are suggestions to move through; the row
    // for no match leaves them alone.
    if (event->type() == QEvent::KeyPress && list_.isOpen() && !found_.empty()) {
        const int key = static_cast<QKeyEvent*>(event)->key();
        if (key == Qt::Key_Up || key == Qt::Key_Down) {
            wasMoved_ = true;
            rows_->moveCurrent(key == Qt::Key_Down ? 1 : -1);
            return true;
        }
    }
    return KitSearchField::eventFilter(object, event);
}

}  // namespace zeq

/*
 * Arranges what stands above a list: the search field, actions, selectors, filter chips and the
 * count of rows shown. ListToolbar and ListFilterBar each measure their width in look units and,
 * when the answer changes, move the same widgets between a single line and a wrapping area.
 * Nothing is rebuilt, so the widgets keep their state.
 */
#include "app/kit/tables/list_toolbar.h"

#include <QKeyEvent>

#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/marks/label.h"

namespace zeq {

FilterSummary::FilterSummary(const QString& list, std::function<void()> clear, QWidget* parent)
    : QWidget(parent),
      count_(new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true})),
      clear_(new KitButton(list + u"-filter-clear"_s, u"Шүүлтүүр арилгах"_s, KitButtonTone::quiet)) {
    count_->setObjectName(list + u"-filter-count"_s);
    clear_->setSmallText(true);
    clear_->setCompact(true);
    clear_->whenPressed(std::move(clear));
    row(this)->gap(8).add(count_).add(clear_);
}

void FilterSummary::set(int shown, std::optional<int> total, bool isFiltered, bool isComplete) {
    const QString count = groupedDigits(shown) + (isComplete ? QString() : u"+"_s);
    // With 24 rows shown of 90 and more to load this reads "24+ / 90 мөр харагдаж байна"; without
    // a total the part from the slash to 90 is left out.
    count_->setText((total ? count + u" / "_s + groupedDigits(*total) : count) + u" мөр харагдаж байна"_s);
    clear_->setEnabled(isFiltered);
}

ListFilterBar::ListFilterBar(const std::vector<QWidget*>& members, FilterSummary* summary, QWidget* parent)
    : QWidget(parent), summary_(summary), wrap_(new Wrap), line_(row(this)) {
    for (QWidget* member : members)
        wrap_->add(member);
    line_->gap(16).add(holder(wrap_), 1);
    reshape();
    whenReshaped(this, [this] { reshape(); });
}

void ListFilterBar::reshape() {
    const bool isWide = lookOf(this).units(width()) >= 820;
    if (!summary_ || isWide == isWide_) return;
    isWide_ = isWide;
    // On a wide bar the summary stands at the end of the line, after the stretching members; on a
    // narrow one it wraps along behind them.
    isWide ? void(line_->add(summary_)) : void(wrap_->add(summary_));
}

ListToolbar::ListToolbar(Parts parts, QWidget* parent)
    : QWidget(parent),
      parts_(std::move(parts)),
      moving_(parts_.selectors),
      line_(row()),
      wrap_(new Wrap(8, parts_.summary ? Qt::AlignRight : Qt::AlignLeft)) {
    // With a summary, only the summary moves between the lines, and the selectors join the chips
    // in the filter bar below instead.
    if (parts_.summary) moving_ = {parts_.summary};
    line_->add(parts_.search, 1);
    for (QWidget* action : parts_.actions)
        line_->space(16).add(action);
    below_ = holder(wrap_);
    auto* all = column(this);
    all->gap(8).add(line_).add(below_);
    std::vector<QWidget*> filters = parts_.chips;
    if (parts_.summary) filters.insert(filters.end(), parts_.selectors.begin(), parts_.selectors.end());
    if (!filters.empty()) all->add(new ListFilterBar(filters));
    parts_.search->input()->installEventFilter(this);
    reshape();
    whenReshaped(this, [this] { reshape(); });
}

bool ListToolbar::fitsOneLine() const {
    const Look& look = lookOf(this);
    const double room = look.units(width());
    if (parts_.summary) return room >= 820 && look.textScale <= 1.4;
    // One action and two selectors 150 and 200 units wide need 240 + 256 + 184 + 208 = 888 units;
    // the narrower selector counts as 176 before its 8 of gap.
    double needed = 240 + 256.0 * static_cast<double>(parts_.actions.size());
    for (const QWidget* selector : parts_.selectors)
        needed += std::max(176.0, look.units(selector->sizeHint().width())) + 8;
    return room >= needed;
}

void ListToolbar::reshape() {
    const bool isOneLine = fitsOneLine();
    if (isOneLine == isOneLine_) return;
    isOneLine_ = isOneLine;
    for (size_t i = 0; i < moving_.size(); ++i) {
        if (isOneLine) {
            // Index 0 is the search field, so the moved widgets follow it in their order and stand
            // before the actions.
            line_->insertWidget(static_cast<int>(i) + 1, moving_[i]);
        } else {
            wrap_->add(moving_[i]);
        }
    }
    line_->gap(isOneLine && !moving_.empty() ? 8 : 0);
    // An empty second line is hidden, or the column's gap would still show.
    setShown(below_, !isOneLine && !moving_.empty());
}

bool ListToolbar::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::KeyPress && down_) {
        const auto* key = static_cast<QKeyEvent*>(event);
        // Some platforms set the keypad modifier on ordinary arrow keys, so it is ignored. With
        // any other modifier the key stays with the search field.
        if (key->key() == Qt::Key_Down && !(key->modifiers() & ~Qt::KeypadModifier)) {
            down_();
            return true;
        }
    }
    return QWidget::eventFilter(object, event);
}

}  // namespace zeq

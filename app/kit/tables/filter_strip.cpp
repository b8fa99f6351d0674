/*
 * Shows which column filters are in force and lets a person change them where the table has no
 * room for filters under its captions. A strip holds the chips and a button, and the button opens
 * a sheet with a control for each column that can be filtered. Chips, button and sheet don't talk
 * to each other: they change the model's filters, and each watches those filters and refreshes
 * itself from them.
 */
#include "app/kit/tables/filter_strip.h"

#include "app/core/text.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/tables/column_filters.h"

namespace zeq {

namespace {

constexpr double chipGap = 8;
constexpr double cross = 14;

// Counts columns by the same condition that gives a column its chip, so the number on the button
// agrees with the chips.
int filteredColumns(const TableModel& model) {
    return static_cast<int>(std::ranges::count_if(model.columns, [&model](const ListColumn& column) {
        return column.filterKind() != FilterKind::none && model.filters->columnHasFilter(column.key);
    }));
}

}  // namespace

FilterChips::FilterChips(const TableModel& model, QWidget* parent)
    : PartsControl(model.name + u"-chips"_s, parent), model_(model) {
    model.filters->watch(this, [this] { refresh(); });
    refresh();
}

void FilterChips::refresh() {
    // Each chip points into the model's `columns`, so that vector has to stay where it is as long
    // as the chips stand.
    chips_.clear();
    for (const ListColumn& column : model_.columns) {
        if (column.filterKind() != FilterKind::none && model_.filters->columnHasFilter(column.key))
            chips_.push_back({&column, filterChipLabel(*model_.filters, column)});
    }
    // Without chips there is nothing to stop at, so Tab passes over the control.
    setFocusPolicy(chips_.empty() ? Qt::NoFocus : Qt::TabFocus);
    // Keeps the current part within the new list: with the last of three chips current and one
    // taken away, min(2, 1) gives 1; with none left it becomes -1.
    setCurrentPart(std::min(currentPart(), partCount() - 1));
    sizeChanged();
    update();
}

TextStyle FilterChips::style() const {
    return {12, TextWeight::strong, look().colours().accentText, 1.3};
}

double FilterChips::chipWidth(int index) const {
    const QString& label = chips_[static_cast<size_t>(index)].label;
    // Inset, label, gap, cross, inset: a label 100 wide gives 12 + 101 + 4 + 14 + 12 = 143. Labels
    // stop at 240, so no chip is wider than 282. `paint` uses the same insets and has to change
    // along with this.
    return 12 + std::min(240.0, std::ceil(textWidth(label, style(), look().textScale)) + 1) + 4 + cross + 12;
}

// Chips have different widths, so the left side is summed up from those before: behind chips of
// 143 and 90, the third begins at 143 + 8 + 90 + 8 = 249.
QRectF FilterChips::chipBox(int index) const {
    double left = 0;
    for (int i = 0; i < index; ++i)
        left += chipWidth(i) + chipGap;
    const double height = 36 * look().textScale;
    return {left, (box().height() - height) / 2, chipWidth(index), height};
}

Part FilterChips::part(int index) const {
    const Chip& chip = chips_[static_cast<size_t>(index)];
    return {.key = model_.name + u"-chip-"_s + chip.column->key,
            .name = u"Арилгах "_s + chip.label,
            .box = chipBox(index),
            .radius = 999,
            .tip = chip.label};
}

void FilterChips::pressPart(int index) {
    // Nothing is taken out of `chips_` here: the filters tell their watchers, and `refresh` builds
    // the list anew.
    model_.filters->clearColumnFilter(*chips_[static_cast<size_t>(index)].column);
}

void FilterChips::revealPart(int index) {
    revealInScrollArea(this, chipBox(index));
}

QSizeF FilterChips::wishedSize() const {
    double width = 0;
    for (int i = 0; i < partCount(); ++i)
        width += chipWidth(i) + (i > 0 ? chipGap : 0);
    return {width, 40 * look().textScale};
}

void FilterChips::paint(Canvas& canvas, QRectF) {
    const SurfaceTheme& theme = canvas.surface();
    for (int i = 0; i < partCount(); ++i) {
        const QRectF box = chipBox(i);
        canvas.fill(box, 999, hoveredPart() == i ? theme.accentLine : theme.accentTint);
        canvas.text(box.adjusted(12, 0, -16 - cross, 0), chips_[static_cast<size_t>(i)].label, style());
        canvas.icon({box.right() - 12 - cross, box.center().y() - cross / 2, cross, cross},
                    KitIconName::close, style().colour);
    }
}

QWidget* buildFilterStrip(std::shared_ptr<const TableModel> model) {
    auto* open = new KitIconButton(model->name + u"-filters"_s, KitIconName::filter, u"Шүүлт"_s,
                                   KitIconButtonStyle::well, 40);
    // The press handler shares the model and so keeps it for the button. The watcher below takes a
    // plain pointer instead: it is held by the model's own filters, and a shared one would make
    // the two keep each other.
    open->whenPressed([open, model] { return showFilterSheet(open, model); });
    const auto refresh = [open, table = model.get()] {
        const int count = filteredColumns(*table);
        open->setNote(count > 0 ? QString::number(count) : QString());
        open->setSelected(count > 0);
    };
    model->filters->watch(open, refresh);
    refresh();
    auto* chips = new FilterChips(*model);
    return holder(&row()->insets(12, 0).gap(8).add(new FadingScroller(chips), 1).add(open));
}

// Keeps only a reference to the model in its watcher, so the caller must see to it that the model
// outlives the sheet. Only `show` gives the answer; `clear` leaves the sheet open.
static QWidget* filterSheet(const TableModel& model, const Answer<Done>& answer) {
    auto* controls = column();
    controls->gap(6);
    for (const ListColumn& each : model.columns) {
        if (each.filterKind() == FilterKind::none) continue;
        controls->add(new Label(
            each.label, {.size = 12, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted}));
        controls->add(buildColumnFilterControl(model, each, FilterPlace::sheet)).space(8);
    }
    auto* clear = new KitButton(model.name + u"-filters-clear"_s, u"Арилгах"_s, KitButtonTone::tonal);
    auto* show = new KitButton(model.name + u"-filters-show"_s, {});
    clear->whenPressed([filters = model.filters.get()] { filters->clearAllFilters(); });
    show->whenPressed([answer] { answer({}); });
    const auto refresh = [clear, show, &model] {
        clear->setEnabled(model.filters->isActive());
        // A list that grows hasn't all its rows in `source`, so no number is promised. Otherwise
        // the filters run over the whole source at each change to count what would show.
        if (model.grows || model.source.isEmpty()) return show->setLabel({.text = u"Харах"_s});
        const int count = applyListFilters(*model.filters, model.columns, model.source).size();
        show->setLabel({.text = groupedDigits(count) + u" мөр харах"_s});
    };
    model.filters->watch(show, refresh);
    refresh();
    auto* all = column();
    all->insets(20).gap(12);
    all->add(new Label(u"Шүүлт"_s, {.size = 22, .letterSpacing = -0.3}));
    all->add(new ScrollBox(holder(controls)), 1);
    all->space(8).add(&row()->gap(8).add(clear, 1).add(show, 2));
    return holder(all);
}

Task<> showFilterSheet(const QWidget* from, std::shared_ptr<const TableModel> model) {
    OverlayOptions options{.shape = OverlayShape::box,
                           .key = model->name + u"-filter-sheet"_s,
                           .name = u"Шүүлт"_s,
                           .width = 480};
    // Borrows `model` from the coroutine's frame, which lasts only until the dialog has answered.
    // The empty slot inside holds a share of its own, let go when the sheet is destroyed.
    const std::function<QWidget*(const Answer<Done>&)> build = [&model](const Answer<Done>& answer) {
        QWidget* sheet = filterSheet(*model, answer);
        // The table may go while the sheet is still leaving.
        QObject::connect(sheet, &QObject::destroyed, [model] {});
        return sheet;
    };
    co_await showAppDialog<Done>(from, build, std::move(options));
}

}  // namespace zeq

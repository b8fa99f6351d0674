/*
 * Keeps one tile for each product in the order and brings the column of tiles into step with every
 * new snapshot. Tiles are reused by product id, so one that is being typed in isn't rebuilt by a
 * refresh. While a line waits to be weighed, the scale is watched as well and its readings run
 * through the same showFacts. The chosen line is scrolled into view when the choice or the scroll
 * range changes.
 */
#include "app/sale/ui/cart_lines.h"

#include <QScrollBar>

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/entrance.h"
#include "app/sale/order_edits.h"

namespace zeq {

namespace {

QWidget* emptyOrder(const CartWork& work) {
    auto* lines = column();
    QWidget* icon = iconTile(work.emptyIcon, 64);
    lines->gap(6)
        .stretch()
        .add(icon, 0, Qt::AlignHCenter)
        .space(6)
        .add(new Label(u"Захиалга хоосон"_s, {.size = 22, .weight = TextWeight::heavy, .letterSpacing = -0.3},
                       {.alignment = Qt::AlignCenter, .fit = TextFit::shrink}))
        .add(new Label(work.emptyHint, {.size = 15, .colour = &SurfaceTheme::inkMuted},
                       {.alignment = Qt::AlignCenter, .fit = TextFit::shrink}));
    if (!work.emptyTip.isEmpty())
        lines->space(6).add(
            paragraph(work.emptyTip, {.size = 13, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter));
    lines->stretch();
    QWidget* all = holder(lines);
    // Where it is low, the sum below needs the picture's room.
    whenReshaped(all, [all, icon] {
        const Look& look = lookOf(all);
        // At text scale 1 the picture needs 190 units of height, at 1.5 it needs 235.
        setShown(icon, look.units(all->height()) >= 100 + 90 * look.textScale);
    });
    return all;
}

}  // namespace

CartLines::CartLines(const Host& host, CartActions& actions, CartLineKind kind)
    : host_(host),
      actions_(actions),
      kind_(kind),
      rows_(column()),
      scroll_(new ScrollBox(holder(&column()->add(rows_).stretch()))),
      empty_(emptyOrder(actions.work())) {
    rows_->gap(4);
    scroll_->setObjectName(u"sell-lines"_s);
    // The sum and the way to pay stay whole below them.
    scroll_->takeRest();
    column(this)->add(empty_, 1).add(scroll_, 1);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    // A line that comes, goes or opens moves the others.
    connect(scroll_->verticalScrollBar(), &QScrollBar::rangeChanged, this, &CartLines::reveal);
}

CartLines::Line CartLines::makeLine(const SaleLineTotals& line) {
    auto* tile = new CartLineTile(line, actions_, kind_);
    auto* frame = new RevealDown(tile, isVisible());
    frame->setObjectName(u"sell-line-"_s + line.line.product.id);
    return {frame, tile};
}

// Hides at once, because deleteLater waits for the event loop; until then a handler of the tile
// that led here can still finish. The entry goes right away, so the same product coming back gets
// a new tile.
void CartLines::dropOthers(const SaleTotals& totals) {
    std::erase_if(lines_, [&](const auto& entry) {
        const auto isIt = [&](const SaleLineTotals& line) { return line.line.product.id == entry.first; };
        if (std::ranges::any_of(totals.lines, isIt)) return false;
        entry.second.frame->hide();
        entry.second.frame->deleteLater();
        return true;
    });
}

void CartLines::showFacts(const CartFacts& facts) {
    // Comes first, since weight() below gives a reading only while the scale is watched.
    followScale(facts);
    dropOthers(facts.totals);
    const auto scale = weight();
    int place = 0;
    for (const SaleLineTotals& line : facts.totals.lines) {
        Line& shown = lines_[line.line.product.id];
        if (!shown.frame) shown = makeLine(line);
        // A new frame is found at -1 and inserted. A dropped one keeps its place in the layout
        // until it is deleted, so those behind it move up: when A leaves A, B, C, then B is found
        // at 1 and put at 0.
        if (rows_->indexOf(shown.frame) != place) {
            rows_->removeWidget(shown.frame);
            rows_->insertWidget(place, shown.frame);
        }
        shown.tile->showLine(line, facts, scale);
        ++place;
    }
    setShown(empty_, place == 0);
    setShown(scroll_, place > 0);
    const QString selected = facts.order.selectedProductId.value_or(QString());
    // Only a changed choice scrolls; otherwise each refresh would pull the list back from where
    // somebody had scrolled it.
    if (std::exchange(selected_, selected) != selected) reveal();
}

void CartLines::reveal() {
    const auto line = lines_.find(selected_);
    if (line == lines_.end()) return;
    const QRect place = line->second.frame->geometry();
    // The bottom first, then the top, so that the top wins where a line is higher than the view:
    // in a view of 300, a line from 400 to 800 scrolls to 500 and then back to 400.
    scroll_->ensureVisible(0, place.bottom(), 0, 0);
    scroll_->ensureVisible(0, place.top(), 0, 0);
}

void CartLines::followScale(const CartFacts& facts) {
    const bool isWeighing = lineToWeigh(facts.order);
    // Already as it should be: without this, each reading, which comes through showFacts, would
    // start the watch again.
    if (isWeighing == scale_.has_value()) return;
    scale_.reset();
    if (!isWeighing) return;
    scale_ = host_.answer(ScaleQuery{}).watch([this] { showFacts(actions_.facts()); });
}

std::optional<ScaleReading> CartLines::weight() const {
    return scale_ ? host_.answer(ScaleQuery{})->reading : std::nullopt;
}

}  // namespace zeq

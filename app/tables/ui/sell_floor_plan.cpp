/*
 * Paints a hall's tables in the colours of their status, with flags on top, and hands taps and
 * long presses on as table ids. setTiles compares the new tiles with the old ones, starts a colour
 * glide for a table whose status differs, then swaps the list and repaints. Painting, part names
 * and callbacks read that one list by index, so an index holds only until the next setTiles. While
 * a glide runs, styleOf blends the old and new status styles by its value. The legend takes its
 * swatches from the same status styles.
 */
#include "app/tables/ui/sell_floor_plan.h"

#include "app/core/literals.h"
#include "app/kit/layout/wrap.h"

namespace zeq {

namespace {

const QString tileKey = u"sell-table-"_s;

// Blends the four colours evenly; what can't be mixed switches over at half way. A bottom bar that
// only one side has fades: at share 0.25 an arriving bar has opacity 0.25, a leaving one 0.75. If
// both sides have one, the bar takes the new colour at once, at full opacity.
DashedOutlineStyle between(const DashedOutlineStyle& from, const DashedOutlineStyle& to, double share) {
    DashedOutlineStyle style = share < 0.5 ? from : to;
    style.fill = mixed(from.fill, to.fill, share);
    style.border = mixed(from.border, to.border, share);
    style.text = mixed(from.text, to.text, share);
    style.detail = mixed(from.detail, to.detail, share);
    const double bar = from.bottomBar && to.bottomBar ? 1 : to.bottomBar ? share : 1 - share;
    const auto& colour = to.bottomBar ? to.bottomBar : from.bottomBar;
    style.bottomBar = colour ? std::optional(withOpacity(*colour, bar)) : std::nullopt;
    return style;
}

/// A swatch and what it stands for.
class LegendEntry : public Control {
  public:
    explicit LegendEntry(TableStatus status) : status_(status) { setAccessibleName(labelOf(status)); }
    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        const DashedOutlinePainter swatch{.style = floorStatusStyle(*canvas.look.theme, status_),
                                          .radius = 4,
                                          .borderWidth = 1.5,
                                          .barHeight = 3};
        swatch.paint(canvas.painter, {0, box.center().y() - 6, 16, 12});
        canvas.text(box.adjusted(22, 0, 0, 0), labelOf(status_), style());
    }
    QSizeF wishedSize() const override {
        // The text starts at 22, past the 16 wide swatch and a gap of 6; the other 2 are spare.
        return {24 + textWidth(labelOf(status_), style(), look().textScale),
                lineHeight(style(), look().textScale)};
    }

  private:
    TextStyle style() const { return {13, TextWeight::strong, look().surface().inkMuted, 1.3}; }
    TableStatus status_;
};

}  // namespace

SellFloorPlan::SellFloorPlan(QWidget* parent) : FloorViewport(u"sell-floor"_s, parent) {}

void SellFloorPlan::whenAsked(std::function<void(const QString&)> call) {
    whenPartHeld([this, call = std::move(call)](int index) { call(tiles_[size_t(index)].table.id); });
}

void SellFloorPlan::setTiles(std::vector<SellTile> tiles) {
    for (const SellTile& old : tiles_) {
        const auto now =
            std::ranges::find(tiles, old.table.id, [](const auto& tile) { return tile.table.id; });
        // A table that is new, gone or unchanged in status gets no glide and shows its final
        // colours directly.
        if (now == tiles.end() || now->status == old.status) continue;
        Change& change = changes_[old.table.id];
        // Replaces a glide still under way, so a second change starts from the full colours of the
        // last status, not from the blend on screen.
        change = {old.status, now->status, std::make_unique<Glide>([this] { update(); })};
        change.way->to(1, {180, curves::emphasised});
    }
    // Gathered before the swap below, which moves the tiles away.
    std::map<QString, QRectF> places;
    for (const SellTile& tile : tiles)
        places[tile.table.id] = tile.place;
    keepPart([&] { tiles_ = std::move(tiles); });
    setContentSize(floorContentSize(places));
    update();
}

Part SellFloorPlan::part(int index) const {
    const SellTile& tile = tiles_[size_t(index)];
    QStringList words = tile.face.lines;
    if (tile.flag) words << tile.flag->text;
    words << tile.face.waiter << tile.face.total;
    words.removeAll(QString());
    // An inactive table stays enabled while it has a total, so an open order there can still be
    // reached.
    return {.key = tileKey + tile.table.id,
            .name = tile.table.name,
            .value = words.join(u", "_s),
            .box = onScreen(tile.place),
            .enabled = tile.table.active || !tile.face.total.isEmpty()};
}

int SellFloorPlan::partWithKey(const QString& key) const {
    for (int i = 0; i < partCount(); ++i) {
        const SellTile& tile = tiles_[size_t(i)];
        const QString own = tileKey + tile.table.id;
        // One id may begin another: for "sell-table-t10" table t1 matches here too, but leaves
        // "0", which is no known ending, so the search goes on to t10.
        if (!key.startsWith(own)) continue;
        const QString rest = key.mid(own.size());
        // An ending counts only if the tile has that piece: "-line-2" needs at least three lines,
        // "-flag" a flag. The bare key and "-line" fit any tile.
        if (rest.isEmpty() || rest == u"-line"_s || (rest == u"-total"_s && !tile.face.total.isEmpty()) ||
            (rest == u"-waiter"_s && !tile.face.waiter.isEmpty()) || (rest == u"-flag"_s && tile.flag) ||
            (rest.startsWith(u"-line-"_s) && rest.mid(6).toInt() < tile.face.lines.size()))
            return i;
    }
    return -1;
}

void SellFloorPlan::pressPart(int index) {
    // The id is copied because the callback may lead to setTiles, which would destroy the tile
    // that a reference points into.
    if (opened_) opened_(QString(tiles_[size_t(index)].table.id));
}

DashedOutlineStyle SellFloorPlan::styleOf(const SellTile& tile) const {
    const AppTheme& theme = *look().theme;
    const DashedOutlineStyle style = floorStatusStyle(theme, tile.status);
    const auto change = changes_.find(tile.table.id);
    // Finished glides stay in the map, so a value of 1 has to count as no change.
    if (change == changes_.end() || change->second.way->value() >= 1) return style;
    return between(floorStatusStyle(theme, change->second.from), style, change->second.way->value());
}

std::optional<FocusMark> SellFloorPlan::partMark(int index) const {
    const SellTile& tile = tiles_[size_t(index)];
    FocusMark mark = tableMark(tile.place, tile.face.isRound);
    if (tile.flag) mark.above = onScreen(flagBox(tile));
    return mark;
}

void SellFloorPlan::paintPlan(Canvas& canvas) {
    for (int i = 0; i < partCount(); ++i) {
        const SellTile& tile = tiles_[size_t(i)];
        // The painter keeps its opacity from tile to tile, so it is set for both cases and put
        // back to 1 after the loop.
        canvas.painter.setOpacity(tile.table.active ? 1 : 0.5);
        DashedOutlineStyle style = styleOf(tile);
        // Held wins over hovered when a table is both: 16 percent of the accent instead of 6.
        if (i == heldPart() || i == hoveredPart())
            style.fill = mixed(style.fill, canvas.surface().accent, i == heldPart() ? 0.16 : 0.06);
        TableFace face = tile.face;
        face.scale = view().scale;
        paintTable(canvas, tile.place, face, style);
        if (tile.flag) paintFlag(canvas, tile);
    }
    canvas.painter.setOpacity(1);
}

TextStyle SellFloorPlan::flagStyle(const TableFlag& flag) const {
    const SurfaceTheme& theme = look().surface();
    return {12, TextWeight::heavy, flag.isAlert ? theme.onDanger : theme.onWarning, 1.2, 0, true};
}

// Needs a tile with a flag. The badge sticks out 8 past the table's right and top edges: with text
// 44 wide it is 60 wide, and on a table ending at x 200 it runs from 148 to 208. Painting and the
// focus mark share this box, so they agree.
QRectF SellFloorPlan::flagBox(const SellTile& tile) const {
    const TextStyle style = flagStyle(*tile.flag);
    const double scale = planTextScale();
    const QSizeF size(textWidth(tile.flag->text, style, scale) + 16, lineHeight(style, scale) + 6);
    return {QPointF(tile.place.right() - size.width() + 8, tile.place.top() - 8), size};
}

void SellFloorPlan::paintFlag(Canvas& canvas, const SellTile& tile) const {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF badge = flagBox(tile);
    canvas.fill(badge, 999, tile.flag->isAlert ? theme.dangerSolid : theme.warningSolid);
    canvas.text(badge, tile.flag->text, flagStyle(*tile.flag), {.alignment = Qt::AlignCenter});
}

QWidget* sellFloorLegend() {
    auto* entries = new Wrap(16);
    // Goes through the named statuses, so a status added there gets its entry without a change
    // here.
    for (const auto& name : namesOf<TableStatus>())
        entries->add(new LegendEntry(name.value));
    auto* legend = new QWidget;
    legend->setObjectName(u"sell-floor-legend"_s);
    legend->setLayout(entries);
    return legend;
}

}  // namespace zeq

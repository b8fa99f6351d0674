/*
 * Builds the column beside the plan: three figures on top, then a section each for arrivals and
 * for dishes the kitchen still owes, in one scrolling box. The constructor makes the widgets once;
 * the setters only put new content into them. Both lists go through fill, which reuses row tiles,
 * so a refresh doesn't rebuild the rail.
 */
#include "app/tables/ui/sell_floor_rail.h"

#include "app/core/literals.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

Label* sectionTitle(const QString& text) {
    return new Label(text, {.size = 13, .weight = TextWeight::heavy, .colour = &SurfaceTheme::inkMuted});
}

Surface* section(const QString& key, Box* content) {
    auto* card = new KitCard(KitCardSize::small, key);
    column(card)->insets(14, 12).add(content);
    return card;
}

}  // namespace

SellFloorRail::SellFloorRail(QWidget* parent) : QWidget(parent) {
    setObjectName(u"sell-floor-rail"_s);
    auto* figures = row();
    figures->gap(8);
    const auto figure = [&](const QString& key) {
        auto* number =
            new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.2},
                      {.alignment = Qt::AlignCenter});
        number->setObjectName(key);
        auto* caption =
            new Label({}, {.size = 12, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                      {.alignment = Qt::AlignCenter, .fit = TextFit::shrink});
        auto* box = new Surface(&SurfaceTheme::well, 14);
        column(box)->insets(6, 8).add(number).add(caption);
        figures->add(box, 1);
        // Both labels are handed back because the numbers, and the caption of the free tables,
        // change later.
        return Figure{number, caption};
    };
    free_ = figure(u"sell-floor-free"_s);
    seated_ = figure(u"sell-floor-seated"_s);
    bill_ = figure(u"sell-floor-bill"_s);
    // These two captions never change; the one for free tables carries a count and is written by
    // setCounts.
    seated_.caption->setText(u"Суусан"_s);
    bill_.caption->setText(u"Тооцоо"_s);
    auto* now = column();
    now->gap(10).add(sectionTitle(u"Одоо"_s)).add(figures);
    auto* all = column();
    all->gap(12).add(section(u"sell-floor-now"_s, now));
    // The list of dishes is as long as the evening is busy.
    arrivals_ = makeSection(u"sell-floor-arrival"_s, u"Удахгүй ирэх"_s, u"Ирэх захиалга алга"_s, all);
    waits_ = makeSection(u"sell-floor-wait"_s, u"Гал тогоонд хүлээж буй"_s, u"Хүлээж буй хоол алга"_s, all);
    all->stretch();
    auto* scroll = new ScrollBox(holder(all));
    scroll->takeRest();
    column(this)->add(scroll, 1);
}

SellFloorRail::Section SellFloorRail::makeSection(const QString& key, const QString& title,
                                                  const QString& empty, Box* all) {
    // One key names both levels: "sell-floor-arrival" gives rows "sell-floor-arrival-0",
    // "sell-floor-arrival-1" and the card "sell-floor-arrivals".
    Section made{key + u'-', column(), paragraph(empty, {.size = 13, .colour = &SurfaceTheme::inkMuted}), {}};
    made.rows->gap(2);
    auto* content = column();
    content->gap(6).add(sectionTitle(title)).add(made.empty).add(made.rows);
    all->add(section(key + u's', content));
    return made;
}

void SellFloorRail::setCounts(const FloorCounts& counts) {
    free_.number->setText(QString::number(counts.free));
    // Free out of the active tables: 4 of 12 shows as 4 above "Сул / 12".
    free_.caption->setText(u"Сул / %1"_s.arg(counts.active));
    seated_.number->setText(QString::number(counts.seated));
    bill_.number->setText(QString::number(counts.bill));
}

// Matches tiles to rows by position, so a tile and its key belong to a place in the list, not to a
// guest or dish. From five tiles to three rows, the last two go; from two to four, two are added.
void SellFloorRail::fill(Section& section, const std::vector<RailRow>& rows) {
    setShown(section.empty, rows.empty());
    while (section.tiles.size() > rows.size()) {
        // Deletion waits for the event loop, so the tile is hidden now and dropped from the list
        // before anything can fill it again.
        section.tiles.back()->hide();
        section.tiles.back()->deleteLater();
        section.tiles.pop_back();
    }
    for (size_t i = 0; i < rows.size(); ++i) {
        if (i == section.tiles.size()) {
            section.tiles.push_back(new RowTile(section.rowKey + QString::number(i), rowStyles::side, {}));
            section.rows->add(section.tiles.back());
        }
        // Sets the tone for on-time rows too, or a reused tile would keep the problem tone of the
        // late row before it.
        section.tiles[i]->setContent({.title = rows[i].title,
                                      .subtitle = rows[i].subtitle,
                                      .value = rows[i].value,
                                      .tone = rows[i].isLate ? Tone::problem : Tone::plain});
    }
}

// Takes the whole list each time: a row left out disappears, and an empty list brings back the
// section's empty text.
void SellFloorRail::setWaits(const std::vector<RailRow>& rows) {
    fill(waits_, rows);
}

void SellFloorRail::setArrivals(const std::vector<RailRow>& rows) {
    fill(arrivals_, rows);
}

}  // namespace zeq

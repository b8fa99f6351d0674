/*
 * Shows a titled, scrolling list of rows and updates it in place. Each setItems() call matches
 * items to the existing tiles by key, moves the kept ones into the new order and drops the rest,
 * so a kept row stays the same widget.
 */
#include "app/kit/rows/side_list.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/fade_edge.h"
#include "app/kit/marks/label.h"

namespace zeq {

KitSideList::KitSideList(const QString& key, const QString& title, const QString& empty, bool bare,
                         QWidget* parent)
    : Surface(bare ? ThemeColour(QColor()) : ThemeColour(&SurfaceTheme::card), 22,
              bare ? nullptr : &SurfaceTheme::shadowCard, key, parent),
      head_(row()),
      count_(new Label({}, {.size = 13, .colour = &SurfaceTheme::inkMuted, .tabular = true})),
      empty_(paragraph(empty, {.size = 13, .colour = &SurfaceTheme::inkMuted})),
      rows_(column()) {
    setAccessibleName(title);
    head_->gap(12)
        .add(new Label(title, {.size = 15, .weight = TextWeight::heavy, .tabular = true}), 1)
        .add(count_);
    auto* all = column(this);
    if (!bare) all->insets(20, 18, 20, 8);
    // The stretch after the rows keeps a short list at the top.
    all->add(head_).add(empty_).space(8).add(new FadingScrollBox(holder(&column()->add(rows_).stretch())), 1);
    // Starts in the empty state, with a count of 0; the labels and `rows_` must exist by now.
    setItems({});
}

void KitSideList::setAction(QWidget* action) {
    head_->add(action);
}

void KitSideList::setItems(const std::vector<SideListItem>& items, std::optional<QString> count) {
    count_->setText(count.value_or(QString::number(items.size())));
    setShown(empty_, items.empty() && !empty_->text().isEmpty());
    std::vector<RowTile*> tiles;
    for (const SideListItem& item : items) {
        const QString key = objectName() + u'-' + item.id;
        RowContent content{
            .title = item.name, .subtitle = item.subtitle, .mark = item.mark, .value = item.value};
        if (content.mark.isEmpty()) content.mark.name = item.name;
        const auto known = std::ranges::find(tiles_, key, &QObject::objectName);
        RowTile* tile = known == tiles_.end() ? new RowTile(key, rowStyles::side, {}) : *known;
        // The pointer was copied first, as erasing invalidates `known`. A taken tile can't match
        // again, so a repeated id gets a tile of its own.
        if (known != tiles_.end()) tiles_.erase(known);
        tile->setContent(std::move(content));
        tile->whenPressed(item.open);
        // Taking it out and adding it at the end puts kept tiles in the items' order.
        rows_->removeWidget(tile);
        rows_->addWidget(tile);
        tiles.push_back(tile);
    }
    // What is left had no item: going from a, b, c to c, a, d leaves b. Deletion waits for the
    // event loop, so a row may cause this from its own press.
    for (RowTile* tile : tiles_) {
        tile->hide();
        tile->deleteLater();
    }
    tiles_ = std::move(tiles);
}

}  // namespace zeq

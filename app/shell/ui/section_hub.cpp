#include "app/shell/ui/section_hub.h"

#include "app/core/literals.h"
#include "app/kit/box.h"
#include "app/kit/cards/hub_grid.h"
#include "app/kit/label.h"

namespace zeq {

SectionHub::SectionHub(MenuSection section, std::function<void(const MenuPage&)> open, QWidget* parent)
    : QWidget(parent),
      open_(std::move(open)),
      grid_(new HubGrid(textOf(section).id)),
      empty_(paragraph(u"Энэ салбарын төрөлд хамаарахгүй."_s,
                       {.size = 16, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                       Qt::AlignHCenter)) {
    empty_->setObjectName(textOf(section).id + u"-hub-empty"_s);
    column(this)->add(empty_).add(grid_, 1);
}

void SectionHub::setPages(const std::vector<const MenuPage*>& pages) {
    std::vector<HubEntry> entries;
    for (const MenuPage* page : pages) {
        entries.push_back(
            {page->name(), page->title, page->subtitle, page->icon, [this, page] { open_(*page); }});
    }
    grid_->setEntries(entries);
    setShown(empty_, entries.empty());
    setShown(grid_, !entries.empty());
}

}  // namespace zeq

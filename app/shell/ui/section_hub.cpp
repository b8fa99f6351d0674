/*
 * Shows a section's pages as cards, or an empty state in the same place when the section has no
 * pages to offer.
 */
#include "app/shell/ui/section_hub.h"

#include "app/core/literals.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/layout/box.h"
#include "app/shell/ui/hub_grid.h"

namespace zeq {

SectionHub::SectionHub(MenuSection section, std::function<void(const MenuPage&)> open, QWidget* parent)
    : QWidget(parent),
      open_(std::move(open)),
      grid_(new HubGrid(textOf(section).id)),
      empty_(new KitEmptyState(textOf(section).id + u"-hub-empty"_s, {})) {
    column(this)->add(empty_, 1).add(grid_, 1);
}

void SectionHub::setPages(const std::vector<const MenuPage*>& pages) {
    std::vector<HubEntry> entries;
    // Each card keeps the bare page pointer for its press, so the pages must outlive the entries
    // made here.
    for (const MenuPage* page : pages) {
        entries.push_back(
            {page->name(), page->title, page->subtitle, page->icon, [this, page] { open_(*page); }});
    }
    grid_->setEntries(entries);
    // Just one of the two is shown at a time, so the stretch both have goes to it.
    setShown(empty_, entries.empty());
    setShown(grid_, !entries.empty());
}

void SectionHub::setReason(const QString& reason) {
    empty_->setText({.title = u"Нээх цэс алга"_s, .message = reason, .icon = KitIconName::lock});
}

}  // namespace zeq

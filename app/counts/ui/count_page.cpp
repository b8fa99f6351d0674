/*
 * Switches between three views that are built once and kept: one to start a count, one for a count
 * that isn't closed and one for a closed count. A refresh sets all three from the same state, so
 * just one is shown at a time.
 */
#include "app/counts/ui/count_page.h"

#include "app/counts/ui/count_result.h"
#include "app/counts/ui/count_screen.h"
#include "app/counts/ui/new_count_panel.h"
#include "app/kit/layout/box.h"

namespace zeq {

CountPage::CountPage(const CountDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      begin_(new NewCountPanel(desk)),
      sheet_(new CountScreen(desk)),
      result_(new CountResult(desk)),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(begin_, 1).add(sheet_, 1).add(result_, 1);
    refresh_.watch(desk.counts.state());
    refresh();
}

void CountPage::refresh() {
    const auto& count = desk_.state().count;
    setShown(begin_, !count);
    setShown(sheet_, count && !count->isClosed());
    setShown(result_, count && count->isClosed());
}

}  // namespace zeq

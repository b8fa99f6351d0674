/*
 * Runs the changes that a screen makes to a count, and prepares the lines that it shows.
 */
#include "app/counts/ui/count_desk.h"

#include "app/core/literals.h"
#include "app/counts/local_count_sheet.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

// Only PersonRequired becomes a notice and false; other exceptions pass through to the caller.
bool CountDesk::change(const QWidget* from, const std::function<void()>& work) const {
    try {
        work();
        return true;
    } catch (const PersonRequired&) {
        showNotice(from, u"Тооллого эхлүүлж, дуусгахад нэрээрээ нэвтэрсэн хүн хэрэгтэй."_s,
                   {.isError = true});
    }
    return false;
}

CountLines countLinesOf(const StockCountScreenState& state) {
    StockCountSheet sheet;
    // This till's entries go in first, so that finishedCountSheet works on the newest figures.
    // Without a count or a sheet there are no lines, but the pointer returned is never null.
    if (state.count && state.sheet) sheet.lines = stockCountDisplayLines(*state.count, *state.sheet);
    // It may wait for a line until tomorrow: what nobody found is missing already.
    if (state.count && state.count->status == StockCountStatus::finishing && state.count->mode)
        sheet = finishedCountSheet(std::move(sheet), *state.count->mode);
    return std::make_shared<const std::vector<StockCountLine>>(std::move(sheet.lines));
}

}  // namespace zeq

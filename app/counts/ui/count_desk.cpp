#include "app/counts/ui/count_desk.h"

#include "app/core/literals.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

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
    using Lines = std::vector<StockCountLine>;
    return std::make_shared<const Lines>(
        state.count && state.sheet ? stockCountDisplayLines(*state.count, *state.sheet) : Lines());
}

}  // namespace zeq

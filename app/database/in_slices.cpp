#include "app/database/in_slices.h"

namespace zeq {

Task<> inSlices(Database& database, std::function<bool()> doSome) {
    Slices slices;
    const auto doSlice = [&] {
        while (doSome()) {
            if (slices.isOver()) return true;
        }
        return false;
    };
    while (database.transaction(doSlice))
        co_await slices.next();
}

}  // namespace zeq

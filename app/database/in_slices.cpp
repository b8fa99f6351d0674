#include "app/database/in_slices.h"

namespace zeq {

namespace {

/// Writing the pages of a commit takes its time, too, and the lists that are read after it take the most.
constexpr auto sliceLength = 2ms;

/// False: nothing is left.
bool writeSlice(Database& database, const Slices& slices, const std::function<bool()>& doSome) {
    struct Quick {
        Database& database;
        explicit Quick(Database& of) : database(of) { database.setWaitsForDisk(false); }
        ~Quick() { database.setWaitsForDisk(true); }
    };
    const Quick quick(database);
    return database.transaction([&] {
        while (doSome()) {
            if (slices.isOver()) return true;
        }
        return false;
    });
}

}  // namespace

Task<> inSlices(Database& database, std::function<bool()> doSome) {
    Slices slices(sliceLength);
    while (writeSlice(database, slices, doSome)) {
        co_await database.reachDisk();
        co_await slices.next();
    }
    co_await database.reachDisk();
}

}  // namespace zeq

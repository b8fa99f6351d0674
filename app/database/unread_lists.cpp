/*
 * Keeps one shared register of lists that can't be read, told apart by address and dropped once
 * their life has expired.
 */
#include "app/database/unread_lists.h"

namespace zeq {

// With no entries, all_of gives true, so an untouched register is empty.
bool UnreadLists::isEmpty() const {
    return std::ranges::all_of(lists_, [](const auto& list) { return list.second.expired(); });
}

// The old entry goes first, so noting a list twice leaves one entry, and isUnread as false just
// removes it.
void UnreadLists::note(const Watchable& list, bool isUnread) {
    std::erase_if(lists_, [&](const auto& each) { return each.first == &list || each.second.expired(); });
    if (isUnread) lists_.emplace_back(&list, list.life());
    tellChanged();
}

UnreadLists& unreadLists() {
    static UnreadLists lists;
    return lists;
}

}  // namespace zeq

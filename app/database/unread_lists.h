#pragma once

#include "app/core/error.h"
#include "app/database/live.h"

namespace zeq {

/// The lists of the till that can't be read now. Screens that show one have its last good value, or none.
class UnreadLists : public Watchable {
  public:
    bool isEmpty() const;
    void note(const Watchable& list, bool isUnread);

  private:
    /// One that has gone counts no more.
    std::vector<std::pair<const Watchable*, std::weak_ptr<const void>>> lists_;
};
UnreadLists& unreadLists();

/// The value for a rule, which must not rest on what is missing: throws when it can't be read.
template <class T>
const T& valueForRule(const Live<T>& list) {
    if (!list.error().isEmpty())
        throw Failure(FailureKind::database, QStringLiteral("read a list"), list.error());
    return *list;
}

}  // namespace zeq

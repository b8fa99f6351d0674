#pragma once

#include <QString>
#include <vector>

#include "app/core/values.h"

namespace zeq {

/// A sale or a return that stands in the books and can't be read any more.
struct UnreadEntry {
    QString number;
    Tugriks amount;
    bool operator==(const UnreadEntry&) const = default;
};

/// A part of the books: nothing is left out in silence.
template <class T>
struct BooksRead {
    std::vector<T> entries;
    std::vector<UnreadEntry> unread;
};

}  // namespace zeq

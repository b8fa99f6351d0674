/*
 * Holds sorted entries in small immutable parts behind shared pointers, so a changed copy rebuilds
 * only the parts that entries leave or join. `changed` walks the old parts in order, gives each
 * the entries that fall to it, and either shares the part or merges it anew and cuts the result.
 * Searching and iterating rely on two rules: no part is empty, and `Before` orders the entries
 * across all parts.
 */
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <vector>

namespace zeq {

/// A sorted list of tens of thousands, cut into parts. A changed copy shares those in which nothing changed.
template <class Entry, class Before = std::less<>>
class SortedParts {
    using Part = std::vector<Entry>;
    using Parts = std::vector<std::shared_ptr<const Part>>;

  public:
    // Points into the list's own vector of parts, so it is valid only while that list lives and
    // isn't assigned to, even if another copy shares the part.
    class Iterator {
      public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = Entry;
        using difference_type = std::ptrdiff_t;
        using pointer = const Entry*;
        using reference = const Entry&;

        Iterator() = default;
        Iterator(typename Parts::const_iterator part, size_t place) : part_(part), place_(place) {}
        const Entry& operator*() const { return (**part_)[place_]; }
        const Entry* operator->() const { return &**this; }
        Iterator& operator++() {
            // Past a part's last entry it moves to place 0 of the next. After the last part that
            // equals `end()`, which is why comparing the members is enough.
            if (++place_ == (*part_)->size()) *this = Iterator(std::next(part_), 0);
            return *this;
        }
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator&) const = default;

      private:
        typename Parts::const_iterator part_;
        size_t place_ = 0;
    };

    SortedParts() = default;
    // The entries have to be sorted by `Before` already: they are only cut here.
    explicit SortedParts(std::vector<Entry> sorted) { add(std::move(sorted)); }

    Iterator begin() const { return {parts_.begin(), 0}; }
    Iterator end() const { return {parts_.end(), 0}; }
    size_t size() const { return size_; }

    /// The first entry of which this isn't true. It must be true of all up to some place.
    template <class IsBefore>
    Iterator firstBehind(IsBefore isBefore) const {
        // Looks at the last entry of each part, then searches inside one part. With parts 1, 3 and
        // 5, 9 and "less than 4", 3 passes and 9 doesn't, so the second part is searched and gives
        // 5.
        const auto part =
            std::ranges::partition_point(parts_, [&](const auto& each) { return isBefore(each->back()); });
        if (part == parts_.end()) return end();
        return {part, size_t(std::ranges::partition_point(**part, isBefore) - (*part)->begin())};
    }

    /// Without some of its entries and with others.
    SortedParts changed(std::vector<Entry> gone, std::vector<Entry> come) const {
        // Callers may give both lists in any order.
        std::ranges::sort(gone, Before());
        std::ranges::sort(come, Before());
        SortedParts result;
        auto nextGone = gone.begin(), nextCome = come.begin();
        for (auto part = parts_.begin(); part != parts_.end(); ++part) {
            // Advances `next` past the entries that aren't behind this part's last one; the last
            // part takes all the rest. With parts ending in 10 and 20, new entries 7, 15 and 25 go
            // as 7 to the first and 15, 25 to the second.
            const auto takeHere = [&, isLast = std::next(part) == parts_.end()](auto& next, auto end) {
                const auto from = next;
                while (next != end && (isLast || !Before()((*part)->back(), *next)))
                    ++next;
                return Part(from, next);
            };
            const Part goneHere = takeHere(nextGone, gone.end()), comeHere = takeHere(nextCome, come.end());
            if (goneHere.empty() && comeHere.empty())
                result.share(*part);
            else
                result.add(exchanged(**part, goneHere, comeHere));
        }
        // An empty list has no part that could have taken the new entries.
        if (parts_.empty()) result.add(std::move(come));
        return result;
    }

  private:
    static constexpr size_t partSize = 64;

    // Parts enter the list only through here, which keeps `size_` equal to their sum.
    void share(std::shared_ptr<const Part> part) {
        size_ += part->size();
        parts_.push_back(std::move(part));
    }
    void add(Part entries) {
        // None is much smaller than the others, however often entries went.
        const size_t parts = (entries.size() + partSize - 1) / partSize;
        // Cuts evenly: 130 entries make three parts with bounds 0, 43, 86 and 130, not two full
        // ones and a rest of 2. No entries make no part.
        for (size_t at = 0; at < parts; ++at) {
            const auto place = [&](size_t part) {
                return std::make_move_iterator(entries.begin() +
                                               std::ptrdiff_t(entries.size() * part / parts));
            };
            share(std::make_shared<const Part>(place(at), place(at + 1)));
        }
    }
    /// All else is only copied.
    static Part exchanged(const Part& part, const Part& gone, const Part& come) {
        Part result;
        result.reserve(part.size() + come.size());
        auto from = part.begin();
        auto next = come.begin();
        const auto copyUpTo = [&](const Entry& entry) {
            // Starts at `from`, so what is copied already isn't searched again. A new entry lands
            // before old ones equal to it.
            const auto to = std::lower_bound(from, part.end(), entry, Before());
            result.insert(result.end(), from, to);
            from = to;
        };
        const auto addUpTo = [&](auto isNear) {
            for (; next != come.end() && isNear(*next); ++next) {
                copyUpTo(*next);
                result.push_back(*next);
            }
        };
        // From 1, 3, 5 without 3 and with 4, this copies 1, steps over 3, adds 4 and copies 5. A
        // new entry equal to a gone one takes its place.
        for (const Entry& old : gone) {
            addUpTo([&](const Entry& entry) { return Before()(entry, old); });
            copyUpTo(old);
            // Steps over one entry without comparing it, so each gone entry has to be in the part.
            ++from;
        }
        addUpTo([](const Entry&) { return true; });
        result.insert(result.end(), from, part.end());
        return result;
    }

    Parts parts_;
    size_t size_ = 0;
};

}  // namespace zeq

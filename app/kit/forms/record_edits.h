#pragma once

#include <QStringList>
#include <algorithm>
#include <functional>
#include <map>
#include <set>

namespace zeq {

/// What somebody made of a value, over the value as it is now.
template <class Value>
Value laidOver(const Value&, const Value&, const Value& after) {
    return after;
}
/// From a list goes what they took out, and what they put in comes.
inline QStringList laidOver(const QStringList& present, const QStringList& before, const QStringList& after) {
    if (present == before) return after;
    QStringList list = present;
    list.removeIf([&](const QString& entry) { return before.contains(entry) && !after.contains(entry); });
    for (const QString& entry : after) {
        if (!before.contains(entry) && !list.contains(entry)) list << entry;
    }
    return list;
}
template <class Entry>
std::set<Entry> laidOver(std::set<Entry> present, const std::set<Entry>& before,
                         const std::set<Entry>& after) {
    std::erase_if(present,
                  [&](const Entry& entry) { return before.contains(entry) && !after.contains(entry); });
    std::ranges::copy_if(after, std::inserter(present, present.end()),
                         [&](const Entry& entry) { return !before.contains(entry); });
    return present;
}

/// A record as somebody is changing it. Only what they changed lies over the record as it is now, so that
/// saving it undoes nothing that a colleague did meanwhile.
template <class Record>
class RecordEdits {
  public:
    /// `present`: as it is now, or as a new one begins.
    explicit RecordEdits(std::function<Record()> present) : present_(std::move(present)) {}

    /// Without what was changed.
    Record present() const { return present_(); }
    Record value() const {
        Record record = present_();
        for (const auto& [member, edit] : edits_)
            edit.apply(record);
        return record;
    }
    /// Whoever gives a member its present value again has changed nothing.
    template <class Value, class Owner>
    void set(Value Owner::*member, std::type_identity_t<Value> value) {
        const Record present = present_();
        const auto place =
            reinterpret_cast<const char*>(&(present.*member)) - reinterpret_cast<const char*>(&present);
        if (present.*member == value) {
            edits_.erase(place);
            return;
        }
        // They saw what colleagues did until now, and may have taken that out, too.
        const auto apply = [member, before = present.*member, after = std::move(value)](Record& record) {
            record.*member = laidOver(record.*member, before, after);
        };
        const auto isStored = [member, apply](const Record& now) {
            Record record = now;
            apply(record);
            return record.*member == now.*member;
        };
        edits_[place] = {++number_, apply, isStored};
    }
    /// What a colleague has stored alike meanwhile isn't a change any more.
    bool isEmpty() const {
        const Record now = present_();
        return std::ranges::all_of(edits_, [&](const auto& entry) { return entry.second.isStored(now); });
    }
    void clear() { edits_.clear(); }
    /// Of the latest change.
    int number() const { return number_; }
    /// What was changed after this one stays.
    void clearUntil(int number) {
        std::erase_if(edits_, [number](const auto& entry) { return entry.second.number <= number; });
    }

  private:
    struct Edit {
        int number;
        std::function<void(Record&)> apply;
        std::function<bool(const Record&)> isStored;
    };

    std::function<Record()> present_;
    int number_ = 0;
    /// By the member's place in the record.
    std::map<std::ptrdiff_t, Edit> edits_;
};

/// A known record as it stands in a list that others change, too; as it was known where it's gone. A new one
/// stands in none.
template <class State, class Record>
std::function<Record()> presentIn(const State& list, Record known) {
    return [&list, known = std::move(known)] {
        const auto& records = *list;
        const auto found = std::ranges::find(records, known.id, &Record::id);
        return found == records.end() ? known : *found;
    };
}

}  // namespace zeq

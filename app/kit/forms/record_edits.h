#pragma once

#include <algorithm>
#include <functional>
#include <map>

namespace zeq {

/// A record as somebody is changing it. Only what they changed lies over the record as it is now, so that
/// saving it undoes nothing that a colleague did meanwhile.
template <class Record>
class RecordEdits {
  public:
    /// `present`: as it is now, or as a new one begins.
    explicit RecordEdits(std::function<Record()> present) : present_(std::move(present)) {}

    Record value() const {
        Record record = present_();
        for (const auto& [member, edit] : edits_)
            edit(record);
        return record;
    }
    /// Whoever gives a member its present value again has changed nothing.
    template <class Value>
    void set(Value Record::*member, std::type_identity_t<Value> value) {
        const Record present = present_();
        const auto place =
            reinterpret_cast<const char*>(&(present.*member)) - reinterpret_cast<const char*>(&present);
        if (present.*member == value) {
            edits_.erase(place);
        } else {
            edits_[place] = [member, value = std::move(value)](Record& record) { record.*member = value; };
        }
    }
    bool isEmpty() const { return edits_.empty(); }
    void clear() { edits_.clear(); }

  private:
    std::function<Record()> present_;
    /// By the member's place in the record.
    std::map<std::ptrdiff_t, std::function<void(Record&)>> edits_;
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

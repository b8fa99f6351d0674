/*
 * Records edits as pairs of before and after for each member, and merges them into a record that
 * may have moved on. changesBetween makes the pairs, and the other functions take them in that
 * form. withChanges lets the edit win over plain values and merges lists entry by entry, while
 * withLostChanges writes only where the record still shows the old state. A pair for "id" has a
 * meaning of its own: it tells withChanges that the record was created or removed.
 */
#include "app/database/record_changes.h"

#include <algorithm>
#include <array>
#include <utility>

#include "app/core/text.h"

namespace zeq {

namespace {

/// Members that say one thing together. Half of one person's answer beside half of another's would say what
/// nobody meant: 10 % became 10 tugriks.
constexpr std::array valueOfItsKind{"kind", "percent_bp", "amount_minor", "currency"};

// Null stands both for a missing member and for one that is null, so the callers treat the two
// alike.
Json memberOf(const Json& record, const std::string& key) {
    const auto member = record.is_object() ? record.find(key) : record.end();
    return member == record.end() ? Json() : *member;
}

/// Rows keep lists as texts.
Json listIn(const Json& value) {
    // Gives null for whatever isn't a list. The look at the first character spares ordinary texts
    // the parser.
    if (value.is_array()) return value;
    if (!value.is_string() || !value.get_ref<const std::string&>().starts_with('[')) return {};
    const auto list = parseJson(QByteArray::fromStdString(value.get<std::string>()));
    return list && list->is_array() ? *list : Json();
}

/// Whether both entries speak of the same thing: an object does of what it names first, a code or a weekday.
bool areOfOne(const Json& left, const Json& right) {
    // With objects the first member that isn't null decides: {"code":"A","is_primary":true} and
    // {"code":"A","is_primary":false} are one entry in two states. Objects without such a member
    // match nothing.
    if (!left.is_object() || !right.is_object()) return left == right;
    const auto isSet = [](const Json& value) { return !value.is_null(); };
    const auto a = std::find_if(left.begin(), left.end(), isSet);
    const auto b = std::find_if(right.begin(), right.end(), isSet);
    return a != left.end() && b != right.end() && a.key() == b.key() && *a == *b;
}

Json::iterator findIn(Json& list, const Json& entry) {
    return std::find_if(list.begin(), list.end(), [&](const Json& each) { return areOfOne(each, entry); });
}

/// Goods that came in at two tills add up. Alike to the last piece they are this till's own, of which it
/// hasn't heard yet.
void addArrivals(Json& entry, const Json& before, const Json& present) {
    constexpr auto received = "quantity_received";
    if (!entry.is_object() || !entry.contains(received) || memberOf(present, received) == entry[received])
        return;
    const auto quantity = [](const Json& line) {
        return Fields(line, {}, Fields::lenient).optionalQuantity(received).value_or(Millionths());
    };
    // Example: it was 2, this change made it 5, and the list now says 3. 3 + 5 - 2 gives 6, so
    // both arrivals count.
    entry[received] = formatMillionths(quantity(present) + quantity(entry) - quantity(before));
}

/// Which code stands first follows from the others that there are. Where somebody has taken the code out,
/// that doesn't bring it back.
bool wasOnlyMoved(Json before, const Json& after) {
    constexpr auto isFirst = "is_primary";
    if (!before.is_object() || !before.contains(isFirst) || !after.contains(isFirst)) return false;
    // With the flag made equal, any difference that is left is a real change to the entry.
    before[isFirst] = after[isFirst];
    return before == after;
}

// Example: [A, B] became [B, D] while the list is now [A, C]. A goes, D comes, and B isn't brought
// back, since this change didn't touch it: the result is [C, D].
Json listWithChanges(Json list, Json before, Json after) {
    for (const Json& entry : before) {
        if (findIn(after, entry) != after.end()) continue;
        // Found by what it names, not by equality: the entry goes even if somebody has altered it
        // meanwhile.
        if (const auto taken = findIn(list, entry); taken != list.end()) list.erase(taken);
    }
    for (const Json& entry : after) {
        if (std::find(before.begin(), before.end(), entry) != before.end()) continue;
        const auto known = findIn(list, entry), was = findIn(before, entry);
        if (known == list.end()) {
            // An entry that this change altered and somebody else took out comes back, unless only
            // its flag moved.
            if (was == before.end() || !wasOnlyMoved(*was, entry)) list.push_back(entry);
            continue;
        }
        // The new state replaces the whole entry; the replaced one is kept for adding up the
        // arrivals.
        const Json present = std::exchange(*known, entry);
        if (was != before.end()) addArrivals(*known, *was, present);
    }
    return list;
}

Json withChange(const Json& present, const Json& before, const Json& after) {
    // Nobody else has touched the member. Past this point lists are merged, and for anything else
    // the change wins.
    if (present == before) return after;
    const Json list = listIn(present), listBefore = listIn(before), listAfter = listIn(after);
    if (!list.is_array() || !listBefore.is_array() || !listAfter.is_array()) return after;
    const Json changed = listWithChanges(list, listBefore, listAfter);
    // A list that was kept as a text goes back as a text.
    return present.is_string() ? Json(jsonText(changed)) : changed;
}

Json listWithLost(Json list, const Json& before, Json after) {
    for (const Json& entry : before) {
        const auto present = std::find(list.begin(), list.end(), entry);
        // Unlike listWithChanges, this asks for an exact match: an entry that somebody has altered
        // since stays.
        if (present != list.end() && findIn(after, entry) == after.end()) list.erase(present);
    }
    for (const Json& entry : after) {
        const auto present = findIn(list, entry);
        const auto was =
            std::ranges::find_if(before, [&](const Json& each) { return areOfOne(each, entry); });
        // push_back makes `present` invalid. The next line doesn't use it then, as it asks for an
        // entry that was there before.
        if (was == before.end() && present == list.end()) list.push_back(entry);
        if (was != before.end() && present != list.end() && *was == *present) *present = entry;
    }
    return list;
}

}  // namespace

Json changesBetween(const Json& before, const Json& after) {
    Json changes = Json::object();
    // A removal keeps just what withChanges needs to recognize the record:
    // {"id":["7",null],"product_id":["3",null]}.
    if (after.is_null() && before.is_object()) {
        for (const char* key : {"id", "product_id"})
            if (before.contains(key)) changes[key] = Json::array({before[key], nullptr});
        return changes;
    }
    for (const auto& [key, is] : after.items()) {
        const Json was = memberOf(before, key);
        if (was != is) changes[key] = Json::array({was, is});
    }
    const auto isIn = [](const Json& object) {
        return [&](const char* key) { return object.contains(key); };
    };
    // If one of these members changed, all are noted, even those with equal sides. withChanges
    // then writes the whole group over another person's answer.
    if (std::ranges::all_of(valueOfItsKind, isIn(after)) &&
        std::ranges::any_of(valueOfItsKind, isIn(changes))) {
        for (const char* key : valueOfItsKind)
            changes[key] = Json::array({memberOf(before, key), after[key]});
    }
    return changes;
}

Json withChanges(Json record, const Json& changes) {
    if (const Json id = memberOf(changes, "id"); id.is_array()) {
        // A code that was given to another product meanwhile isn't the one that was taken out.
        const Json product = memberOf(changes, "product_id");
        // Holds only where the change speaks of a product and the record now names a different
        // one.
        const bool isOther = product.is_array() && memberOf(record, "product_id") != product[0];
        if (id[1].is_null()) return isOther ? record : Json();
        if (record.is_null()) record = Json::object();
    }
    // The change altered a record that is gone by now, and an alteration doesn't bring it back.
    if (record.is_null()) return {};
    for (const auto& [key, change] : changes.items()) {
        Json& member = record[key];
        const Json &before = change[0], &after = change[1];
        // Example: the record is at 7 and the change went from 3 to 4, so 7 + 4 - 3 gives 8.
        const bool counts = key == "version" && member.is_number_integer() && before.is_number_integer();
        member = counts ? Json(member.get<qint64>() + after.get<qint64>() - before.get<qint64>())
                        : withChange(member, before, after);
    }
    return record;
}

Json joinedChanges(Json first, const Json& second) {
    for (const auto& [key, change] : second.items()) {
        // The first "before" stays and the second change is laid over the first "after": [1,2] and
        // then [2,3] make [1,3].
        if (first.contains(key))
            first[key][1] = withChange(first[key][1], change[0], change[1]);
        else
            first[key] = change;
    }
    return first;
}

Json withLostChanges(Json record, const Json& changes) {
    for (const auto& [key, change] : changes.items()) {
        Json& member = record[key];
        const Json &before = change[0], &after = change[1];
        // Lists kept as texts don't come here: they are compared whole, like plain values.
        if (member.is_array() && before.is_array() && after.is_array())
            member = listWithLost(member, before, after);
        else if (member == before)
            member = after;
    }
    return record;
}

}  // namespace zeq

/*
 * Keeps the current records by kind and id and, beside them, the list of changes from which the
 * tills' feed is read. put, amend and remove pass through write, which tells the listener at once
 * or, between begin and keep or undo, notes the earlier state instead; restore then does the
 * storing. Staff and roles also keep their past states, which findAt searches.
 */
#include "tests/shop/book.h"

#include "app/core/literals.h"
#include "app/sample/members_of.h"

namespace zeq::shop {

namespace {

bool hasPast(const QString& kind) {
    return kind == u"staff"_s || kind == u"roles"_s;
}

}  // namespace

const Json* Book::find(const QString& kind, const QString& id) const {
    const Rows& all = rows(kind);
    auto row = all.find(id);
    return row == all.end() ? nullptr : &row->second;
}

const Book::Rows& Book::rows(const QString& kind) const {
    static const Rows none;
    auto found = kinds_.find(kind);
    return found == kinds_.end() ? none : found->second;
}

const Json* Book::findAt(const QString& kind, const QString& id, Instant moment) const {
    const auto known = former_.find({kind, id});
    if (known == former_.end()) return nullptr;
    const auto& states = known->second;
    const auto next =
        std::ranges::upper_bound(states, moment, {}, [](const auto& state) { return state.first; });
    // With states from 10:00 and 12:00, 11:00 yields the first, 12:00 the second and 9:00 the
    // first as well. The search needs the states in order of time; a null one means that the
    // record was removed by then.
    const Json& record = (next == states.begin() ? next : std::prev(next))->second;
    return record.is_null() ? nullptr : &record;
}

void Book::remember(const QString& kind, const QString& id, const Json& record) {
    if (!hasPast(kind)) return;
    // Dated by the record itself, so that a state restored from notes counts from its own moment;
    // a removal counts from now.
    const auto dated = record.is_null() ? std::nullopt : parseIso(sample::textOf(record, "updated_at"));
    former_[{kind, id}].emplace_back(dated.value_or(now()), record);
}

void Book::put(const QString& kind, const QString& id, Json record) {
    const Json* before = find(kind, id);
    record["id"] = id;
    // Counts from the stored record, whatever version the caller's copy holds; an id that isn't in
    // the book starts at 1.
    record["version"] = (before ? before->value("version", 0) : 0) + 1;
    amend(kind, id, std::move(record));
}

void Book::amend(const QString& kind, const QString& id, Json record) {
    record["updated_at"] = isoText(now());
    write(kind, id, std::move(record));
}

void Book::remove(const QString& kind, const QString& id) {
    if (find(kind, id)) write(kind, id, nullptr);
}

void Book::write(const QString& kind, const QString& id, Json record) {
    if (attempt_) {
        const Json* before = find(kind, id);
        // Must come before restore, which replaces both the record and its place in newest_. A new
        // record is noted as null.
        attempt_->push_back({kind, id, before ? *before : Json(), newest_[{kind, id}]});
    } else if (listener_) {
        listener_(kind, id, record);
    }
    restore(kind, id, std::move(record));
}

void Book::begin() {
    attempt_.emplace();
}

void Book::keep() {
    // Ends the attempt first, so that a write made by the listener isn't noted in it. A record
    // written twice is told twice, both times in its final state.
    std::vector<Written> written = *std::exchange(attempt_, std::nullopt);
    if (!listener_) return;
    for (const Written& entry : written) {
        const Json* record = find(entry.kind, entry.id);
        listener_(entry.kind, entry.id, record ? *record : Json());
    }
}

void Book::undo() {
    std::vector<Written> written = *std::exchange(attempt_, std::nullopt);
    // Goes backwards, so that a record written twice ends as it was before the first write. Each
    // write added its change and past state at the end, so one pop takes each back; a direct
    // restore during the attempt would upset that.
    for (auto entry = written.rbegin(); entry != written.rend(); ++entry) {
        if (entry->before.is_null())
            kinds_[entry->kind].erase(entry->id);
        else
            kinds_[entry->kind][entry->id] = std::move(entry->before);
        if (hasPast(entry->kind)) former_[{entry->kind, entry->id}].pop_back();
        if (entry->kind.startsWith(u'.')) continue;
        changes_.pop_back();
        newest_[{entry->kind, entry->id}] = entry->newest;
    }
}

void Book::restore(const QString& kind, const QString& id, Json record) {
    remember(kind, id, record);
    if (record.is_null())
        kinds_[kind].erase(id);
    else
        kinds_[kind][id] = std::move(record);
    if (kind.startsWith(u'.')) return;
    changes_.push_back({kind, id});
    newest_[{kind, id}] = last();
}

Book::Page Book::changesSince(qint64 since, int limit) const {
    Page page{.next = since};
    while (page.next < last()) {
        if (int(page.changes.size()) == limit) {
            page.more = true;
            return page;
        }
        const Change& change = changes_[page.next++];
        // Places count from 1, and only a record's latest change is reported: after writes to A, B
        // and A, a read from 0 gives B with seq 2 and A with seq 3.
        if (newest_.at({change.kind, change.id}) != page.next) continue;
        const Json* record = find(change.kind, change.id);
        if (!record && since == 0) continue;
        Json entry{{"seq", page.next}, {"entity_type", change.kind}, {"entity_id", change.id}};
        entry["op"] = !record ? "delete" : record->value("version", 1) == 1 ? "insert" : "update";
        if (record) entry["entity"] = *record;
        page.changes.push_back(std::move(entry));
    }
    return page;
}

}  // namespace zeq::shop

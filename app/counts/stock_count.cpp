/*
 * Turns a stock count and its entries into JSON for the till's file and back, gives its states
 * their wire names, and makes the join secret and the text that carries it. Entries are held
 * through shared pointers to constant objects, so copying a count copies pointers, and a change
 * swaps in a new entry instead of altering one that a copy still shows. Writing and reading must
 * agree on member names; most absent values fall back to a default, but a count or an entry
 * without its essentials is dropped.
 */
#include "app/counts/stock_count.h"

#include <QRandomGenerator>
#include <QUrl>
#include <algorithm>

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<StockCountStatus>> namesOf<StockCountStatus>() {
    // These words stand in saved files. After renaming one, a file with the old word would be read
    // as an open count. The array is static because the returned span merely points to it.
    static constexpr Name<StockCountStatus> names[] = {{StockCountStatus::open, u"open"},
                                                       {StockCountStatus::finishing, u"finishing"},
                                                       {StockCountStatus::finished, u"finished"},
                                                       {StockCountStatus::cancelled, u"cancelled"}};
    return names;
}

template <>
std::span<const Name<StockCountMode>> namesOf<StockCountMode>() {
    static constexpr Name<StockCountMode> names[] = {
        {StockCountMode::full, u"full", u"Бүгдийг тоолсон"},
        {StockCountMode::partial, u"partial", u"Тоолсноо л зассан"}};
    return names;
}

namespace {

Json toJson(const StockCountEntry& entry) {
    Json json{
        {"key", entry.key},  {"product_id", entry.productId},    {"code", entry.code}, {"name", entry.name},
        {"sku", entry.sku},  {"quantity", entry.quantity.value}, {"seq", entry.seq},   {"sent", entry.sent},
        {"zero", entry.zero}};
    if (entry.countedAt) json["counted_at"] = isoText(*entry.countedAt);
    return json;
}

// Without a key there is no entry. A missing sent flag reads as false, so the entry is reported
// again rather than taken for delivered.
std::optional<StockCountEntry> readEntry(const Fields& fields) {
    const auto key = fields.optionalText("key");
    if (!key) return {};
    const auto text = [&](const char* member) { return fields.optionalText(member).value_or(QString()); };
    return StockCountEntry{.key = *key,
                           .productId = text("product_id"),
                           .code = text("code"),
                           .name = text("name"),
                           .sku = text("sku"),
                           .quantity = Thousandths(fields.optionalInteger("quantity").value_or(0)),
                           .seq = fields.optionalInteger("seq").value_or(1),
                           .sent = fields.optionalFlag("sent").value_or(false),
                           .zero = fields.optionalFlag("zero").value_or(false),
                           .countedAt = fields.optionalTime("counted_at")};
}

}  // namespace

// Searches from the front, so the cost grows with the count. The pointer leads to the shared entry
// itself and stays valid as long as some copy of the list holds that entry.
const StockCountEntry* StockCountEntries::find(const QString& key) const {
    const auto found = std::ranges::find(*this, key, &StockCountEntry::key);
    return found == end() ? nullptr : &*found;
}

// Swaps the pointer at the same place: the order of first entries stays, and copies made earlier
// keep the old version.
void StockCountEntries::put(StockCountEntry entry) {
    const auto known =
        std::ranges::find_if(entries_, [&entry](const auto& each) { return each->key == entry.key; });
    if (known == entries_.end()) return add(std::move(entry));
    *known = std::make_shared<const StockCountEntry>(std::move(entry));
}

// Doesn't look for the key, which spares a search for each entry when a file is loaded. Callers
// must know that the key is new: of two equal ones, find and put would reach just the first.
void StockCountEntries::add(StockCountEntry entry) {
    entries_.push_back(std::make_shared<const StockCountEntry>(std::move(entry)));
}

void StockCountEntries::setSent(const std::function<bool(const StockCountEntry&)>& isSent) {
    for (auto& entry : entries_) {
        // An entry whose flag is right already stays shared with other copies; a new one is made
        // just where the flag has to flip.
        if (entry->sent == isSent(*entry)) continue;
        StockCountEntry changed = *entry;
        changed.sent = !changed.sent;
        entry = std::make_shared<const StockCountEntry>(std::move(changed));
    }
}

// Entries that were taken back are included, since their quantity of 0 has to be reported, too.
std::vector<StockCountEntry> StockCount::unsent() const {
    std::vector<StockCountEntry> entries;
    std::ranges::copy_if(lines, std::back_inserter(entries), std::not_fn(&StockCountEntry::sent));
    return entries;
}

Json StockCount::toJson() const {
    Json entries = Json::array();
    for (const StockCountEntry& entry : lines)
        entries.push_back(zeq::toJson(entry));
    return {{"id", id},
            {"tenant_id", tenantId},
            {"counter_id", counterId},
            {"storage_id", storageId},
            {"storage_name", storageName},
            {"name", name},
            {"period_from", isoText(periodFrom)},
            {"join_key", joinKey},
            {"started_at", isoText(startedAt)},
            {"status", wireText(status)},
            {"mode", mode ? Json(wireText(*mode)) : Json()},
            {"lines", std::move(entries)},
            {"next_seq", nextSeq}};
}

// The id and both times are required, as there is no sensible default for them. An unreadable
// entry is left out without losing the rest of the count.
std::optional<StockCount> StockCount::fromJson(const Json& json) {
    const Fields fields(json, {}, Fields::lenient);
    const auto id = fields.optionalText("id");
    const auto periodFrom = fields.optionalTime("period_from"), startedAt = fields.optionalTime("started_at");
    if (!id || !periodFrom || !startedAt) return {};
    const auto text = [&](const char* member) { return fields.optionalText(member).value_or(QString()); };
    StockCount count{
        .id = *id,
        .tenantId = text("tenant_id"),
        .counterId = text("counter_id"),
        .storageId = text("storage_id"),
        .storageName = text("storage_name"),
        .name = text("name"),
        .periodFrom = *periodFrom,
        .joinKey = text("join_key"),
        .startedAt = *startedAt,
        .status = fromWire<StockCountStatus>(text("status")).value_or(StockCountStatus::open),
        .mode = fromWire<StockCountMode>(text("mode")),
        .nextSeq = fields.optionalInteger("next_seq").value_or(1),
    };
    for (const Fields& line : fields.optionalObjects("lines")) {
        if (auto entry = readEntry(line)) count.lines.add(std::move(*entry));
    }
    return count;
}

QString newJoinKey() {
    // Six numbers of 32 bits are 24 bytes, and Base64 makes 4 characters of every 3 bytes: 32 in
    // all. The URL alphabet lets the key pass through the join text unescaped.
    quint32 random[6];
    QRandomGenerator::system()->fillRange(random);
    const QByteArray bytes(reinterpret_cast<const char*>(random), sizeof random);
    return QString::fromLatin1(
        bytes.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

QString countJoinPayload(const StockCount& count) {
    QStringList parameters;
    for (const auto& [key, value] : {std::pair(u"t"_s, count.tenantId),
                                     {u"c"_s, count.id},
                                     {u"k"_s, count.joinKey},
                                     {u"n"_s, count.name}}) {
        // A plus sign in the value has become %2B by now, so each + that is put in here means a
        // space: "Shop 1+2" gives "Shop+1%2B2". An empty value leaves the bare key without an
        // equals sign.
        const QString text = QString::fromLatin1(QUrl::toPercentEncoding(value)).replace(u"%20"_s, u"+"_s);
        parameters << (text.isEmpty() ? key : key + u'=' + text);
    }
    return u"zeq-count:1?"_s + parameters.join(u'&');
}

}  // namespace zeq

#pragma once

#include <QString>
#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/core/names.h"
#include "app/core/values.h"

namespace zeq {

enum class StockCountStatus { open, finishing, finished, cancelled };
template <>
std::span<const Name<StockCountStatus>> namesOf<StockCountStatus>();

/// What becomes of goods that nobody counted: in a full count there are none, in a partial one they stay.
enum class StockCountMode { full, partial };
template <>
std::span<const Name<StockCountMode>> namesOf<StockCountMode>();

/// What this till counted of one product.
struct StockCountEntry {
    /// The product's id.
    QString key;
    QString productId;
    /// Its barcode, or its SKU.
    QString code;
    QString name;
    QString sku;
    /// Never below 0.
    Thousandths quantity;
    /// Grows with each entry, so that of two reports the later one counts.
    qint64 seq = 1;
    /// This version is on its way to the server.
    bool sent = false;
    /// Somebody counted, and there was nothing. Otherwise 0 is an entry that was taken back.
    bool zero = false;
    /// What moves afterwards isn't in the quantity.
    std::optional<Instant> countedAt = {};
    bool operator==(const StockCountEntry&) const = default;

    std::optional<Thousandths> counted() const {
        return quantity.value > 0 || zero ? std::optional(quantity) : std::nullopt;
    }
};

/// One for each product, in the order of their first entries. Copies share them: each change of a count makes
/// a new one, and there may be ten thousand.
class StockCountEntries {
    using Shared = std::vector<std::shared_ptr<const StockCountEntry>>;

  public:
    class Iterator {
      public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = StockCountEntry;
        using difference_type = std::ptrdiff_t;
        using pointer = const StockCountEntry*;
        using reference = const StockCountEntry&;

        Iterator() = default;
        explicit Iterator(Shared::const_iterator place) : place_(place) {}
        const StockCountEntry& operator*() const { return **place_; }
        const StockCountEntry* operator->() const { return place_->get(); }
        Iterator& operator++() { return ++place_, *this; }
        Iterator operator++(int) { return Iterator(place_++); }
        bool operator==(const Iterator&) const = default;

      private:
        Shared::const_iterator place_;
    };

    StockCountEntries() = default;
    StockCountEntries(std::initializer_list<StockCountEntry> entries) {
        for (const StockCountEntry& entry : entries)
            add(entry);
    }

    Iterator begin() const { return Iterator(entries_.begin()); }
    Iterator end() const { return Iterator(entries_.end()); }
    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    const StockCountEntry& operator[](size_t place) const { return *entries_[place]; }
    bool operator==(const StockCountEntries& other) const { return std::ranges::equal(*this, other); }

    /// Null: nobody counted it here.
    const StockCountEntry* find(const QString& key) const;
    /// In place of the product's earlier entry.
    void put(StockCountEntry entry);
    /// Of a product that isn't there yet.
    void add(StockCountEntry entry);
    void setSent(const std::function<bool(const StockCountEntry&)>& isSent);

  private:
    Shared entries_;
};

/// A count of all goods of a storage, which this till began and shares with other devices.
struct StockCount {
    QString id;
    QString tenantId;
    /// This till among those who count.
    QString counterId;
    QString storageId;
    QString storageName;
    QString name;
    /// Movements before it are the opening stock.
    Instant periodFrom;
    /// Whoever knows it may count, too.
    QString joinKey;
    Instant startedAt;
    StockCountStatus status = StockCountStatus::open;
    std::optional<StockCountMode> mode = {};
    StockCountEntries lines = {};
    qint64 nextSeq = 1;
    bool operator==(const StockCount&) const = default;

    /// Nothing is changed any more.
    bool isClosed() const {
        return status == StockCountStatus::finished || status == StockCountStatus::cancelled;
    }
    std::vector<StockCountEntry> unsent() const;

    Json toJson() const;
    /// None: it isn't one.
    static std::optional<StockCount> fromJson(const Json& json);
};

/// A secret of 32 characters.
QString newJoinKey();

/// What a phone scans to count with this till.
QString countJoinPayload(const StockCount& count);

}  // namespace zeq

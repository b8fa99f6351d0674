/*
 * Keeps its own account of stock to hold against the server's. For each storage and product,
 * booked is what the book should say and missing what has gone unbooked. count remembers the
 * differences by product alone, so finishCount has to follow before another storage is counted.
 */
#include "tests/business/shelves.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/core/text.h"

namespace zeq {

namespace {

Thousandths quantityOf(const Json& level) {
    return toThousandths(*parseDecimalMillionths(level["quantity"].get<QString>()));
}

std::pair<QString, QString> placeOf(const Json& level) {
    return {level["storage_id"].get<QString>(), level["product_id"].get<QString>()};
}

}  // namespace

Shelves::Shelves(const shop::Book& book) {
    for (const auto& [id, level] : book.rows(u"stock"_s))
        shelves_[placeOf(level)].booked = quantityOf(level);
}

// Unknown shelves are passed over, unlike in lose and count, where at throws.
void Shelves::move(const QString& storage, const QString& product, Thousandths change) {
    const auto shelf = shelves_.find({storage, product});
    if (shelf != shelves_.end()) shelf->second.booked += change;
}

void Shelves::lose(const QString& storage, const QString& product, Thousandths quantity) {
    shelves_.at({storage, product}).missing += quantity;
}

Thousandths Shelves::count(const QString& storage, const QString& product) {
    const auto& [booked, missing] = shelves_.at({storage, product});
    // Booked 10 and missing 3: 7 are there, and the count finds a difference of 3.
    const Thousandths there = std::max(booked - missing, Thousandths());
    found_[product] = booked - there;
    return there;
}

void Shelves::finishCount(const QString& storage, bool isFull) {
    for (auto& [place, shelf] : shelves_) {
        if (place.first != storage) continue;
        const auto found = found_.find(place.second);
        if (found == found_.end() && !isFull) continue;
        // In a full count, what nobody counted is taken as none. Booked 10 and missing 3 become 0
        // and -7: seven stand there that the book doesn't know.
        const Thousandths surplus = found == found_.end() ? shelf.booked : found->second;
        // Subtracted, not set to the count, so moves since then stay.
        shelf.booked -= surplus;
        shelf.missing -= surplus;
    }
    found_.clear();
}

void Shelves::check(const shop::Book& book) const {
    for (const auto& [id, level] : book.rows(u"stock"_s)) {
        const auto shelf = shelves_.find(placeOf(level));
        ASSERT_NE(shelf, shelves_.end()) << level.dump();
        EXPECT_EQ(quantityOf(level), shelf->second.booked) << level.dump();
    }
}

}  // namespace zeq

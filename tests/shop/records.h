#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// The general answers of endpoints: the body's members, under the names that the feed has for them, become
/// the record's.
Json createRecord(Ask& ask, const char* kind);
Json changeRecord(Ask& ask, const char* kind);
Json removeRecord(Ask& ask, const char* kind);
Json listRecords(Ask& ask, const char* kind);

/// The body's members as the feed has them: "price" becomes price_amount, price_currency, price_exponent.
Json feedFields(const Json& body);
/// The record of the path's first "*", once the sender has seen its newest version.
Json seenRecord(Ask& ask, const char* kind);
/// Writes the record and answers its id and version.
Json keepRecord(Ask& ask, const char* kind, const QString& id, Json record);

}  // namespace zeq::shop

#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// Stock moved: what a count under way expects depends on whether that was before the product was counted.
void noteForCounts(Ask& ask, const QString& product, const QString& storage, Millionths change);

/// Whether a count that has ended knows the product as it was after this happened: it changes nothing any
/// more.
bool wasCountedSince(Ask& ask, const QString& product, const QString& storage);

/// A phone that has joined the open counts reports a code, of a product or not. False: nothing is counted.
bool countByPhone(Business& business, const QString& phone, const QString& code, Millionths quantity);

}  // namespace zeq::shop

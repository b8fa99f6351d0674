#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// A decimal text in millionths. Throws Refused.
Millionths quantityOf(const Json& object, const char* key);

/// The level after the change, as the feed has it.
Json addStock(Ask& ask, const QString& product, const QString& storage, Millionths change,
              const QString& source, const QString& reason = {});

}  // namespace zeq::shop

#pragma once

#include "tests/shop/business.h"

namespace zeq::shop {

/// Cheap: these accounts are made up, and every test signs in.
inline constexpr HashCost passwordCost{256, 1, 1};

/// Argon2id in its standard text form, with a new salt.
QString hashSecret(const QString& secret, HashCost cost);
bool secretFits(const QString& hash, const QString& secret);

QStringList roleCodesOf(const Business& business, const Json& staff);
bool isOwner(const Business& business, const Json& staff);

}  // namespace zeq::shop

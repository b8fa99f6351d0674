#pragma once

#include "app/core/json.h"
#include "app/core/literals.h"

namespace zeq::feed {

/// A record of each mirrored kind as the server sends it, with every required member and no other.
const Json& sample(const QString& kind);

/// The record with some members changed; null takes one out.
Json with(Json record, const Json& members);

Json insert(const QString& kind, const Json& record);
Json remove(const QString& kind, const QString& id);
/// A page of these changes.
Json page(const std::vector<Json>& changes, const QString& nextCursor = u"c1"_s, bool hasMore = false);

}  // namespace zeq::feed

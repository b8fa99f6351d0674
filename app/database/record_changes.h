#pragma once

#include "app/core/json.h"

namespace zeq {

/// What somebody changed in a record: {"name":["Сүү","Сүү 1 л"]}, each member as it was and as it became.
/// Null stands for a record that isn't there; what `after` doesn't speak of stays as it is.
Json changesBetween(const Json& before, const Json& after);

/// Lays the changes over the record as it is now, which somebody else may have changed meanwhile: only where
/// both mean the same member these count. From lists goes what was taken out, and what was put in comes. A
/// version grows by as much as it grew.
Json withChanges(Json record, const Json& changes);

/// What two changes, one after the other, make together.
Json joinedChanges(Json first, const Json& second);
/// Only those of the changes that the record has lost: what they are about is there as it was before them.
/// What somebody else has made of it since stays.
Json withLostChanges(Json record, const Json& changes);

}  // namespace zeq

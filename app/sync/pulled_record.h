#pragma once

#include "app/core/json.h"

namespace zeq {

/// Takes one member of a record that the server sent and gives the value as the mirror table stores it.
/// Throws `FeedFormatException` when the member has the wrong form.
using PulledReader = Json (*)(const Fields& record, const char* key);

/// The readers that the formats of the feed are made of.
namespace pulled {

Json text(const Fields& record, const char* key);
Json optionalText(const Fields& record, const char* key);
Json textOrEmpty(const Fields& record, const char* key);
Json integer(const Fields& record, const char* key);
Json optionalInteger(const Fields& record, const char* key);
Json integerOrZero(const Fields& record, const char* key);
Json flag(const Fields& record, const char* key);
Json flagOrFalse(const Fields& record, const char* key);
Json time(const Fields& record, const char* key);
Json optionalTime(const Fields& record, const char* key);
Json textList(const Fields& record, const char* key);
Json textListOrEmpty(const Fields& record, const char* key);
/// A text as it is; a number gets six decimals.
Json optionalDecimal(const Fields& record, const char* key);
Json quantity(const Fields& record, const char* key);
/// The day of a date, or of a date with a time.
Json businessDate(const Fields& record, const char* key);

}  // namespace pulled
}  // namespace zeq

#pragma once

#include "app/core/clock.h"
#include "app/database/database.h"

namespace zeq {

// A change of a product names all codes that its till knows. One that set out before another till's new code
// had come takes that code away at the server, and nobody is refused.

/// By then such a change has arrived, and nobody can have taken the code out on purpose.
constexpr auto codeIsSafeAfter = 5s;

/// Whether the server has just taken a code from this till.
bool hasNewCodes(Database& database);
/// After a pull: queues those once more that the server has lost by now. False: there are none.
bool sendSweptCodesAgain(Database& database);

}  // namespace zeq

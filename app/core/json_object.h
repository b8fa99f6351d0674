#pragma once

#include "app/core/json.h"

namespace zeq {

struct JsonMember {
    const char* key;
    // What stands in a list of initialisers could only be copied otherwise.
    mutable Json value;
};

/// `jsonObject({{"id", id}, {"amount", 5}})`, for what is made by the dozen while somebody waits: `Json{…}`
/// first makes a list of each member, at three times the cost.
Json jsonObject(std::initializer_list<JsonMember> members);

}  // namespace zeq

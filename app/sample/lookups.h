#pragma once

#include <map>
#include <optional>

#include "app/core/json.h"

namespace zeq::sample {

/// The server's "no", with the status and the code that the till gets.
struct Refused {
    int status;
    QString code;
    QString message = {};
    std::optional<int> retryAfter = {};
};
/// As its answer carries it.
Json errorOf(const Refused& refused);

/// What a server looks up for any shop: the tax authority's lists, the library of goods that shops share, the
/// categories that they begin with. `path`: without "/v1". None: this isn't looked up. Throws Refused.
std::optional<Json> lookUp(const QString& method, const QString& path,
                           const std::map<QString, QString>& query, const Json& body);

}  // namespace zeq::sample

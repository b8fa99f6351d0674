#pragma once

#include <QUrl>
#include <optional>

namespace zeq {

enum class ApiUrlProblem { missingValue, notAbsolute, notHttps };

/// What speaks against this address of the server; none: it may be used. Plain http only on this computer.
std::optional<ApiUrlProblem> checkApiBaseUrl(const QString& text);

/// The address without a slash at its end, query or fragment. None: `checkApiBaseUrl` refuses it.
std::optional<QUrl> normalizeApiBaseUrl(const QString& text);

}  // namespace zeq

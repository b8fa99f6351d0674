#pragma once

#include <span>
#include <string_view>

#include "tests/shop/business.h"

namespace zeq::shop {

/// Calls what stands at this path under /v1. Throws Refused.
Json answerEndpoint(const QString& method, const QString& path, Ask& ask);
/// Carries out a queued operation. Throws Refused.
Json applyOperation(const QString& type, Ask& ask);

/// In the place of a permission: no role but the owner's has it.
inline constexpr std::string_view ownersOnly = "owner";

/// Throws Refused unless one of the person's roles has it, or had it when they did it. Without a person the
/// device acts, which may do all.
void needPermission(const Ask& ask, const char* permission);
bool hasPermission(const Ask& ask, const char* permission);

// What each area answers and carries out.
std::span<const Endpoint> catalogEndpoints();
std::span<const Endpoint> placeEndpoints();
std::span<const Endpoint> staffEndpoints();
std::span<const Endpoint> memberEndpoints();
std::span<const Endpoint> stockEndpoints();
std::span<const Endpoint> countEndpoints();
std::span<const Endpoint> orderEndpoints();
std::span<const Endpoint> fiscalEndpoints();
std::span<const Endpoint> reportEndpoints();
std::span<const Endpoint> auditEndpoints();

std::span<const Operation> orderOperations();
std::span<const Operation> memberOperations();
std::span<const Operation> stockOperations();
std::span<const Operation> tableOperations();
std::span<const Operation> bookingOperations();

}  // namespace zeq::shop

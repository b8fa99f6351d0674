#pragma once

#include "app/fiscal/service_health.h"

namespace zeq {

/// Why the service on this PC can't take receipts; none: it can.
std::optional<QString> serviceBlockText(const FiscalHealth& health);
QString serviceWarningText(FiscalWarning warning, const FiscalHealth& health);

struct ServiceLine {
    QString text;
    bool isProblem = false;
    bool operator==(const ServiceLine&) const = default;
};
/// All that is known of the service, problems first. `hosts`: of the tax authority, as they are watched.
std::vector<ServiceLine> serviceLines(const FiscalHealth& health, const QStringList& hosts);

}  // namespace zeq

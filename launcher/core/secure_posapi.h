#pragma once

#include <QStringList>
#include <optional>
#include "launcher/core/report.h"

namespace zeq::posapi {

/// The file with its [http] host set to this PC, every other byte as it was; none: it was so already. Throws
/// when the file has no single [http] section.
std::optional<QByteArray> bindLocally(const QByteArray& ini);

/// What became of the service, and what happened on the way.
struct Secured {
    QString action;
    QStringList notes;
};

/// Closes the service to the network: binds it to this PC and restarts it, or else blocks its port in the
/// firewall. A service that doesn't come back is started again with its file as it was.
Secured secure(const QString& folder);

/// The same for a given folder, or the one found when it is empty, told line by line.
void securePosApi(const QString& folder, const setup::Report& report);

}  // namespace zeq::posapi

#pragma once

#include <QString>
#include <QStringList>

#include "app/core/task.h"

namespace zeq {

/// What a program of the system prints; empty when it can't be run or takes longer than the limit.
Task<QString> commandOutput(QString program, QStringList arguments, milliseconds limit = 10s);

/// "AA:BB:CC:DD:EE:FF", or empty.
Task<QString> readMacAddress();

/// The first address that is neither loopback nor link-local, or empty.
QString readLocalAddress();

/// Tells one network from another: the MAC address of its gateway, else the gateway's own address; empty when
/// the PC has no network. Moving the PC to another shop changes it.
Task<QString> probeNetworkPlace();

/// The parts that read what "getmac", "route" and "arp" print.
QString macIn(const QString& text);
QString gatewayIn(const QString& routes);
QString gatewayMacIn(const QString& neighbours, const QString& gateway);

}  // namespace zeq

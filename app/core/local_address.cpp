/*
 * Asks Qt for the addresses of all network interfaces and returns the first usable one.
 */
#include <QNetworkInterface>

#include "app/core/machine_facts.h"

namespace zeq {

QString readLocalAddress() {
    for (const QHostAddress& address : QNetworkInterface::allAddresses()) {
        if (!address.isLoopback() && !address.isLinkLocal()) return address.toString();
    }
    return {};
}

}  // namespace zeq

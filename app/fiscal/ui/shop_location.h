#pragma once

#include "app/fiscal/merchant.h"

class QWidget;

namespace zeq {

/// Where the finder's pin comes from.
enum class LocationFinderStatus { looking, stored, found, rough, windowsOff, notFound, moved };

/// "35 м", "3 км".
QString accuracyText(qint64 metres);

/// Puts a branch's shop on the map, in a window. True: a place was saved.
Task<bool> findShopLocation(const QWidget* from, const Host& host, QString branchId);

}  // namespace zeq

#pragma once

#include "app/core/host.h"

class QWidget;

namespace zeq {

/// Has a cashier find the sale whose goods came back, and takes them. It ends when a return is done, or when
/// it is closed. `sought`: what was searched for already.
Task<> pickSaleToReturn(const QWidget* from, const Host& host, QString sought);

}  // namespace zeq

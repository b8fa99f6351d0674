#pragma once

#include "app/core/host.h"
#include "app/core/task.h"

namespace zeq {

/// Before the program may end: waits until the sale that is being recorded is kept and its receipt is on
/// paper. False: the sale was refused, which somebody has to read and settle first.
Task<bool> finishSaleAndPaper(const Host& host);

}  // namespace zeq

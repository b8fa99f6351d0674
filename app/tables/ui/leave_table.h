#pragma once

#include "app/core/host.h"

namespace zeq {

/// Back to the floor, once the tickets that are being printed are out and the person has said what becomes of
/// lines that the kitchen hasn't got.
Task<> leaveCurrentTable(const QWidget* from, const Host& host);

}  // namespace zeq

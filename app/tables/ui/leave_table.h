#pragma once

#include "app/core/host.h"

namespace zeq {

/// Back to the floor, once the person has said what becomes of lines that the kitchen hasn't got. Nothing
/// happens while a kitchen prints.
Task<> leaveCurrentTable(const QWidget* from, const Host& host);

}  // namespace zeq

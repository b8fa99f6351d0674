#pragma once

#include "app/fiscal/filing_checks.h"

namespace zeq {

/// Asks whether this till stands in the branch that its receipts will name. Closing it means no.
Task<bool> confirmPlace(const QWidget* from, PlaceToConfirm place);

}  // namespace zeq

#pragma once

#include "app/core/host.h"
#include "app/core/values.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

// Columns that the lists of kept sales, returns and payments share.

/// By their names, as kept sales bear them.
std::vector<PickerOption> paymentMethodOptions(const Host& host);

}  // namespace zeq

#pragma once

#include "app/counts/ui/count_desk.h"
#include "app/kit/buttons/kit_button.h"

namespace zeq {

/// A button that offers the count's papers.
KitButton* countPrintButton(const CountDesk& desk, const QString& label, std::function<CountLines()> lines);

}  // namespace zeq

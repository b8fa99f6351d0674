#pragma once

#include "app/core/clock.h"
#include "app/core/item_unit.h"
#include "app/core/values.h"
#include "app/printing/printer_settings.h"

namespace zeq {

struct PriceLabel {
    QString name;
    /// As it was typed or stored.
    QString barcode;
    Tugriks price;
    /// The day on it.
    Instant date;
    /// What the price is for.
    ItemUnit unit = ItemUnit::piece;
};

/// At the label's real size. A code that scanners couldn't read is replaced by a sentence.
Paper labelPaper(const PriceLabel& label, LabelSize size);

}  // namespace zeq

/*
 * Counts up to the next in-store code that neither a product nor the taken list holds.
 */
#include "app/catalog/ui/internal_barcodes.h"

#include "app/codes/codes.h"
#include "app/core/literals.h"

namespace zeq {

QString InternalBarcodes::next() {
    while (true) {
        ++number_;
        // Padding keeps the length the same: 42 gives "200000000042" before the check digit.
        const QString code = withCheckDigit(u"20"_s + QString::number(number_).rightJustified(10, u'0'));
        if (products_.withCode(code).empty() && !taken_.contains(code)) return code;
    }
}

}  // namespace zeq

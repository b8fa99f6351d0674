/*
 * Builds catalogue rows with plausible values in them, so that a test names just the fields it is
 * about and puts the row into a database itself.
 */
#pragma once

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/taxes.h"

namespace zeq {

inline MirrorProductRow productRow(const QString& id, const QString& name = u"Сүү"_s) {
    MirrorProductRow row;
    row.id = id;
    row.kind = u"good"_s;
    row.name = name;
    row.taxCategoryId = u"vat"_s;
    row.unit = u"pcs"_s;
    row.priceAmount = 1500;
    row.priceCurrency = u"MNT"_s;
    row.active = true;
    row.version = 7;
    return row;
}

inline MirrorBarcodeRow barcodeRow(const QString& productId, const QString& code, bool isPrimary = false,
                                   Instant createdAt = {}) {
    // Product milk with code 1 gets the id milk-1.
    return {productId + u'-' + code, productId, code, {}, isPrimary, createdAt, 0};
}

inline MirrorTaxRuleRow taxRuleRow(const QString& taxId, qint64 numerator, qint64 denominator,
                                   Instant from = {}, std::optional<Instant> to = {}, bool inclusive = true) {
    // Runs on through the whole process, so several rules for one tax get different ids and can
    // stand side by side.
    static int count = 0;
    return {QString::number(++count), taxId, numerator, denominator, inclusive, from, to};
}

}  // namespace zeq

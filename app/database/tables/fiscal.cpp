/*
 * Maps fiscal filings and the papers, codes, identities and settings around them to tables. Apart
 * from the settings, the rows are keyed by what they describe, such as a sale, a filing, a branch,
 * a barcode or a product, so each subject has at most one row in its table. The settings table is
 * marked to hold a single row.
 */
#include "app/database/rows/fiscal.h"

#include "app/database/table.h"

namespace zeq {

// The default for kind is the SQL string 'sale', with the quotes inside the C++ string. A bare
// sale would be read by SQL as a name, not as text.
template <>
const Table& tableOf<FiscalFilingRow>() {
    using Row = FiscalFilingRow;
    // The last argument, after the column list, names a second group of columns besides the key:
    // registration, day and bill_id_suffix. These names must match entries in the list, so
    // renaming one of those columns means changing it in both places.
    static const Table table("fiscal_filings", {"sale_id"},
                             {
                                 {"sale_id", &Row::saleId},
                                 {"day", &Row::day},
                                 {"bill_id_suffix", &Row::billIdSuffix},
                                 {"state", &Row::state},
                                 {"receipt_type", &Row::receiptType},
                                 {"ddtd", &Row::ddtd},
                                 {"filed_at", &Row::filedAt},
                                 {"total_amount", &Row::totalAmount},
                                 {"total_vat", &Row::totalVat},
                                 {"total_city_tax", &Row::totalCityTax},
                                 {"error", &Row::error},
                                 {"created_at", &Row::createdAt},
                                 {"updated_at", &Row::updatedAt},
                                 {"registration", &Row::registration, "''"},
                                 {"kind", &Row::kind, "'sale'"},
                                 {"origin_sale_id", &Row::originSaleId},
                                 {"inactive_id", &Row::inactiveId},
                                 {"buyer_tin", &Row::buyerTin},
                                 {"buyer_name", &Row::buyerName},
                             },
                             {"registration", "day", "bill_id_suffix"});
    return table;
}

// The filing column is held in the member Row::key, so SQL has to say filing where C++ code says
// key.
template <>
const Table& tableOf<FiscalPaperRow>() {
    using Row = FiscalPaperRow;
    static const Table table("fiscal_papers", {"filing"}, {{"filing", &Row::key}, {"paper", &Row::paper}});
    return table;
}

// This uses the same filing and Row::key pairing as fiscal_papers. The two are separate tables, so
// a filing can have a code without a paper, or the reverse.
template <>
const Table& tableOf<FiscalReceiptCodeRow>() {
    using Row = FiscalReceiptCodeRow;
    static const Table table("fiscal_receipt_codes", {"filing"},
                             {{"filing", &Row::key}, {"code", &Row::code}});
    return table;
}

// A branch has at most one identity here, because branch_id is the whole key.
template <>
const Table& tableOf<FiscalIdentityRow>() {
    using Row = FiscalIdentityRow;
    static const Table table("fiscal_identities", {"branch_id"},
                             {{"branch_id", &Row::branchId}, {"identity", &Row::identity}});
    return table;
}

// ColumnRole::onlyRow marks id as the key of a table meant for one row. branch_id is therefore an
// ordinary value here, not a key as in fiscal_identities, and filing is a setting held in
// Row::filing, not the key it is in fiscal_papers.
template <>
const Table& tableOf<FiscalTerminalSettingsRow>() {
    using Row = FiscalTerminalSettingsRow;
    static const Table table("fiscal_terminal_settings", {"id"},
                             {
                                 {"id", &Row::id, ColumnRole::onlyRow},
                                 {"filing", &Row::filing},
                                 {"outage_policy", &Row::outagePolicy},
                                 {"branch_id", &Row::branchId},
                                 {"identity", &Row::identity},
                                 {"fetched_at", &Row::fetchedAt},
                                 {"registration", &Row::registration, "''"},
                                 {"credit_sale", &Row::creditSale, "''"},
                             });
    return table;
}

// checked_at is outside the key, so checking the same barcode again concerns the same row and
// leaves no history of earlier checks.
template <>
const Table& tableOf<FiscalBarcodeCodeRow>() {
    using Row = FiscalBarcodeCodeRow;
    static const Table table("fiscal_barcode_codes", {"barcode"},
                             {
                                 {"barcode", &Row::barcode},
                                 {"code", &Row::code},
                                 {"checked_at", &Row::checkedAt},
                             });
    return table;
}

// The key is the product, not the barcode used by fiscal_barcode_codes. code and tax_product_code
// are separate columns and may hold different values.
template <>
const Table& tableOf<FiscalSoldCodeRow>() {
    using Row = FiscalSoldCodeRow;
    static const Table table("fiscal_sold_codes", {"product_id"},
                             {
                                 {"product_id", &Row::productId},
                                 {"code", &Row::code},
                                 {"tax_product_code", &Row::taxProductCode},
                             });
    return table;
}

}  // namespace zeq

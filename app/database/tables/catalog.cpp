/*
 * Binds catalog row structs to database tables through explicit specialisations of tableOf. Each
 * one builds a function-local static Table from a table name, the key column names and a list that
 * pairs a column name with a pointer to the struct member holding its value, then returns a
 * reference to it. The Table is built on the first call and stays until the program ends, so
 * callers may keep the reference, and threads that arrive together wait for a single construction.
 * The compiler checks the member pointers, but the table and column names are plain strings that
 * it cannot check.
 */
#include "app/database/rows/catalog.h"

#include "app/database/table.h"

namespace zeq {

// Column and member are tied by position in the pair, not by spelling. Renaming a struct field
// breaks the build here until the pointer is changed, while changing a string such as "parent_id"
// compiles quietly and makes the code look for a column that an existing database does not have.
template <>
const Table& tableOf<MirrorProductCategoryRow>() {
    using Row = MirrorProductCategoryRow;
    // The key name in the second argument has to match a column name in the list below it, so a
    // rename of the key column must be made in both places.
    static const Table table("mirror_product_categories", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"parent_id", &Row::parentId},
                                 {"name", &Row::name},
                                 {"description", &Row::description},
                                 {"sort_order", &Row::sortOrder},
                                 {"active", &Row::active},
                                 {"classification_code", &Row::classificationCode},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// A price is spread over price_amount, price_currency and price_exponent, so the three have to be
// written together to stay consistent. cost_amount has no currency or exponent column of its own.
template <>
const Table& tableOf<MirrorProductRow>() {
    using Row = MirrorProductRow;
    // Two columns carry a third value, which is SQL literal text. For tag_ids the C++ string has
    // four characters, quote, bracket, bracket, quote, and SQLite reads it as the two-character
    // text []. Without the inner quotes it would not be a string literal. The 0 for
    // excise_stamp_required is a number and needs no quotes.
    static const Table table("mirror_products", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"kind", &Row::kind},
                                 {"sku", &Row::sku},
                                 {"name", &Row::name},
                                 {"description", &Row::description},
                                 {"category_id", &Row::categoryId},
                                 {"supplier_id", &Row::supplierId},
                                 {"tax_category_id", &Row::taxCategoryId},
                                 {"unit", &Row::unit},
                                 {"price_amount", &Row::priceAmount},
                                 {"price_currency", &Row::priceCurrency},
                                 {"price_exponent", &Row::priceExponent},
                                 {"cost_amount", &Row::costAmount},
                                 {"track_stock", &Row::trackStock},
                                 {"active", &Row::active},
                                 {"classification_code", &Row::classificationCode},
                                 {"tax_product_code", &Row::taxProductCode},
                                 {"excise_stamp_required", &Row::exciseStampRequired, "0"},
                                 {"city_tax_category_id", &Row::cityTaxCategoryId},
                                 {"image_url", &Row::imageUrl},
                                 {"tag_ids", &Row::tagIds, "'[]'"},
                                 {"duration_minutes", &Row::durationMinutes},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The key is id, not code, so the key alone does not stop rows b1 and b2 from both holding code
// 123. This mirror table has server_created_at and no version, where the other mirror tables of
// the catalog have version and server_updated_at.
template <>
const Table& tableOf<MirrorBarcodeRow>() {
    using Row = MirrorBarcodeRow;
    static const Table table("mirror_barcodes", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"product_id", &Row::productId},
                                 {"code", &Row::code},
                                 {"symbology", &Row::symbology},
                                 {"is_primary", &Row::isPrimary},
                                 {"server_created_at", &Row::serverCreatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// No column here names a product. The product side carries tag_ids in its own row, so there is no
// join table to keep in step.
template <>
const Table& tableOf<MirrorTagRow>() {
    using Row = MirrorTagRow;
    static const Table table("mirror_tags", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"name", &Row::name},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// target_ids takes the same quoted literal as tag_ids of the products. A row with that value holds
// the text [], which is not an empty string, so a test for "no targets" cannot rely on an empty
// string.
template <>
const Table& tableOf<MirrorDiscountRuleRow>() {
    using Row = MirrorDiscountRuleRow;
    static const Table table("mirror_discount_rules", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"name", &Row::name},
                                 {"kind", &Row::kind},
                                 {"percent_bp", &Row::percentBp},
                                 {"amount_minor", &Row::amountMinor},
                                 {"currency", &Row::currency},
                                 {"target_type", &Row::targetType},
                                 {"target_ids", &Row::targetIds, "'[]'"},
                                 {"precedence", &Row::precedence},
                                 {"exclusive", &Row::exclusive},
                                 {"active", &Row::active},
                                 {"starts_on", &Row::startsOn},
                                 {"ends_on", &Row::endsOn},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The barcode itself is the key, so a barcode has at most one row here, unlike mirror_barcodes.
// Loading 123 a second time meets the existing row instead of adding another.
template <>
const Table& tableOf<ProductLibraryRow>() {
    using Row = ProductLibraryRow;
    static const Table table("product_library_rows", {"barcode"},
                             {
                                 {"barcode", &Row::barcode},
                                 {"name", &Row::name},
                                 {"search", &Row::search},
                                 {"shelf", &Row::shelf},
                                 {"code", &Row::code},
                             });
    return table;
}

// version and count live apart from the library rows, and no column links the two tables. Code
// that replaces the rows therefore has to write this state as well, or the two will disagree.
template <>
const Table& tableOf<ProductLibraryStateRow>() {
    using Row = ProductLibraryStateRow;
    static const Table table("product_library_states", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"version", &Row::version},
                                 {"count", &Row::count},
                                 {"fetched_at", &Row::fetchedAt},
                             });
    return table;
}

}  // namespace zeq

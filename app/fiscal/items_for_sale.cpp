#include "app/fiscal/items_for_sale.h"

namespace zeq {

// The same way to a code as `classificationRows`: the item's own, that of a barcode, that of its category.
ItemsForSale readItemsForSale(Database& database) {
    Rows rows = database.query(
        "SELECT COUNT(*), COALESCE(SUM((item.tax_category_id <> '' OR COALESCE(item.city_tax_category_id, "
        "'') <> '')"
        " AND TRIM(COALESCE(item.classification_code, '')) = ''"
        " AND TRIM(COALESCE(category.classification_code, '')) = ''"
        " AND NOT EXISTS (SELECT 1 FROM mirror_barcodes AS bar JOIN fiscal_barcode_codes AS known"
        " ON known.barcode = bar.code WHERE bar.product_id = item.id AND TRIM(COALESCE(known.code, '')) <> "
        "'')), 0)"
        " FROM mirror_products AS item LEFT JOIN mirror_product_categories AS category"
        " ON category.id = item.category_id WHERE item.active = 1");
    rows.next();
    return {int(rows.get<qint64>(0)), int(rows.get<qint64>(1))};
}

}  // namespace zeq

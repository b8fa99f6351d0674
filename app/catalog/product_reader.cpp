/*
 * Turns the mirrored tables into products, one or many at a time. Both ways go through
 * productFromRow(), which rejects rows that can't become a product; readProducts() skips those, so
 * its result can be shorter than the table. For many products, the components are read beforehand
 * and the barcodes afterwards, with one statement each instead of one for each product.
 */
#include "app/catalog/product_reader.h"

#include <QHash>
#include <QSet>

#include "app/core/literals.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"

namespace zeq {

namespace {

constexpr const char* barcodeOrder = " ORDER BY is_primary DESC, server_created_at, code";

/// Tens of thousands of products name the same few categories, suppliers and taxes: each text is kept once.
class SharedTexts {
  public:
    void share(std::optional<QString>& text) {
        // insert() gives back the equal text if the set has one already, so the copies share its
        // memory.
        if (text) text = *texts_.insert(*text);
    }
    void share(QStringList& list) {
        // Only the latest list is compared: neighbours with the same taxes share one, and no
        // search is needed.
        if (list == latest_) {
            list = latest_;
        } else {
            latest_ = list;
        }
    }

  private:
    QSet<QString> texts_;
    QStringList latest_;
};

// No `ids` means no condition, thus all rows. The text becomes part of the statement as it is, so
// it must be a query and not a value.
QByteArray among(const QByteArray& column, const QByteArray& ids) {
    return ids.isEmpty() ? ids : " WHERE " + column + " IN (" + ids + ')';
}

void addBarcodes(Database& database, std::vector<Product>& products, const QByteArray& ids) {
    // The keys are views of the ids and the values point into `products`, so the vector must not
    // grow or move while this map is used.
    QHash<QStringView, Product*> byId;
    byId.reserve(qsizetype(products.size()));
    for (Product& product : products)
        byId.insert(product.id, &product);
    Rows rows = database.query("SELECT product_id, code FROM mirror_barcodes" + among("product_id", ids) +
                               barcodeOrder);
    while (rows.next()) {
        // Barcodes of rows that were rejected find no product here and are passed over.
        if (Product* product = byId.value(rows.get<QString>(0)))
            product->barcodes.push_back(rows.get<QString>(1));
    }
}

/// By bundle; of one alone when an id is given.
QHash<QString, std::vector<ProductComponent>> readComponents(Database& database, const QString& id = {}) {
    QHash<QString, std::vector<ProductComponent>> components;
    // Without these tables no bundle has components, and productFromRow() then rejects each
    // composite.
    if (!hasPreviewTables(database)) return components;
    for (const auto& row :
         database.all<BundleComponentRow>("WHERE ? IN ('', bundle_id) ORDER BY bundle_id, position", id))
        components[row.bundleId].push_back({row.productId, row.quantity});
    return components;
}

}  // namespace

std::optional<Product> productFromRow(const MirrorProductRow& row, QStringList barcodes,
                                      std::vector<ProductComponent> components) {
    if (row.priceCurrency != u"MNT" || row.priceExponent != 0) return {};
    const auto kind = fromWire<ItemKind>(row.kind);
    // A kind without a known name drops the row as well.
    if (!kind || (*kind == ItemKind::composite && components.empty())) return {};
    Product product;
    product.id = row.id;
    product.sku = row.sku;
    product.name = row.name;
    product.description = row.description.value_or(QString());
    product.kind = *kind;
    product.unit = unitFromCode(row.unit);
    product.categoryId = row.categoryId;
    product.supplierId = row.supplierId;
    // There are two taxes at most, the city tax last. An empty id adds none.
    if (!row.taxCategoryId.isEmpty()) product.taxCategoryIds.push_back(row.taxCategoryId);
    if (row.cityTaxCategoryId) product.taxCategoryIds.push_back(*row.cityTaxCategoryId);
    product.price = Tugriks(row.priceAmount);
    if (row.costAmount) product.cost = Tugriks(*row.costAmount);
    product.barcodes = std::move(barcodes);
    product.trackStock = row.trackStock;
    product.active = row.active;
    // A code of nothing but blanks counts as none.
    product.hasOwnCode = !row.classificationCode.value_or(QString()).trimmed().isEmpty();
    product.tagIds = decodeIdList(row.tagIds);
    // A duration in the row of a good is ignored.
    if (*kind == ItemKind::service) product.durationMinutes = row.durationMinutes;
    if (*kind == ItemKind::composite) product.components = std::move(components);
    return product;
}

std::vector<MirrorBarcodeRow> barcodeRows(Database& database, const QString& productId) {
    return database.all<MirrorBarcodeRow>(QByteArray("WHERE product_id = ?") + barcodeOrder, productId);
}

std::vector<Product> readProducts(Database& database, const QByteArray& ids) {
    std::vector<Product> products;
    // The count is an upper bound, since rejected rows are in it too.
    if (ids.isEmpty())
        products.reserve(size_t(*database.value<qint64>("SELECT COUNT(*) FROM mirror_products")));
    SharedTexts texts;
    const auto components = readComponents(database);
    // ProductList needs this order and sorts again only where its own comparison differs.
    Rows rows = database.query(tableOf<MirrorProductRow>().selectStatement() + among("id", ids) +
                               " ORDER BY name COLLATE NAMES, id");
    while (rows.next()) {
        const auto row = rows.row<MirrorProductRow>();
        auto product = productFromRow(row, {}, components.value(row.id));
        if (!product) continue;
        texts.share(product->categoryId);
        texts.share(product->supplierId);
        texts.share(product->taxCategoryIds);
        products.push_back(std::move(*product));
    }
    // Comes after the loop, when the vector has its final size.
    addBarcodes(database, products, ids);
    return products;
}

std::optional<Product> readProduct(Database& database, const QString& id) {
    const auto row = database.find<MirrorProductRow>(id);
    if (!row) return {};
    QStringList codes;
    for (const MirrorBarcodeRow& barcode : barcodeRows(database, id))
        codes.push_back(barcode.code);
    // A composite whose components are unknown gives none, even though its row exists.
    return productFromRow(*row, std::move(codes), readComponents(database, id).value(id));
}

}  // namespace zeq

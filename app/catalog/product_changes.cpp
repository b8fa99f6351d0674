#include "app/catalog/product_changes.h"

#include "app/catalog/product_reader.h"
#include "app/database/read_beside.h"
#include "app/database/rows/catalog.h"

namespace zeq {

namespace {

/// What comes from the server as it was, because the till takes in everything anew, is no change.
template <class Row>
QByteArray isOther() {
    QByteArrayList before, after;
    for (const Column& column : tableOf<Row>().columns()) {
        if (column.name == QByteArrayView("generation")) continue;
        before << "OLD." + QByteArray(column.name);
        after << "NEW." + QByteArray(column.name);
    }
    return '(' + before.join(", ") + ") IS NOT (" + after.join(", ") + ')';
}

// They belong to the connection, and what they note is undone with the transaction. The table has no key: the
// conflict rule of the writing statement would hold for it, too.
QByteArrayList notes() {
    return {
        "CREATE TEMP TABLE changed_products (id TEXT)",
        "CREATE TEMP TRIGGER product_added AFTER INSERT ON main.mirror_products "
        "BEGIN INSERT INTO changed_products VALUES (NEW.id); END",
        "CREATE TEMP TRIGGER product_changed AFTER UPDATE ON main.mirror_products WHEN " +
            isOther<MirrorProductRow>() + " BEGIN INSERT INTO changed_products VALUES (NEW.id); END",
        "CREATE TEMP TRIGGER product_removed AFTER DELETE ON main.mirror_products "
        "BEGIN INSERT INTO changed_products VALUES (OLD.id); END",
        "CREATE TEMP TRIGGER barcode_added AFTER INSERT ON main.mirror_barcodes "
        "BEGIN INSERT INTO changed_products VALUES (NEW.product_id); END",
        "CREATE TEMP TRIGGER barcode_changed AFTER UPDATE ON main.mirror_barcodes WHEN " +
            isOther<MirrorBarcodeRow>() +
            " BEGIN INSERT INTO changed_products VALUES (OLD.product_id), (NEW.product_id); END",
        "CREATE TEMP TRIGGER barcode_removed AFTER DELETE ON main.mirror_barcodes "
        "BEGIN INSERT INTO changed_products VALUES (OLD.product_id); END",
    };
}

bool areNotesTaken(Database& database) {
    return database.value<qint64>("SELECT 1 FROM sqlite_temp_master WHERE name = 'changed_products'")
        .has_value();
}

void takeNotes(Database& database) {
    if (areNotesTaken(database)) return;
    database.transaction([&] {
        for (const QByteArray& statement : notes())
            database.run(statement);
    });
}

}  // namespace

ProductList ProductChanges::read(Database& database) {
    // What isn't committed may yet be undone: it is nothing to build on.
    const bool isFinal = !database.isInTransaction();
    auto list = readChanges(database);
    if (list) {
        database.noteRead(tables_);
    } else {
        if (isFinal) takeNotes(database);
        tables_ = database.tablesReadBy([&] { list = ProductList(readProducts(database)); });
    }
    if (isFinal) {
        known_ = *list;
        database.run("DELETE FROM changed_products");
    }
    return *list;
}

Task<> ProductChanges::readAhead(Database& database) {
    if (known_) co_return;
    // What is written from now on changes the list that comes.
    takeNotes(database);
    ProductList list =
        co_await readBeside(database, [](Database& beside) { return ProductList(readProducts(beside)); });
    if (known_) co_return;
    tables_ = database.tablesReadBy([&] { readProducts(database, "SELECT NULL WHERE FALSE"); });
    known_ = std::move(list);
}

std::optional<ProductList> ProductChanges::readChanges(Database& database) const {
    if (!known_ || !areNotesTaken(database)) return {};
    const QByteArray changed = "SELECT id FROM changed_products";
    QStringList ids;
    for (Rows rows = database.query("SELECT DISTINCT id FROM changed_products"); rows.next();)
        ids << rows.get<QString>(0);
    // Reading everything anew takes no longer then.
    if (size_t(ids.size()) > known_->size() / 2) return {};
    return ids.isEmpty() ? *known_ : known_->changed(ids, readProducts(database, changed));
}

}  // namespace zeq

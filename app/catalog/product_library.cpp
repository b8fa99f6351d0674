/*
 * Keeps a local copy of the server's product list and answers lookups and searches from it. A
 * download asks for the version and the number of pages, stops if the stored copy is current, and
 * otherwise gathers all pages before it replaces the table in one transaction. Lookups and
 * searches don't wait for the network: if they find nothing and the table is empty, they start a
 * download in the background. The time of the last check is held in memory only, so a new object
 * asks at its first download.
 */
#include "app/catalog/product_library.h"

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/core/text.h"
#include "app/database/like_pattern.h"

namespace zeq {

namespace {

constexpr auto checkInterval = 6h;
constexpr int resultLimit = 5;
constexpr int shortestBarcodeStart = 8;
const QString path = u"/v1/product-library"_s;

LibraryProduct fromRow(const ProductLibraryRow& row) {
    return {row.barcode, row.code, row.name, row.shelf};
}

/// None: not four texts.
std::optional<ProductLibraryRow> rowOf(const Json& entry) {
    const auto isText = [](const Json& value) { return value.is_string(); };
    if (!entry.is_array() || entry.size() != 4 || !std::all_of(entry.begin(), entry.end(), isText)) return {};
    const auto name = entry[1].get<QString>();
    // The name goes in twice, the second time in lower case, since search() puts its text in lower
    // case too.
    return ProductLibraryRow{entry[0].get<QString>(), name, name.toLower(), entry[2].get<QString>(),
                             entry[3].get<QString>()};
}

/// Without a line there is nothing to tell anybody: the next need asks again.
Task<> quietly(Task<bool> download) {
    try {
        co_await std::move(download);
    } catch (const Failure&) {
    }
}

}  // namespace

ProductLibrary::ProductLibrary(Database& database, ModuleApiClient api)
    : database_(database), api_(std::move(api)), run_([this] { return carryOut(); }) {}

void ProductLibrary::refresh() {
    // Without a time, carryOut() can't stop at the six-hour check.
    checkedAt_.reset();
    refreshes_.start(quietly(download()));
}

Task<bool> ProductLibrary::carryOut() {
    if (checkedAt_ && !hasPassed(checkInterval, *checkedAt_)) co_return false;
    Json offer;
    try {
        offer = co_await api_.get(path);
    } catch (const ApiFailure& failure) {
        // A till that hasn't joined a business has nobody to ask.
        if (failure.kind == ApiFailureKind::notConfigured || failure.code == u"auth.missing_credential")
            co_return false;
        throw;
    }
    const Fields fields(offer, {}, Fields::lenient);
    const auto version = fields.optionalText("version");
    const auto pages = fields.optionalInteger("pages");
    // checkedAt_ isn't renewed here or after a failure, so the next call asks again instead of
    // waiting six hours.
    if (!version || !pages) co_return false;
    if (isCurrent(*version)) {
        checkedAt_ = now();
        co_return false;
    }
    const auto rows = co_await fetchRows(*version, *pages);
    if (!rows) co_return false;
    replace(*version, *rows);
    checkedAt_ = now();
    co_return true;
}

/// None: the list changed meanwhile, or a page can't be read.
Task<std::optional<std::vector<ProductLibraryRow>>> ProductLibrary::fetchRows(QString version, qint64 pages) {
    // Gathered in memory first: the stored copy stays whole if a later page fails.
    std::vector<ProductLibraryRow> rows;
    for (qint64 number = 1; number <= pages; ++number) {
        const Json page = co_await api_.get(path + u"/pages/"_s + QString::number(number));
        const Fields fields(page, {}, Fields::lenient);
        // Pages of two versions must not end up in one copy.
        if (fields.optionalText("version") != version || !fields.member("rows").is_array())
            co_return std::nullopt;
        for (const Json& entry : fields.member("rows")) {
            // A malformed entry is left out, and the rest of the page still counts.
            if (auto row = rowOf(entry)) rows.push_back(std::move(*row));
        }
    }
    co_return rows;
}

bool ProductLibrary::isCurrent(const QString& version) {
    const auto state = database_.find<ProductLibraryStateRow>(1);
    // The count tells whether rows were lost since: a stored 500 with 499 rows left is not
    // current, and neither is an empty list.
    return state && state->version == version && state->count > 0 &&
           database_.value<qint64>("SELECT COUNT(*) FROM product_library_rows") == state->count;
}

void ProductLibrary::replace(const QString& version, const std::vector<ProductLibraryRow>& rows) {
    database_.transaction([&] {
        database_.run("DELETE FROM product_library_rows");
        // A barcode that comes twice has its last name.
        for (const ProductLibraryRow& row : rows)
            database_.put(row);
        // Counted in the table, not taken from rows.size(): three rows of which two share a
        // barcode leave two, and a stored 3 would make isCurrent() fail at each check.
        const auto count = database_.value<qint64>("SELECT COUNT(*) FROM product_library_rows");
        database_.put(ProductLibraryStateRow{1, version, *count, now()});
    });
}

void ProductLibrary::refreshWhenEmpty() {
    if (!database_.value<qint64>("SELECT 1 FROM product_library_rows LIMIT 1")) refresh();
}

std::optional<LibraryProduct> ProductLibrary::lookup(const QString& code) {
    const QString barcode = code.trimmed();
    if (barcode.isEmpty()) return {};
    if (const auto row = database_.find<ProductLibraryRow>(barcode)) return fromRow(*row);
    // A miss in a filled table starts nothing. The answer is none either way; a later call may
    // find what was fetched.
    refreshWhenEmpty();
    return {};
}

std::vector<LibraryProduct> ProductLibrary::search(const QString& text) {
    static const QRegularExpression digits(u"[0-9]+"_s);
    const QStringList words = text.toLower().simplified().split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty()) return {};
    const bool byBarcode = words.size() == 1 && matchesWhole(digits, words[0]);
    // A single word of digits isn't looked for in names: "500" gives nothing, "500 ml" goes by
    // words, and eight digits or more match the start of a barcode.
    if (byBarcode && words[0].size() < shortestBarcodeStart) return {};

    std::vector<LibraryProduct> found;
    const QByteArray order = " ORDER BY length(name), name";
    // Digits hold no pattern signs, so only the search by name escapes its word.
    Rows rows = database_.query(
        byBarcode
            ? tableOf<ProductLibraryRow>().selectStatement() + " WHERE barcode LIKE ?" + order
            : tableOf<ProductLibraryRow>().selectStatement() + " WHERE search LIKE ? ESCAPE '\\'" + order,
        byBarcode ? words[0] + u'%' : u'%' + escapeLikePattern(words[0]) + u'%');
    while (found.size() < resultLimit && rows.next()) {
        const auto row = rows.row<ProductLibraryRow>();
        const auto isIn = [&](const QString& word) { return row.search.contains(word); };
        if (byBarcode || std::all_of(words.begin() + 1, words.end(), isIn)) found.push_back(fromRow(row));
    }
    // The other words are looked for here: their number would make a statement of its own each time.
    if (found.empty()) refreshWhenEmpty();
    return found;
}

Task<bool> ProductLibrary::download() {
    return run_.run();
}

}  // namespace zeq

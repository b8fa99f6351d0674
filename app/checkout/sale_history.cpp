/*
 * Reads kept sales from the local database and rebuilds receipts from their JSON snapshots. Lists
 * are read page by page: a page starts behind the time and number of the last sale read, so sales
 * added meanwhile don't shift it. A page comes from one of three queries: plain, by the sum due,
 * or by a match. A snapshot that fails is reported and doesn't stop the others.
 */
#include "app/checkout/sale_history.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

namespace {

const QByteArray newestFirst = " ORDER BY completed_at DESC, number DESC";

// The pair tells sales of the same moment apart: behind number 0007 of 10:00, 0006 of 10:00 still
// follows, while 0008 doesn't. Each query that uses this text must bind ?1 to ?4 in the same
// meaning.
const QByteArray inList =
    "registration = ?1 AND completed_at >= ?2 AND completed_at <= ?3 AND (completed_at, number) < (?3, ?4)";

// Sales with a rare product are found by the product, those with common ones on the way through the days.
constexpr int commonFrom = 2000;

/// As many as are wanted of each kind, from its own index; the newest of them all.
QByteArray matching(bool areCommon) {
    // Each branch may stop at ?5 rows, because a sale among the newest ?5 of all is also among the
    // newest ?5 of its own branch. UNION drops a sale that several branches find, so it doesn't
    // take two places. In the member branch, instr passes over sales without a customer before any
    // JSON is parsed, and json_valid keeps a broken snapshot from failing the whole query.
    const QByteArray sales = "SELECT rowid AS place, completed_at, number FROM local_sales WHERE ";
    const QByteArray most = newestFirst + " LIMIT ?5";
    // In SQLite a unary plus keeps an index from being used for that column. For common goods it
    // stands at the item, for rare ones at the registration; the rows found are the same.
    const QByteArray item =
        areCommon ? "m.registration = ?1 AND +m.item_id" : "+m.registration = ?1 AND m.item_id";
    // What was sold has left the stock, at the time of its sale and with its number.
    return "WHERE rowid IN (SELECT place FROM (SELECT * FROM (" + sales + inList +
           " AND ?6 <> '' AND instr(number, ?6)" + most +
           ") UNION SELECT * FROM (SELECT DISTINCT s.rowid, s.completed_at, s.number "
           "FROM local_stock_movements m CROSS JOIN local_sales s WHERE s.registration = ?1 "
           "AND s.completed_at = +m.occurred_at AND s.number = m.source_ref "
           "AND m.source = 'order' AND m.delta < 0 AND m.occurred_at >= ?2 AND m.occurred_at <= ?3 "
           "AND (m.occurred_at, m.source_ref) < (?3, ?4) AND " +
           item +
           " IN (SELECT value FROM json_each(?7)) ORDER BY m.occurred_at DESC, m.source_ref DESC LIMIT ?5) "
           "UNION SELECT * FROM (" +
           sales +
           "instr(snapshot, '\"customer_id\":null') = 0 AND "
           "CASE WHEN json_valid(snapshot) THEN snapshot ->> '$.customer_id' END IN "
           "(SELECT value FROM json_each(?8)) AND +" +
           inList + most + ") UNION SELECT * FROM (" + sales +
           "id IN (SELECT value FROM json_each(?9)) AND +" + inList + most + "))" + most + ")" + newestFirst;
}

std::vector<LocalReceipt> receiptsOf(const std::vector<LocalSaleRow>& rows) {
    std::vector<LocalReceipt> receipts;
    for (const LocalSaleRow& row : rows) {
        try {
            receipts.push_back(receiptFromJson(Fields(storedJson(row.snapshot), row.id)));
        } catch (const Failure&) {
            // The loop goes on, so a page can be shorter than was asked for though more sales
            // follow.
            reportFailure(std::current_exception(), u"read a kept sale"_s);
        }
    }
    return receipts;
}

}  // namespace

// They have the numbers from 1 on and are never deleted: the last one tells without counting.
int SaleHistory::count() const {
    return database_
        .value<QString>("SELECT number FROM local_sales WHERE +registration = ? ORDER BY rowid DESC LIMIT 1",
                        readRegistrationId(database_))
        .value_or(QString())
        .toInt();
}

QString SaleHistory::nextNumber() const {
    // After 0042 comes 0043, and the first sale gets 0001. The padding doesn't cut: 10000 keeps
    // its five digits.
    return QString::number(count() + 1).rightJustified(4, u'0');
}

std::vector<LocalReceipt> SaleHistory::page(const SalesWanted& wanted) const {
    const auto [from, end] = momentsOf(wanted.days);
    // The position's time takes the place of the end of the days as ?3, so it has to lie within
    // the days that are wanted.
    const SaleInList behind = wanted.behind.value_or(SaleInList{end, {}});
    const QString registration = readRegistrationId(database_);
    if (!wanted.match) {
        const QByteArray page = newestFirst + " LIMIT ?5";
        if (!wanted.due) {
            return receiptsOf(database_.all<LocalSaleRow>("WHERE " + inList + page, registration, from,
                                                          behind.time, behind.number, wanted.length));
        }
        // The index alone tells which.
        return receiptsOf(database_.all<LocalSaleRow>("WHERE rowid IN (SELECT rowid FROM local_sales WHERE " +
                                                          inList + " AND due_amount BETWEEN ?6 AND ?7" +
                                                          page + ")" + newestFirst,
                                                      registration, from, behind.time, behind.number,
                                                      wanted.length, wanted.due->first, wanted.due->second));
    }
    const auto& [number, products, members, sales] = *wanted.match;
    // The inner LIMIT stops the counting at commonFrom, so reaching exactly that number means "at
    // least so many". COUNT gives a row even for no goods, so there is a value to take.
    const qint64 moved = *database_.value<qint64>(
        "SELECT COUNT(*) FROM (SELECT 1 FROM local_stock_movements WHERE item_id IN (SELECT value FROM "
        "json_each(?)) LIMIT ?)",
        jsonText(products), commonFrom);
    return receiptsOf(database_.all<LocalSaleRow>(matching(moved == commonFrom), registration, from,
                                                  behind.time, behind.number, wanted.length, number,
                                                  jsonText(products), jsonText(members), jsonText(sales)));
}

BooksRead<std::vector<PaymentTender>> SaleHistory::paymentsBehind(const QString& saleId) const {
    // Rowids grow as sales are kept, so a greater one means a later sale. An unknown id gives 0
    // and thereby all sales. Only the payments are cut out of each snapshot.
    Rows rows = database_.query(
        "SELECT number, due_amount, "
        "CASE WHEN json_valid(snapshot) THEN json_object('payments', snapshot -> '$.payments') ELSE '' END "
        "FROM local_sales "
        "WHERE +registration = ? AND rowid > COALESCE((SELECT rowid FROM local_sales WHERE id = ?), 0)",
        readRegistrationId(database_), saleId);
    BooksRead<std::vector<PaymentTender>> payments;
    while (rows.next()) {
        const QString number = rows.get<QString>(0);
        const Json json = storedJson(rows.get<QString>(2));
        try {
            payments.entries.push_back(receiptPaymentsFromJson(Fields(json, number)));
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"read how a sale was paid"_s);
            // The number and the sum due have columns of their own, so they can be told even where
            // the payments can't be read.
            payments.unread.push_back({number, rows.get<Tugriks>(1)});
        }
    }
    return payments;
}

std::optional<LocalReceipt> SaleHistory::find(const QString& saleId) const {
    auto receipts = receiptsOf(database_.all<LocalSaleRow>("WHERE id = ?", saleId));
    // Empty also when the sale is there but its snapshot couldn't be read.
    return receipts.empty() ? std::nullopt : std::optional(std::move(receipts.front()));
}

}  // namespace zeq

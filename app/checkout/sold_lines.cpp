/*
 * Reads local_sale_lines to tell when a product was last sold, in which sales, and what each
 * product brought in a period. Every query is limited to the registration that the database holds
 * at the moment of the call, so lines kept under another one don't count. Nothing is kept between
 * calls.
 */
#include "app/checkout/sold_lines.h"

#include "app/database/outbox.h"

namespace zeq {

std::optional<Instant> SoldLines::lastSold(const QString& productId) const {
    return database_.value<Instant>(
        "SELECT completed_at FROM local_sale_lines WHERE product_id = ? AND registration = ? "
        "ORDER BY completed_at DESC LIMIT 1",
        productId, readRegistrationId(database_));
}

std::vector<QString> SoldLines::salesWith(const QString& productId, int first, int length) const {
    // DISTINCT goes over sale and time together: two lines of one sale with the same time give one
    // row. With first 40 and length 20, rows 41 to 60 come out.
    Rows rows = database_.query(
        "SELECT DISTINCT sale_id, completed_at FROM local_sale_lines WHERE product_id = ? AND registration = "
        "? "
        "ORDER BY completed_at DESC LIMIT ? OFFSET ?",
        productId, readRegistrationId(database_), length, first);
    std::vector<QString> sales;
    while (rows.next())
        sales.push_back(rows.get<QString>(0));
    return sales;
}

std::vector<SoldProduct> SoldLines::between(Instant from, Instant to) const {
    // Beside MAX the other columns come from the row that has it.
    Rows rows = database_.query(
        "SELECT product_id, name, category_id, COUNT(DISTINCT sale_id), SUM(quantity), SUM(amount), "
        "SUM(discount), SUM(rule_discount), SUM(payable), MAX(completed_at) FROM local_sale_lines "
        "WHERE completed_at >= ? AND completed_at < ? AND registration = ? GROUP BY product_id",
        from, to, readRegistrationId(database_));
    std::vector<SoldProduct> products;
    while (rows.next()) {
        // The values follow the order of the fields in SoldProduct. The tenth column,
        // MAX(completed_at), isn't read: it only decides which row gives the name and the
        // category.
        products.push_back({rows.get<QString>(0), rows.get<QString>(1), rows.get<std::optional<QString>>(2),
                            rows.get<qint64>(3), rows.get<Thousandths>(4), rows.get<Tugriks>(5),
                            rows.get<Tugriks>(6), rows.get<Tugriks>(7), rows.get<Tugriks>(8)});
    }
    return products;
}

}  // namespace zeq

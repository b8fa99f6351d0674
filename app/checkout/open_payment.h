#pragma once

#include "app/checkout/local_receipt.h"

namespace zeq {

class Database;

// A confirmed payment is noted while its sale isn't kept yet. What stands noted at a start was cut short by
// the end of the program.

void noteOpenPayment(Database& database, const LocalReceipt& sale);
void forgetOpenPayment(Database& database);
/// None: nothing stands open.
std::optional<LocalReceipt> readOpenPayment(Database& database);

/// What has come by phone for an order.
std::map<QString, Tugriks> givenByPhone(const Host& host, const SaleOrder& order);
/// The next attempt, whoever makes it and whenever, must not take it again.
void leaveMoneyWithOrder(const Host& host, const OrderSource& source, const CheckoutPayment& payment);

/// "Карт 6 900 ₮, Бэлэн 1 000 ₮".
QString openPaymentText(const std::vector<PaymentTender>& tenders, Tugriks credit);
/// That this money was given before, and that nobody gives it twice.
QString paidBeforeText(const QString& money);

}  // namespace zeq

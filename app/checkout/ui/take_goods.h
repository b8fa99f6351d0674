#pragma once

#include "app/catalog/product.h"
#include "app/core/task.h"

class QWidget;

namespace zeq {

class Host;

/// Puts a product into the current order, from whatever screen. Where no scale is set up it asks for the
/// weight of what is sold by weight; who gives none leaves the order as it was.
Task<> takeGoods(const QWidget* screen, Host& host, Product product, int count = 1);

/// The same for the product that has the code; a code that no product has is named.
Task<> takeCode(const QWidget* screen, Host& host, QString code);

/// The same for what was scanned while the last sale was being kept.
Task<> takeNextCodes(const QWidget* screen, Host& host);

/// For what is scanned while something is asked or checked: it stands below, and is weighed after it.
void addMeanwhile(const QWidget* screen, Host& host, const QString& code);

/// Asks for each weight that the order still waits for: nobody pays for a kilogram that was never weighed.
/// False: one waits on.
Task<bool> weighWhatWaits(const QWidget* screen, Host& host);

}  // namespace zeq

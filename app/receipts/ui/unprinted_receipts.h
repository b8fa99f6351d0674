#pragma once

#include "app/checkout/local_receipt.h"
#include "app/core/host.h"

class QWidget;

namespace zeq {

/// One notice names the receipts whose customers went without a paper, and prints them at a press. It stays
/// until there is one, or somebody closes it.
void tellUnprinted(const QWidget* from, const Host& host, const LocalReceipt& sale);
void tellPrinted(const QWidget* from, const LocalReceipt& sale);
/// The same for one of which nobody knows whether it came out. `text`: what is said of it until then, in the
/// notice of this key.
void offerReceipt(const QWidget* from, const Host& host, const LocalReceipt& sale, const QString& text,
                  const QString& key);
/// The last sale's.
void offerLastReceipt(const QWidget* from, const Host& host, const LocalReceipt& sale, const QString& text);
/// Whoever has turned to something else knew of the last sale.
void withdrawOffer(const QWidget* from);

}  // namespace zeq

#pragma once

#include <QString>

#include "app/checkout/checkout.h"

namespace zeq {

/// The tax service's own page on this PC.
QString eReceiptPageAddress();

QString refusalText(SaleFailureKind kind);
/// A receipt without a sale: the shop would pay its tax for nothing.
QString cancelThereText();
/// The reason, and that nothing was sold.
QString notSoldText(const QString& why);
/// The receipt was registered, but the sale couldn't be kept.
QString unkeptFilingText(bool withdrawn, bool isOrganisations = false);
QString eReceiptNotRunningText();
QString eReceiptNotActivatedText();
/// Receipts that the tax service never answered for.
QString unansweredReceiptsText(int count);
/// Another return of the same sale has been begun.
QString unfinishedReturnText();

}  // namespace zeq

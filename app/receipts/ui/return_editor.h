#pragma once

#include "app/receipts/returns.h"

class QWidget;

namespace zeq {

/// Takes goods of one sale back, after its own checks. The record; none: nothing came back.
Task<std::optional<SaleReturnRecord>> takeSaleBack(const QWidget* from, const Host& host, LocalReceipt sale);
/// Goes on with one that was left unfinished.
Task<> finishReturn(const QWidget* from, const Host& host, QString returnId);

}  // namespace zeq

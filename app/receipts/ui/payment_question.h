#pragma once

#include "app/admin/payment_request.h"

class QWidget;

namespace zeq {

/// Whether no order needs what was asked for, or has come.
bool isWithoutSale(const Host& host, const PaymentRequest& request);
/// "Буцаалт RT-0003 · 2026/12/31 09:05"
QString originOf(const PaymentRequest& request);

/// Has a person look whether the money of this request has come, or gone; or send back what has come and no
/// sale needs. As it stands afterwards: still waiting when they can't tell yet.
Task<PaymentRequest> askAboutPayment(const QWidget* from, const Host& host, PaymentRequest request);

/// Somebody who pays stands here: has it come? What hasn't waits until a person has looked for it.
Task<bool> hasMoneyCome(const QWidget* from, const Host& host, PaymentRequest request);

/// Takes money by phone for the current order until so much of it is here. False: it hasn't come, and the
/// person knows.
Task<bool> takeByPhone(const QWidget* from, const Host& host, PaymentMethod method, Tugriks amount);

}  // namespace zeq

#pragma once

#include "app/admin/payment_request.h"
#include "app/receipts/return_rules.h"

namespace zeq {

// What other features know of returns and kept receipts.

using ReturnOutcome = std::variant<SaleReturnRecord, ReturnRefusal>;

/// Takes goods back: the e-receipt follows, the server and the stock are told, and the money counts as given
/// back. All of it happens, or the refusal says that the money has to stay. It goes on when the screen that
/// asked for it has gone.
struct SaveReturnCommand : HostCommand<ReturnOutcome> {
    ReturnRequest request;
};
/// Goes on with a return that an earlier run of the program, or a missing answer, has left unfinished.
struct FinishReturnCommand : HostCommand<ReturnOutcome> {
    QString returnId;
};
/// The customer keeps the goods. Throws when the e-receipt has changed already.
struct GiveReturnUpChange : HostChange<> {
    QString returnId;
};

struct UnfinishedReturnsQuery : HostQuery<const Live<std::vector<UnfinishedReturn>>&> {};
/// The finished ones of a sale, newest first.
struct ReturnsOfSaleQuery : HostQuery<std::vector<SaleReturnRecord>> {
    QString saleId;
};

/// A portion of the finished ones, newest first.
struct ReturnsQuery : HostQuery<std::vector<SaleReturnRecord>> {
    ReturnsWanted wanted;
};
/// How many are finished.
struct ReturnCountQuery : HostQuery<const Live<int>&> {};

/// What a return does to the sale's e-receipt, or has done.
QString returnFilingText(ReturnFilingState state);

/// "Бэлэн мөнгө 2 500 ₮, QPay 3 000 ₮": what the customer gets.
QString refundsText(const SaleReturnRecord& record);

/// Returns that were begun earlier and are finished now: somebody has to hand out their money, and to be
/// told. Whoever tells empties it.
struct ResumedReturnsState : HostQuery<Observable<std::vector<SaleReturnRecord>>&> {};

/// Why nobody may take goods back now; none: whoever is signed in may.
std::optional<QString> returnsRefusal(const Host& host);

}  // namespace zeq

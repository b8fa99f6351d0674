/*
 * Gives tests a preview till that is ready to sell, and short ways to pay and to complete a sale.
 * SetUp starts both servers before open(), which puts their addresses into the till's place.
 * open() then starts the till, signs in with the preview PIN and opens the day, in that order.
 */
#pragma once

#include <QDir>

#include "app/core/data_folder.h"
#include "app/drawer/drawer_module.h"
#include "app/preview/preview.h"
#include "app/server/till_access.h"
#include "tests/receipts/returning_till.h"

namespace zeq {

/// A preview beside a server and a tax service that it is told of, with the owner signed in.
class PreviewTill : public ReturningTill {
  protected:
    void SetUp() override {
        server.start();
        taxService.start();
        open();
    }
    void open(const QString& business = {}) {
        // The earlier till is gone before the next is described and built, so two never run side
        // by side.
        till.reset();
        Till::Place place{memoryFolder(), u"shop"_s, server.url(), server.url() + u"/map/{z}/{x}/{y}.png"_s};
        place.taxService = {taxService.url(), {u"127.0.0.1"_s}};
        place.previewOf = business;
        till.emplace(place, windows);
        till->start();
        PinSignIn& signIn = till->access().pinSignIn();
        // The person is chosen before the digits are set, and the PIN is submitted last.
        signIn.preselectSignInPerson(*till->access().staffOffered());
        signIn.setPinDigits(previewPin);
        run(signIn.submitPinSignIn());
        ASSERT_TRUE(*till->access().signedIn());
        till->drawer().openDay(Tugriks());
    }
    CheckoutPayment inCash() {
        // The tender is exactly what is due under the current price rules, so no change arises.
        return {.tenders = {tender(PaymentKind::cash, priceOrder(*order(), priceRules(till->host())).due)}};
    }
    /// What the cashier reads; empty: sold.
    QString sell(const CheckoutPayment& payment) {
        // Priced by the same rules as inCash(), so the order must not change between the two
        // calls.
        const CompleteSaleCommand sale{{}, *order(), priceOrder(*order(), priceRules(till->host())), payment};
        const auto outcome = waitFor(till->host().carryOut(sale));
        const auto* refusal = std::get_if<SaleRefusal>(&outcome);
        return refusal ? refusal->text : QString();
    }
};

}  // namespace zeq

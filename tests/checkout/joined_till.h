/*
 * Starts a shop server and a tax service, opens a till on a temporary folder, joins it with a
 * code, waits for the first sync and signs a person in by PIN. Tests then work on the till through
 * its host, with helpers that find products and payment methods by what the catalog answers. The
 * order of these steps matters, since each needs the result of the one before.
 */
#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/sample/sample_business.h"
#include "app/server/till_access.h"
#include "app/shell/till.h"
#include "app/shell/window_channel.h"
#include "app/sync/sync.h"
#include "tests/checkout/selling_till.h"
#include "tests/shop/pos_api.h"
#include "tests/shop/shop_server.h"
#include "tests/support/flow.h"

namespace zeq {

/// The whole till, joined to the business's server and beside a tax service, with a cashier signed in.
class JoinedTill : public testing::Test {
  protected:
    // Members are destroyed in reverse order, so the till goes before the servers, folder, client
    // and windows it was given.
    shop::ShopServer server;
    shop::PosApi taxService;
    QTemporaryDir folder;
    /// How long the till waits for the tax service.
    HttpLimits taxLimits{.head = 5s, .body = 5s};
    std::shared_ptr<HttpClient> http = std::make_shared<HttpClient>();
    WindowChannel windows;
    std::optional<Till> till;

    void SetUp() override {
        server.start();
        taxService.start();
        openTill();
        // The join request may go out only once the sign-in has finished what it began at start.
        until([&] { return !till->access().signIn().state()->isBusy(); });
        run(till->access().signIn().sendJoinRequest(u"ZEQ-101"_s));
        run(till->access().signIn().checkJoinStatus());
        until([&] { return till->sync().summary()->caughtUpAt.has_value(); });
        signIn();
    }
    void signIn() {
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(u"staff-manager"_s));
        signIn.setPinDigits(u"2222"_s);
        run(signIn.submitPinSignIn());
        ASSERT_TRUE(*till->access().signedIn());
    }

    // Both servers must be running, as their addresses are read here. Calling it again replaces
    // the till with a new one on the same folder.
    void openTill() {
        till.reset();
        Till::Place place{folder.path(), {}, server.url(), folder.filePath(u"printers"_s)};
        place.taxService = {taxService.url(), {}, taxLimits};
        place.printerFolder = folder.path() + u"/printers"_s;
        place.http = http;
        till.emplace(place, windows);
        addPages();
        till->start();
    }
    /// Before the till starts; for tests with a window.
    virtual void addPages() {}

    // Gives a task without a result a value to return, so that waitFor can be used on it.
    static Task<Done> done(Task<> task) {
        co_await std::move(task);
        co_return Done{};
    }
    static void run(Task<> task) { waitFor(done(std::move(task))); }

    SaleOrderController& order() { return till->host().answer(CurrentOrderState{}); }
    void add(const char16_t* name, qint64 quantity) {
        for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
            if (product.name != QStringView(name)) continue;
            editOrder(order(), addProductToOrder, product);
            // Quantities are in thousandths: 3000 is three pieces, 750 would be three quarters of
            // one.
            editOrder(order(), setOrderLineQuantity, product.id, Thousandths(quantity));
            return;
        }
        FAIL() << "no such product";
    }
    PaymentTender tender(PaymentKind kind, Tugriks amount) {
        for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{})) {
            if (method.kind == kind)
                return {.methodId = method.id, .methodName = method.name, .kind = kind, .amount = amount};
        }
        return {};
    }
};

}  // namespace zeq

#pragma once

#include "app/admin/admin_module.h"
#include "app/admin/payment_request.h"
#include "app/catalog/catalog_states.h"
#include "app/checkout/checkout_module.h"
#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"
#include "app/database/rows/taxes.h"
#include "app/fiscal/merchant.h"
#include "app/inventory/inventory_reader.h"
#include "app/inventory/stock_journal.h"
#include "app/inventory/stock_levels.h"
#include "app/members/credit_journal.h"
#include "app/members/loyalty.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_module.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

/// The members' part of a till, played. Nobody owes more than 100 000 ₮ or spends points that aren't there.
struct PlayedMembers {
    explicit PlayedMembers(Database& database) : database(database) {}

    Database& database;
    std::map<QString, Tugriks> debts = {};
    Observable<Members> known;

    // The handlers keep `this`, so the object has to stay where it is once its module has been
    // handed out.
    TillModule module() {
        return {.id = u"customers"_s,
                .handlers = {
                    answers<MembersQuery>([this](auto&) -> auto& { return known; }),
                    answers<MemberQuery>([this](auto& query) { return known->find(query.memberId); }),
                    answers<MemberDebtsQuery>([this](auto&) { return debts; }),
                    answers<WarnAtCreditLimitQuery>([](auto&) { return true; }),
                    answers<MemberDebtQuery>([this](auto& query) { return debts[query.memberId]; }),
                    answers<CheckMemberCreditQuery>([this](auto& query) {
                        // The limit itself is still allowed: 80 000 owed and 20 000 more passes,
                        // one tugrik more needs the owner. A charge is written to the database
                        // only, so `debts` stays as the test set it.
                        const bool allowed = debts[query.memberId] + query.amount <= Tugriks(100'000);
                        return allowed ? std::nullopt : std::optional(LoanFailure::ownerRequired);
                    }),
                    writes<ChargeMemberCreditChange>(
                        [this](auto& change) { chargeMemberCredit(database, change); }),
                    writes<RedeemPointsChange>([this](auto& change) {
                        // Spending is adding a negative number; if the points don't suffice,
                        // nothing is written and the change reports a failure.
                        const bool enough = addPoints(change.memberId, -change.points);
                        return enough ? std::nullopt : std::optional(LoyaltyFailure::insufficientPoints);
                    }),
                    writes<AwardPointsChange>([this](auto& change) {
                        addPoints(change.memberId, change.points);
                        return std::optional<LoyaltyFailure>();
                    }),
                }};
    }
    /// They stand in the table of counters.
    bool addPoints(const QString& memberId, qint64 points) {
        const auto row = database.find<LocalSequenceRow>(memberId);
        // A member without a row has 0 points. From 500, -300 stores 200 and returns true; another
        // -300 would make -100, so the row keeps 200 and the answer is false.
        const qint64 sum = (row ? row->value : 0) + points;
        if (sum >= 0) database.put(LocalSequenceRow{memberId, sum});
        return sum >= 0;
    }
};

/// A till of a small café that sells.
class SellingTill {
  public:
    /// `more`: features that the test plays.
    explicit SellingTill(const QString& file = u":memory:"_s, std::vector<TillModule> more = {})
        : database(file),
          catalog(database),
          admin(database),
          storages(database, [](Database& from) { return readStorages(from, u"branch"_s); }),
          sale(database, host),
          checkout(database, host) {
        // `part` is a copy, since the elements of an initializer list are const and can't be moved
        // from. The test's own modules come first in the list.
        for (auto part :
             {admin.modules(), {sale.module(), checkout.module(), records(), stock(), members.module()}})
            std::move(part.begin(), part.end(), std::back_inserter(more));
        // Last of all, when everything that the handlers refer to has been built.
        host.start(std::move(more));
    }

    // The constructor doesn't do this, so a test can look at an empty till or fill it differently.
    // The ids given here appear in the expected texts of the tests.
    void fill() {
        database.transaction([&] {
            database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"tenant"_s});
            database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"branch"_s});
            database.put(MirrorBranchRow{.id = u"branch"_s, .name = u"Төв салбар"_s, .active = true});
            database.put(MirrorStorageRow{
                .id = u"storage"_s, .branchId = u"branch"_s, .isDefault = true, .active = true});
            // Rates are fractions with 1 on top: 1/10 is 10 %, 1/100 is 1 %.
            addTax(u"vat"_s, u"VAT"_s, 10);
            addTax(u"city"_s, u"CITY"_s, 100);
            addProduct(u"tea"_s, 2500, {.taxCategoryId = u"vat"_s, .trackStock = true});
            addProduct(u"cheese"_s, 19900, {.taxCategoryId = u"vat"_s, .unit = u"kg"_s, .trackStock = true});
            addProduct(u"wine"_s, 45000,
                       {.taxCategoryId = u"vat"_s, .trackStock = true, .cityTaxCategoryId = u"city"_s});
            // The one product here without taxes and without stock, for sales that need neither.
            addProduct(u"haircut"_s, 30000, {.kind = u"service"_s});
        });
    }
    // The category and its rule share one id, and the tax is part of the price.
    void addTax(const QString& id, const QString& code, qint64 denominator) {
        database.put(MirrorTaxCategoryRow{.id = id, .code = code, .name = code, .active = true});
        database.put(MirrorTaxRuleRow{.id = id,
                                      .taxCategoryId = id,
                                      .rateNumerator = 1,
                                      .rateDenominator = denominator,
                                      .inclusive = true});
    }
    void addProduct(const QString& id, qint64 price, MirrorProductRow row) {
        // `row` brings only what is special about a product. Id, SKU and name become the same
        // word; kind and unit get defaults when empty; price, currency and active are set in any
        // case.
        row.id = row.sku = row.name = id;
        if (row.kind.isEmpty()) row.kind = u"good"_s;
        if (row.unit.isEmpty()) row.unit = u"pcs"_s;
        row.priceAmount = price;
        row.priceCurrency = u"MNT"_s;
        row.active = true;
        database.put(row);
    }

    SaleOrderController& order() { return host.answer(CurrentOrderState{}); }
    void add(const QString& productId, qint64 quantity = 1000) {
        const Product* product = catalog.products->find(productId);
        // The product has to be in the catalogue already, as the pointer is used unchecked. The
        // second edit sets the quantity of the line, it doesn't add to it.
        editOrder(order(), addProductToOrder, *product);
        editOrder(order(), setOrderLineQuantity, productId, Thousandths(quantity));
    }
    // The rules are asked through the host, so the price follows the catalogue, taxes and policy
    // in the database at this moment.
    SaleTotals price() { return priceOrder(*order(), priceRules(host)); }
    /// The current order, paid like this.
    CompleteSaleCommand settled(CheckoutPayment payment) {
        // Order and totals are copied as they are now; after another edit a new command is needed.
        return {{}, *order(), price(), std::move(payment)};
    }
    // Received equals amount, so there is no change. The kind is left at its default, which is
    // cash.
    static PaymentTender cash(Tugriks amount) {
        return {.methodId = u"cash"_s, .methodName = u"Бэлэн мөнгө"_s, .amount = amount, .received = amount};
    }

    // Members are built in the order of these lines and go in reverse. The database comes first
    // because nearly all the others take it, and `members` stands before the modules that may ask
    // for it.
    Database database;
    Host host;
    CatalogStates catalog;
    AdminModule admin;
    Live<std::vector<Storage>> storages;
    Live<FiscalTerminalSettings> filing{database, loadFiscalTerminalSettings};
    // The person signed in; receipts carry this name and not that of the owner whom
    // CurrentActorQuery gives.
    Observable<std::optional<StaffAccess>> staff{
        StaffAccess{.staffId = u"saraa"_s, .displayName = u"Сараа"_s}};
    PlayedMembers members{database};
    SaleModule sale;
    CheckoutModule checkout;

  private:
    // `-> auto&` hands out the live object itself; without it a lambda would return a copy. The
    // two writes for payment requests and tables are accepted and do nothing.
    TillModule records() {
        return {.id = u"catalog"_s,
                .handlers = {
                    answers<CatalogProductsQuery>([this](auto&) -> auto& { return catalog.products; }),
                    answers<CatalogCategoriesQuery>([this](auto&) -> auto& { return catalog.categories; }),
                    answers<GoodsIndexQuery>([this](auto&) -> auto& { return catalog.goodsIndex; }),
                    answers<ActiveDiscountsQuery>([this](auto&) -> auto& { return catalog.activeDiscounts; }),
                    answers<TaxCategoriesQuery>([this](auto&) -> auto& { return catalog.taxCategories; }),
                    answers<TaxPriceModeQuery>([this](auto&) -> auto& { return catalog.taxPriceMode; }),
                    answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return filing; }),
                    writes<SetPaymentRequestsDetailChange>([](auto&) {}),
                    writes<ReleasePaidTableChange>([](auto&) {}),
                    answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                    answers<CurrentActorQuery>([](auto&) {
                        return CurrentActor{ActorKind::owner, u"Эзэмшигч"_s};
                    }),
                }};
    }

    // The list of movements is always empty here, even after a sale. recordSaleStock() does write
    // them, so a test reads them from the database.
    TillModule stock() {
        return {
            .id = u"stock"_s,
            .handlers = {
                answers<StockMovementsQuery>([](auto&) { return std::vector<StockMovement>(); }),
                answers<StoragesQuery>([this](auto&) -> auto& { return storages; }),
                answers<StockOfItemsQuery>([this](auto& query) {
                    // Built anew for each query, so it starts from the database as it is then.
                    return StockLevels(database).ofItems(query.storageId, query.itemIds);
                }),
                writes<RecordSaleStockChange>([this](auto& change) { recordSaleStock(database, change); }),
            }};
    }
};

}  // namespace zeq

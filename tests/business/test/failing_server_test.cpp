#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/inventory/inventory_module.h"
#include "app/sale/order_edits.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// What comes in place of the server's answer.
struct Obstacle {
    const char* name;
    /// 0: nothing comes.
    int status;
    const char* body = "";

    friend std::ostream& operator<<(std::ostream& out, const Obstacle& obstacle) {
        return out << obstacle.name;
    }
};

constexpr const char* page = "<html><body>Access denied</body></html>";
constexpr Obstacle obstacles[]{
    {"no answer", 0},
    {"a line that is cut", -1},
    {"a page for an answer", 200, page},
    {"400", 400, R"({"error":{"code":"sync.malformed"}})"},
    {"401", 401, page},
    {"a firewall's page", 403, page},
    {"404", 404},
    {"409", 409, R"({"error":{"code":"sync.conflict"}})"},
    {"413", 413, page},
    {"500", 500},
    {"502", 502, page},
    {"503", 503},
    {"504", 504},
};

std::optional<HttpAnswer> answerOf(const Obstacle& obstacle) {
    if (obstacle.status < 0) throw HttpFailure(u"socket"_s, u"closed"_s);
    return HttpAnswer{obstacle.status, {{"Retry-After", "3600"}}, obstacle.body};
}

/// After an update the server, or what stands before it, can't take one kind of change, and takes all else.
class FailingServer : public testing::TestWithParam<Obstacle> {
  protected:
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 1, 7};
    PlayedTill& till = *business.tills()[0];
    QRandomGenerator random{quint32(qEnvironmentVariableIntValue("ZEQ_FAILING_SEED"))};
    int changes = 0;

    /// Of prices only, or of anything.
    void change(bool isPrice) {
        ++changes;
        const ProductList& products = *till->host().answer(CatalogProductsQuery{});
        const auto& categories = *till->host().answer(CatalogCategoriesQuery{});
        const QString name = u"Шинэ %1"_s.arg(changes);
        switch (isPrice ? 0 : random.bounded(6)) {
            case 0: {
                Product product = *std::next(products.begin(), random.bounded(int(products.size())));
                product.price = Tugriks(1000 + changes);
                return void(till->catalog().products().save(product));
            }
            case 1: {
                ProductCategory category = categories[size_t(random.bounded(int(categories.size())))];
                category.name = name;
                return void(till->catalog().writer().save(category));
            }
            case 2: {
                Tag tag = till->catalog().states().tags->front();
                tag.name = name;
                return void(till->catalog().writer().save(tag));
            }
            case 3: {
                Supplier supplier = till->host().answer(SuppliersQuery{})->front();
                supplier.name = name;
                EXPECT_EQ(till->inventory().places().save(supplier), std::nullopt);
                return;
            }
            case 4: {
                DiningTable table = till->tables().open().tables()->front();
                table.name = name;
                EXPECT_EQ(till->tables().store().save(table), std::nullopt);
                return;
            }
            default: {
                Storage storage = till->host().answer(StoragesQuery{})->front();
                storage.name = name;
                EXPECT_EQ(till->inventory().places().save(storage), std::nullopt);
            }
        }
    }
    void sell() {
        ASSERT_FALSE(editOrder(till.order(), addProductToOrder, till.product(sampleId(u"product-Латте"_s))));
        const SaleOutcome sale = till.sell();
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(sale));
    }
    /// Sales that have reached the server whole.
    size_t arrived() {
        const auto& orders = business.book().rows(u".order"_s);
        return size_t(std::ranges::count_if(
            orders, [](const auto& order) { return order.second.value("state", "") == "completed"; }));
    }

    void playAnHour(bool isOnlyPrices, int count) {
        till.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business.synchronise();
        const char* barred = isOnlyPrices ? "/catalog/products/" : "\"method\":\"PUT\"";
        till.line().firewall = [barred](const HttpCall& call) {
            const bool isBarred = call.url.path() == u"/v1/sync/push" && call.body.contains(barred);
            return isBarred ? answerOf(GetParam()) : std::nullopt;
        };
        for (int number = 0; number < count; ++number)
            change(isOnlyPrices);
        const int minutes = std::max(15, qEnvironmentVariableIntValue("ZEQ_FAILING_MINUTES"));
        const Instant start = now();
        milliseconds longest = 0ms;
        size_t sold = 0;
        while (now() - start < minutes * 1min) {
            sell();
            ++sold;
            const Instant soldAt = now();
            while (arrived() < sold && now() - soldAt < 10min)
                business.pass(10s);
            longest = std::max(longest, now() - soldAt);
            ASSERT_EQ(arrived(), sold) << "after " << (now() - start) / 1min << " minutes";
            if (random.bounded(3) == 0) change(isOnlyPrices);
            business.pass(std::chrono::seconds(random.bounded(240)));
        }
        // Whoever says nothing takes fifteen seconds to do so, each time: while the first batch is halved,
        // and twice for each of six kinds. A price goes only behind a pull, so that one fails after the
        // other.
        EXPECT_LE(longest / 1s, GetParam().status == 0 ? 400 : 120);
        const auto refusals = readRefusals(till.database());
        EXPECT_FALSE(refusals.empty()) << "it is said what doesn't go";
        for (const RefusedOperation& refusal : refusals)
            EXPECT_FALSE(refusal.subject.isEmpty());

        till.line().firewall = {};
        business.pass(15min);
        EXPECT_EQ(till->sync().summary()->pending, 0);
        EXPECT_TRUE(readRefusals(till.database()).empty());
    }
};

TEST_P(FailingServer, AtPricesHoldsUpNoSale) {
    playAnHour(true, 6);
}

TEST_P(FailingServer, AtEveryChangeHoldsUpNoSale) {
    playAnHour(false, 30);
}

INSTANTIATE_TEST_SUITE_P(Answers, FailingServer, testing::ValuesIn(obstacles),
                         [](const auto& info) { return "Case" + std::to_string(info.index); });

}  // namespace
}  // namespace zeq

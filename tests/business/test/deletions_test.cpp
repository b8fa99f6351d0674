#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Three people mark their goods and delete what they marked them with, while the server fails at one kind of
/// change after the other.
class Deletions : public testing::Test {
  protected:
    void work(PlayedTill& till) {
        std::vector<QString>& tags = tags_[till.number()];
        if (!tags.empty() && random_.bounded(3) == 0) {
            const size_t place = random_.bounded(quint32(tags.size()));
            till->catalog().writer().deleteTag(tags[place]);
            tags.erase(tags.begin() + qsizetype(place));
            return;
        }
        const ProductList& products = *till->host().answer(CatalogProductsQuery{});
        Product product = *std::next(products.begin(), till.number() * 3 + random_.bounded(3));
        product.price = Tugriks(1000 + ++changes_);
        if (random_.bounded(2) == 0)
            tags.push_back(till->catalog().writer().save(Tag{{}, u"Шинэ %1"_s.arg(changes_)}).id);
        if (!tags.empty()) product.tagIds = {tags.back()};
        till->catalog().products().save(product);
    }
    void failAtAnother() {
        static constexpr const char* kinds[]{"/catalog/products/", "/catalog/tags\"", "\"method\":\"PUT\"",
                                             nullptr};
        const char* barred = kinds[random_.bounded(quint32(std::size(kinds)))];
        for (const auto& till : business_.tills()) {
            till->line().firewall = [barred](const HttpCall& call) -> std::optional<HttpAnswer> {
                const bool isBarred =
                    barred && call.url.path() == u"/v1/sync/push" && call.body.contains(barred);
                if (isBarred) return HttpAnswer{500, {}, {}};
                return std::nullopt;
            };
        }
    }

    PlayedBusiness business_{startOfDay(QDate(2026, 5, 1)) + 9h, 3, 7};
    QRandomGenerator random_{quint32(qEnvironmentVariableIntValue("ZEQ_FAILING_SEED"))};
    /// By till, those that it has made.
    std::map<int, std::vector<QString>> tags_;
    int changes_ = 0;
};

TEST_F(Deletions, LeaveNothingThatNamesWhatIsGone) {
    for (const auto& till : business_.tills())
        till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    business_.synchronise();
    const int minutes = std::max(60, qEnvironmentVariableIntValue("ZEQ_FAILING_MINUTES"));
    for (int minute = 0; minute < minutes; ++minute) {
        if (minute % 10 == 0) failAtAnother();
        work(*business_.tills()[size_t(random_.bounded(3))]);
        business_.pass(std::chrono::seconds(random_.bounded(120)));
    }
    for (const auto& till : business_.tills())
        till->line().firewall = {};
    business_.pass(15min);
    business_.synchronise();
    for (const auto& [id, product] : business_.book().rows(u"product"_s)) {
        for (const Json& tag : product["tag_ids"])
            EXPECT_TRUE(business_.book().rows(u"tag"_s).contains(tag.get<QString>())) << id.toStdString();
    }
    for (const auto& till : business_.tills()) {
        EXPECT_EQ((*till)->sync().summary()->pending, 0);
        for (const RefusedOperation& refusal : readRefusals(till->database()))
            ADD_FAILURE() << refusal.record.payload.toStdString() << refusal.record.reasonCode->toStdString();
    }
}

}  // namespace
}  // namespace zeq

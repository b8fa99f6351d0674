#include <gtest/gtest.h>

#include "app/catalog/catalog_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two people change the same product, and both tills send at the same moment. Each pair meets another half
/// of that moment.
class PairsOfChanges : public testing::Test {
  protected:
    PairsOfChanges() {
        for (const auto& till : business_.tills())
            till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business_.synchronise();
    }

    const quint32 seed_ = quint32(qEnvironmentVariableIntValue("ZEQ_PAIRS_SEED"));
    PlayedBusiness business_{startOfDay(QDate(2026, 5, 4)) + 9h, 2, 7 + seed_};
    QRandomGenerator random_{seed_};
    const QString cola_ = sampleId(u"product-Кола 0.5 л"_s);
};

TEST_F(PairsOfChanges, ACodeOutlivesAnothersChangeOfItsProduct) {
    const int pairs = std::max(10, qEnvironmentVariableIntValue("ZEQ_PAIRS"));
    for (int pair = 0; pair < pairs && !HasFailure(); ++pair) {
        SCOPED_TRACE(pair);
        PlayedTill &one = *business_.tills()[size_t(pair % 2)],
                   &other = *business_.tills()[size_t(1 - pair % 2)];
        const QString code = u"2099%1"_s.arg(100'000 + pair);
        one->catalog().addBarcodes({{cola_, code}});
        Product dearer = other.product(cola_);
        dearer.price = Tugriks(3000 + pair);
        other->catalog().products().save(dearer);
        other->sync().pull().start();
        business_.pass(milliseconds(random_.bounded(400)));
        one->sync().push().start();
        business_.pass(10s);
        business_.synchronise();
        for (const auto& till : business_.tills()) {
            EXPECT_TRUE(till->product(cola_).barcodes.contains(code)) << till->number();
            EXPECT_EQ(till->product(cola_).price, dearer.price) << till->number();
            EXPECT_TRUE(readRefusals(till->database()).empty());
        }
    }
}

}  // namespace
}  // namespace zeq

/*
 * Puts rules into a database in memory, moves a clock by hand and checks what CatalogStates then
 * says about discounts, tax rates and whether prices contain tax. The states are read straight
 * after a change of the clock or the tables, so they have to reckon with the present moment. Where
 * a watcher is to be told of a change, the clock is advanced and settle() run before counting. Tax
 * codes are read from the database without any states.
 */
#include <gmock/gmock.h>

#include "app/catalog/catalog_states.h"
#include "app/catalog/tax_reader.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Twelve hours before midnight by local time and twenty before midnight in UTC, so a day reckoned
// in the wrong zone shows.
const Instant noon = *parseIso(u"2026-05-01T12:00:00+08:00"_s);

class CatalogStatesTest : public testing::Test {
  protected:
    // Stands before the states, so it already shows noon when they are built.
    ManualClock clock{noon};
    Database database{u":memory:"_s};
    CatalogStates states{database};

    void addDiscount(const QString& id, std::optional<QString> startsOn, std::optional<QString> endsOn,
                     qint64 precedence = 0) {
        MirrorDiscountRuleRow row{id, id, u"percent"_s, BasisPoints(1000)};
        row.targetType = u"all"_s;
        row.active = true;
        row.precedence = precedence;
        row.startsOn = startsOn;
        row.endsOn = endsOn;
        database.put(row);
    }
    QStringList discounts() {
        QStringList ids;
        for (const DiscountRule& rule : states.activeDiscounts->rules)
            ids.push_back(rule.id);
        return ids;
    }
};

TEST_F(CatalogStatesTest, DiscountsBeginAtMidnightInUlaanbaatarAndStayForWhatWasOrderedBefore) {
    addDiscount(u"until today"_s, {}, u"2026-05-01"_s, 2);
    addDiscount(u"from tomorrow"_s, u"2026-05-02"_s, {});
    addDiscount(u"always"_s, {}, {}, 1);
    // The last day counts as a whole, and the lower precedence comes first: 1 before 2.
    EXPECT_THAT(discounts(), ElementsAre(u"always"_s, u"until today"_s));
    int changes = 0;
    const Watch watch = states.activeDiscounts.watch([&] { ++changes; });
    clock.advance(12h - 1ms);
    settle();
    EXPECT_EQ(changes, 0);
    clock.advance(1ms);
    settle();
    EXPECT_EQ(changes, 1);
    // The new one has precedence 0 and so leads.
    EXPECT_THAT(discounts(), ElementsAre(u"from tomorrow"_s, u"always"_s, u"until today"_s));
}

TEST_F(CatalogStatesTest, DiscountsAreRightAfterThePcSleptOrItsClockWasSetBack) {
    addDiscount(u"tomorrow"_s, u"2026-05-02"_s, u"2026-05-02"_s);
    EXPECT_THAT(discounts(), IsEmpty());
    clock.set(noon + 24h);  // without ringing any alarm
    EXPECT_THAT(discounts(), ElementsAre(u"tomorrow"_s));
    clock.set(noon);
    EXPECT_THAT(discounts(), IsEmpty());
}

TEST_F(CatalogStatesTest, TaxRatesFollowTheRuleInForce) {
    for (const char16_t* id : {u"a", u"b", u"c", u"d", u"e"}) {
        const QString text = QString::fromUtf16(id);
        database.put(MirrorTaxCategoryRow{text, text, text});
    }
    // Rates are rounded to basis points: 1/3 gives 3333, and 2/3, which is 6666.67, gives 6667.
    database.put(taxRuleRow(u"a"_s, 1, 3));
    database.put(taxRuleRow(u"b"_s, 2, 3));
    database.put(taxRuleRow(u"c"_s, 1, 0));                    // no rate at all
    database.put(taxRuleRow(u"d"_s, 1, 10, noon - 2h, noon));  // has just ended
    // At noon the rules from 10:00 and 11:00 are both in force and the later gives 1/20, or 500;
    // from 13:00 on it is 1/5, or 2000.
    database.put(taxRuleRow(u"e"_s, 1, 10, noon - 2h));
    database.put(taxRuleRow(u"e"_s, 1, 20, noon - 1h));  // the later one
    database.put(taxRuleRow(u"e"_s, 1, 5, noon + 1h));
    const auto rates = [&] {
        QStringList texts;
        for (const TaxCategory& tax : *states.taxCategories)
            texts.push_back(tax.id + u' ' + QString::number(tax.rate.value));
        return texts;
    };
    EXPECT_THAT(rates(), ElementsAre(u"a 3333"_s, u"b 6667"_s, u"e 500"_s));
    clock.advance(1h);
    EXPECT_THAT(rates(), ElementsAre(u"a 3333"_s, u"b 6667"_s, u"e 2000"_s));
}

TEST_F(CatalogStatesTest, PricesContainTaxesUnlessARuleInForceSaysOtherwise) {
    EXPECT_EQ(*states.taxPriceMode, TaxPriceMode::included);
    database.put(taxRuleRow(u"vat"_s, 1, 10));
    // One rule in force that isn't inclusive is enough, though the one for VAT still is.
    database.put(taxRuleRow(u"city"_s, 1, 100, noon + 1h, {}, false));
    EXPECT_EQ(*states.taxPriceMode, TaxPriceMode::included);
    clock.advance(1h);
    EXPECT_EQ(*states.taxPriceMode, TaxPriceMode::added);
}

TEST(TaxCodes, AreInCapitalsAndUnknownIdsAbsent) {
    Database database(u":memory:"_s);
    database.put(MirrorTaxCategoryRow{u"1"_s, u"City"_s, u"НХАТ"_s});
    EXPECT_EQ(readTaxCodes(database, {u"1"_s, u"2"_s}), (QHash<QString, QString>{{u"1"_s, u"CITY"_s}}));
}

}  // namespace
}  // namespace zeq

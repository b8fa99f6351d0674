/*
 * Checks the way from the server's feed to the rows of the mirror tables. Sample records get a few
 * members changed and go either alone through readEntity or wrapped in a page through
 * parseSyncPullPage. The page tests show two grades of error: a wrong change is marked in its own
 * place, while a wrong frame throws and gives up the page.
 */
#include "app/sync/entity_formats.h"

#include <gtest/gtest.h>

#include "app/database/mirrors.h"
#include "app/sync/sync_page.h"
#include "tests/sync/feed.h"

namespace zeq {
namespace {

// The kind has to be a known one, since the result of the lookup is dereferenced unchecked. A null
// in members makes that member missing.
Json read(const QString& kind, const Json& members = Json::object()) {
    return readEntity(*findEntityFormat(kind), feed::with(feed::sample(kind), members));
}

// The samples leave optional members out, so this also shows that those still get a key in the
// row, be it with a default or with null.
TEST(EntityFormats, EachFillsEveryColumnOfItsTable) {
    EXPECT_EQ(entityFormats().size(), mirrors().size());
    for (const EntityFormat& format : entityFormats()) {
        const Json row = read(QString::fromUtf8(format.kind));
        size_t filled = 0;
        for (const Column& column : format.table->columns()) {
            // The row mustn't hold this column at all: were it there, the size check below would
            // fail.
            if (qstrcmp(column.name, "generation") == 0) continue;
            EXPECT_TRUE(row.contains(column.name)) << format.kind << '.' << column.name;
            if (!column.type->nullable) {
                EXPECT_FALSE(row[column.name].is_null()) << format.kind << '.' << column.name;
            }
            ++filled;
        }
        // Catches the opposite mistake, a value written under a name that is no column of the
        // table.
        EXPECT_EQ(row.size(), filled) << format.kind;
    }
}

TEST(EntityFormats, ValuesAreStoredAsTheTablesWantThem) {
    struct Case {
        const char* kind;
        Json members;
        const char* column;
        Json stored;
    };
    // Times become whole UTC seconds: the sample's 08:00:00.250+08:00 on 1 May 2024 gives
    // 1714521600. Without an offset a time counts as UTC+8, so 1 January 2024 gives 1704038400,
    // which is 28800 before midnight UTC. Quantities are kept in millionths, "-0.5" as -500000. In
    // the goods receipt the unknown member is dropped and a cost sent as text is stored as 0.
    const Case cases[]{
        {"product", {}, "sku", ""},
        {"product", {}, "tax_category_id", ""},
        {"product", {}, "excise_stamp_required", false},
        {"product", {}, "tag_ids", "[]"},
        {"product", {{"tag_ids", {"a", "b"}}}, "tag_ids", R"(["a","b"])"},
        {"product", {{"price_amount", 5.0}}, "price_amount", 5},
        {"product", {}, "server_updated_at", 1714521600},
        {"branch", {{"location_latitude", 47.9}}, "location_latitude", "47.900000"},
        {"branch", {{"location_latitude", "47.9"}}, "location_latitude", "47.9"},
        {"tax_rule", {}, "effective_from", 1704038400},
        {"tax_rule", {{"effective_from", "2024-01-01T00:00:00"}}, "effective_from", 1704038400},
        {"stock", {}, "quantity_micro", 5000000},
        {"stock", {{"quantity", "-0.5"}}, "quantity_micro", -500000},
        {"discount_rule", {}, "target_type", "all"},
        {"open_table_order", {}, "lines", R"([{"name":"Латте","price":1.5}])"},
        {"order_number", {}, "business_date", "2024-05-01"},
        {"goods_receipt",
         {},
         "lines",
         R"([{"product_id":"p1","quantity_received":"2.5","unit_cost_amount":0}])"},
        {"transfer",
         {},
         "lines",
         R"([{"product_id":"p1","quantity_requested":"0","quantity_dispatched":"0","quantity_received":"0",)"
         R"("discrepancy_note":""}])"},
    };
    // An empty {} among the cases is a null value without members to walk over, so such a case
    // reads the sample unchanged.
    for (const Case& c : cases)
        EXPECT_EQ(read(QString::fromUtf8(c.kind), c.members)[c.column], c.stored)
            << c.kind << '.' << c.column;
}

TEST(EntityFormats, TheFirstWrongMemberIsNamed) {
    struct Case {
        const char* kind;
        Json members;
        const char* path;
    };
    // Where two members are wrong, the one read first is named: a bad lines wins over an absent
    // table_id. Limits are tried just past the edge: seven decimals where millionths have six, a
    // rate of 101 over 100, a time that in UTC falls into the year 10000. A member missing from a
    // transfer line is named by kind and member, without the lines.
    const Case cases[]{
        {"branch", {{"sales_channels", {1}}}, "branch.sales_channels"},
        {"branch", {{"sales_channels", nullptr}}, "branch.sales_channels"},
        {"product", {{"version", "3"}, {"name", 12}}, "product.name"},
        {"product", {{"active", 1}}, "product.active"},
        {"stock", {{"quantity", 5}}, "stock.quantity"},
        {"stock", {{"quantity", "0.1234567"}}, "stock.quantity"},
        {"tax_rule", {{"effective_from", "yesterday"}}, "tax_rule.effective_from"},
        {"tax_rule", {{"effective_from", "9999-12-31T23:00:00-14:00"}}, "tax_rule.effective_from"},
        {"tax_rule", {{"rate_numerator", -1}}, "tax_rule.rate_numerator"},
        {"tax_rule", {{"rate_numerator", 101}}, "tax_rule.rate_numerator"},
        {"booking_resource", {{"kind", "car"}}, "booking_resource.kind"},
        {"kitchen_route", {{"category_id", nullptr}, {"station", 1}}, "kitchen_route.category_id"},
        {"branch_hours", {{"weekday", 7}}, "branch_hours.weekday"},
        {"transfer", {{"lines", {"p1"}}}, "transfer.lines"},
        {"transfer", {{"lines", {{{"quantity_requested", 1}}}}}, "transfer.product_id"},
        {"open_table_order", {{"lines", "none"}, {"table_id", nullptr}}, "open_table_order.lines"},
    };
    for (const Case& c : cases) {
        try {
            read(QString::fromUtf8(c.kind), c.members);
            ADD_FAILURE() << c.path;
        } catch (const FeedFormatException& error) {
            EXPECT_EQ(error.path(), QString::fromUtf8(c.path));
        }
    }
}

TEST(SyncPage, AWrongRecordIsLeftOutAndNamed) {
    const Json good = feed::insert(u"product"_s, feed::sample(u"product"_s));
    const Json nameless = feed::with(feed::sample(u"product"_s), {{"name", nullptr}});
    struct Case {
        Json change;
        const char* malformed;
    };
    // The text says what is wrong and then gives the entity_id, if a usable one was found. The
    // record itself says p1, so an entity_id of p2 contradicts it.
    const Case cases[]{
        {5, "change"},
        {feed::with(good, {{"op", "move"}}), "op p1"},
        {feed::with(good, {{"seq", 1.5}}), "seq p1"},
        {feed::with(good, {{"seq", "1"}}), "seq p1"},
        {feed::with(good, {{"entity_type", ""}}), "entity_type"},
        {feed::with(good, {{"entity_id", 7}}), "entity_id"},
        {feed::with(good, {{"entity", "p1"}}), "entity p1"},
        {feed::with(good, {{"entity_id", "p2"}}), "product.id p2"},
        {feed::insert(u"product"_s, nameless), "product.name p1"},
    };
    for (const Case& c : cases) {
        // The good change stands after the wrong one, so its empty mark proves that reading went
        // on past the fault.
        const SyncPullPage page = parseSyncPullPage(feed::page({c.change, good}));
        EXPECT_EQ(page.changes.at(0).malformed, QString::fromUtf8(c.malformed));
        EXPECT_EQ(page.changes.at(1).malformed, QString());
    }
}

TEST(SyncPage, AWrongFrameCostsThePage) {
    // The null takes changes out of the frame, so that case is an absent list. In the last one a 1
    // doesn't pass for true.
    const std::pair<Json, const char*> cases[]{
        {Json::array(), ""},
        {feed::with(feed::page({}), {{"changes", nullptr}}), "changes"},
        {feed::page({}, u""_s), "next_cursor"},
        {feed::with(feed::page({}), {{"has_more", 1}}), "has_more"},
    };
    for (const auto& [page, path] : cases) {
        try {
            parseSyncPullPage(page);
            ADD_FAILURE() << path;
        } catch (const FeedFormatException& error) {
            EXPECT_EQ(error.path(), QString::fromUtf8(path));
        }
    }
}

TEST(SyncPage, AShopNameIsTrimmedAndNeverAFault) {
    // A number as the name gives an empty name, where a number as has_more would throw.
    const auto nameIn = [](const Json& name) {
        return parseSyncPullPage(feed::with(feed::page({}), {{"shop_name", name}})).shopName;
    };
    EXPECT_EQ(nameIn("  Номин кафе "), u"Номин кафе"_s);
    EXPECT_EQ(nameIn("   "), QString());
    EXPECT_EQ(nameIn(5), QString());
}

}  // namespace
}  // namespace zeq

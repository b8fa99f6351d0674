/*
 * Checks that each change by the catalogue's writer has two matching halves: the row in the local
 * database, which changes at once, and the write that waits in the queue for the server. The tests
 * save, change and delete through the writer, then read the rows back and compare the queued body,
 * path or method with what the server expects.
 */
#include "app/catalog/catalog_writer.h"

#include <gtest/gtest.h>

#include "app/catalog/catalog_reader.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

class CatalogWriterTest : public testing::Test {
  protected:
    Office office;
    Database& database = office.database;
    CatalogWriter writer{database, office.client()};
    // Gives a copy of the newest write, so something must have been queued before. It has to be
    // asked again after each change.
    Json lastWrite() { return office.queued().back(); }
};

TEST_F(CatalogWriterTest, ADeletedTagLeavesItsProductsAtOnce) {
    const Tag tag = writer.save(Tag{{}, u"Шинэ"_s});
    // The third product's tag is the deleted id with a 0 behind it. A search for the bare id in
    // the stored text would wrongly hit it too.
    for (const auto& [id, tags] :
         {std::pair(u"a"_s, QStringList{tag.id, u"hot"_s}), {u"b"_s, {tag.id}}, {u"c"_s, {tag.id + u'0'}}}) {
        MirrorProductRow row = productRow(id);
        row.tagIds = jsonText(tags);
        database.put(row);
    }
    writer.deleteTag(tag.id);
    EXPECT_EQ(lastWrite()["method"], "DELETE");
    EXPECT_FALSE(lastWrite().contains("body"));
    // One write names the tag and the products that lost it. The third product isn't among them.
    EXPECT_EQ(office.touched(), u"tag %1, product a, product b"_s.arg(tag.id));
    EXPECT_TRUE(readTags(database).empty());
    EXPECT_EQ(database.find<MirrorProductRow>(u"a"_s)->tagIds, u"[\"hot\"]"_s);
    EXPECT_EQ(database.find<MirrorProductRow>(u"b"_s)->tagIds, u"[]"_s);
    EXPECT_EQ(database.find<MirrorProductRow>(u"c"_s)->tagIds, jsonText(Json{tag.id + u'0'}));
}

TEST_F(CatalogWriterTest, DiscountRulesGoOutAsTheServerReadsThemAndComeBackAsTheyWere) {
    DiscountRule rule{.name = u"Өглөө"_s,
                      .value = 1250,
                      .target = DiscountTarget::categories,
                      .targetIds = {u"tea"_s},
                      .precedence = 2,
                      .exclusive = true,
                      .startsOn = QDate(2026, 5, 1)};
    // The writer gives the id. It is taken over here, so that the later saves change this rule and
    // don't add another.
    rule.id = writer.save(rule).id;
    EXPECT_EQ(
        jsonText(lastWrite()["body"]),
        u"{\"id\":\"%1\",\"name\":\"Өглөө\",\"kind\":\"percent\",\"percent_bp\":1250,\"amount_minor\":null,"
        "\"currency\":null,\"target_type\":\"category\",\"target_ids\":[\"tea\"],\"precedence\":2,"
        "\"exclusive\":true,\"active\":true,\"starts_on\":\"2026-05-01\",\"ends_on\":null}"_s.arg(rule.id));
    EXPECT_EQ(readDiscountRules(database), std::vector{rule});

    // The same 1250 now counts as an amount and goes out as amount_minor. As a percentage it was
    // 12.5 %, in basis points.
    rule.kind = DiscountKind::amount;
    rule.target = DiscountTarget::all;  // its old targets no longer count
    writer.save(rule);
    EXPECT_EQ(lastWrite()["path"], "/catalog/discount-rules/" + rule.id.toStdString());
    EXPECT_EQ(lastWrite()["body"]["amount_minor"], 1250);
    EXPECT_EQ(lastWrite()["body"]["target_ids"], Json::array());
    EXPECT_EQ(database.find<MirrorDiscountRuleRow>(rule.id)->version, 2);
    writer.deleteDiscountRule(rule.id);
    EXPECT_TRUE(readDiscountRules(database).empty());
}

// The classification is set apart from the rest. The copy being renamed dates from before that and
// knows nothing of it, so saving it must leave the code in the row and out of the body.
TEST_F(CatalogWriterTest, CategoriesKeepWhatTheirEditorDoesNotShow) {
    const ProductCategory saved = writer.save(ProductCategory{.name = u"Цай"_s, .sortOrder = 3});
    writer.setCategoryClassification(saved.id, u"2391100"_s);
    ProductCategory renamed = saved;
    renamed.name = u"Халуун цай"_s;
    writer.save(renamed);
    EXPECT_EQ(
        jsonText(lastWrite()["body"]),
        u"{\"parent_id\":null,\"name\":\"Халуун цай\",\"description\":null,\"sort_order\":3,\"active\":true}"_s);
    writer.deactivateCategory(saved.id);
    renamed.active = false;
    EXPECT_EQ(readCategories(database), std::vector{renamed});
    const auto row = *database.find<MirrorProductCategoryRow>(saved.id);
    EXPECT_EQ(row.classificationCode, u"2391100"_s);
    // One version for each change: saved, classified, renamed, deactivated.
    EXPECT_EQ(row.version, 4);
}

}  // namespace
}  // namespace zeq

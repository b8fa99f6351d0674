/*
 * Checks what Book tells a reader who asks for the changes since a given number: rows are put,
 * changed and removed, then read from the start and again page by page from a point in between.
 */
#include <gmock/gmock.h>

#include "tests/shop/book.h"

namespace zeq::shop {

using namespace Qt::StringLiterals;
using testing::ElementsAre;

namespace {

std::vector<std::string> told(const Book::Page& page) {
    std::vector<std::string> result;
    for (const Json& change : page.changes)
        result.push_back(change["op"].get<std::string>() + " " + change["entity_id"].get<std::string>());
    return result;
}

}  // namespace

TEST(Feed, TellsEachRecordOnceAsItStandsNow) {
    Book book;
    book.put(u"tag"_s, u"a"_s, {{"name", "first"}});
    book.put(u"tag"_s, u"b"_s, {{"name", "second"}});
    book.put(u".secret"_s, u"x"_s, Json::object());
    qint64 before = book.last();
    book.put(u"tag"_s, u"a"_s, {{"name", "changed"}});
    book.remove(u"tag"_s, u"b"_s);
    book.put(u"tag"_s, u"c"_s, {{"name", "third"}});

    // b came and went after 0, so this reader hears nothing of it; the row of .secret is left out
    // too.
    EXPECT_THAT(told(book.changesSince(0, 10)), ElementsAre("update a", "insert c"));
    // This reader has met b, so its removal is told.
    Book::Page later = book.changesSince(before, 2);
    EXPECT_THAT(told(later), ElementsAre("update a", "delete b"));
    EXPECT_EQ(later.changes[0]["entity"]["version"], 2);
    EXPECT_TRUE(later.more);
    later = book.changesSince(later.next, 2);
    EXPECT_THAT(told(later), ElementsAre("insert c"));
    EXPECT_FALSE(later.more);
    EXPECT_THAT(told(book.changesSince(later.next, 2)), ElementsAre());
}

}  // namespace zeq::shop

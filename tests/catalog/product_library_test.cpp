/*
 * Checks that the list of known products is downloaded page by page, kept in the database, and
 * searched by words or barcode. A scripted server first names a version and a number of pages,
 * then serves the pages, each with its version. The clock is moved by hand, because a new download
 * asks the server only after six hours unless the list is empty.
 */
#include "app/catalog/product_library.h"

#include <gmock/gmock.h>

#include "tests/support/office.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ProductLibraryTest : public testing::Test {
  protected:
    ManualClock clock{Instant(1'800'000'000s)};
    Office office;
    ProductLibrary library{office.database, office.client()};
    QString version = u"v1"_s;
    // The last two rows of the first page are odd ones: one has three entries, the other a number
    // in the fourth place. The download must succeed in spite of them. The second page repeats a
    // barcode of the first under another name.
    std::vector<QString> pages{
        u"[[\"86500001\",\"Кола 0.5 л\",\"Ундаа\",\"2441011\"],[\"86500002\",\"КОЛА_ZERO 1 "
        u"л\",\"Ундаа\",\"2441011\"],"
        "[\"1\",\"гурав\",\"л\"],[\"2\",\"тоо\",\"л\",5]]"_s,
        u"[[\"86500003\",\"Колатай зайрмаг\",\"Зайрмаг\",\"1\"],[\"86500001\",\"Кола PET 0.5 л\",\"Ундаа\",\"2441011\"]]"_s};

    void SetUp() override {
        // The version and the pages are looked up at each call, so a test can change them between
        // downloads.
        office.http.setAnswer([this](const HttpCall& call) {
            const QString path = call.url.path();
            if (!path.contains(u"/pages/"))
                return answer(u"{\"version\":\"%1\",\"pages\":%2}"_s.arg(version).arg(pages.size()));
            const auto number = path.section(u'/', -1).toUInt();
            // Pages are counted from 1 in the path, so "/pages/1" is pages.at(0).
            return answer(u"{\"version\":\"%1\",\"rows\":%2}"_s.arg(version, pages.at(number - 1)));
        });
    }
    static HttpAnswer answer(const QString& text) { return {200, {}, text.toUtf8()}; }
    size_t calls() const { return office.http.calls().size(); }
    QStringList found(const QString& text) {
        QStringList names;
        for (const LibraryProduct& product : library.search(text))
            names.push_back(product.name);
        return names;
    }
};

TEST_F(ProductLibraryTest, BringsTheListAndAsksAgainAfterSixHours) {
    EXPECT_TRUE(waitFor(library.download()));
    // One call for the version and one for each of the two pages.
    EXPECT_EQ(calls(), 3u);
    EXPECT_EQ(library.lookup(u" 86500001 "_s)->name, u"Кола PET 0.5 л"_s) << "the last of two counts";
    EXPECT_FALSE(waitFor(library.download()));
    EXPECT_EQ(calls(), 3u);
    clock.advance(6h);
    EXPECT_FALSE(waitFor(library.download()));
    EXPECT_EQ(calls(), 4u) << "still the same version: no page is fetched";
    // The version stays the same, so the missing row alone must make the next download fetch the
    // pages again.
    office.database.run("DELETE FROM product_library_rows WHERE barcode = '86500001'");
    clock.advance(6h);
    EXPECT_TRUE(waitFor(library.download())) << "rows are missing here";
}

TEST_F(ProductLibraryTest, AListThatChangesMeanwhileLeavesTheOldOne) {
    waitFor(library.download());
    clock.advance(6h);
    version = u"v2"_s;
    const Pending<Done> first = office.http.holdNext();
    Flows flows;
    std::optional<bool> result;
    // A coroutine keeps its parameters in its own frame, so the task lives as long as the run. The
    // captures of a lambda would live only as long as the lambda itself.
    struct Store {
        static Task<> run(Task<bool> task, std::optional<bool>* result) {
            *result = co_await std::move(task);
        }
    };
    flows.start(Store::run(library.download(), &result));
    const size_t before = calls();
    flows.start(Store::run(library.download(), &result));
    EXPECT_EQ(calls(), before) << "both share one run";
    // Set while the first call is held, so the run goes on with these answers. The page says "v3"
    // where "v2" was announced, so the run gives false and the old rows stay.
    office.http.setAnswer([&](const HttpCall& call) {
        return call.url.path().contains(u"/pages/") ? answer(u"{\"version\":\"v3\",\"rows\":[]}"_s)
                                                    : answer(u"{\"version\":\"v2\",\"pages\":1}"_s);
    });
    first.give({});
    settle();
    EXPECT_EQ(result, false);
    EXPECT_TRUE(library.lookup(u"86500003"_s));
}

TEST_F(ProductLibraryTest, FindsByWordsInAnyCaseOrByTheStartOfABarcode) {
    waitFor(library.download());
    EXPECT_THAT(found(u" ЗАЙРМАГ  кола "_s), ElementsAre(u"Колатай зайрмаг"_s));
    EXPECT_THAT(found(u"кола"_s), ElementsAre(u"КОЛА_ZERO 1 л"_s, u"Кола PET 0.5 л"_s, u"Колатай зайрмаг"_s));
    EXPECT_THAT(found(u"а_z"_s), ElementsAre(u"КОЛА_ZERO 1 л"_s));
    // Taken as a plain character, which no name contains. As a wildcard of SQL's LIKE it would
    // find every name.
    EXPECT_THAT(found(u"%"_s), IsEmpty());
    EXPECT_THAT(found(u"8650000"_s), IsEmpty()) << "seven digits are too few";
    EXPECT_THAT(found(u"86500002"_s), ElementsAre(u"КОЛА_ZERO 1 л"_s));
}

TEST_F(ProductLibraryTest, AnEmptyListIsFetchedOnTheFirstNeedAndNotWithoutALine) {
    // Finds nothing yet but starts the download, which settle() lets finish before the second
    // lookup.
    EXPECT_FALSE(library.lookup(u"86500001"_s));
    settle();
    EXPECT_TRUE(library.lookup(u"86500001"_s));
    office.database.run("DELETE FROM product_library_rows");
    office.http.setAnswer([](const HttpCall&) { return ScriptedHttp::offline(); });
    EXPECT_THAT(found(u"кола"_s), IsEmpty());
    settle();
}

}  // namespace
}  // namespace zeq

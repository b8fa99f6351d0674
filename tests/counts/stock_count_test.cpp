/*
 * Checks how a stocktaking is stored, read back and reckoned. A StockCount holds one till's own
 * entries and goes to and from JSON, while a StockCountSheet holds the figures for all the goods,
 * from the server or built locally. Display lines lay the entries over the sheet, and summaries
 * and results are reckoned from such lines. Quantities are whole thousandths, so 1.5 is 1500, and
 * an empty optional means "not counted", which is not the same as a counted zero.
 */
#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/counts/local_count_sheet.h"

namespace zeq {
namespace {

using Quantity = std::optional<Thousandths>;

// Milk has a quantity and otherwise defaults; rice has quantity 0 with the zero flag, which tells
// "none there" from "not counted". The period starts at midnight in +08:00 so that the change to
// UTC can be seen in the JSON.
StockCount sampleCount() {
    StockCount count{.id = u"c1"_s,
                     .tenantId = u"t1"_s,
                     .counterId = u"till"_s,
                     .storageId = u"room"_s,
                     .storageName = u"Агуулах"_s,
                     .name = u"Агуулах · 2026/05/01"_s,
                     .periodFrom = *parseIso(u"2024-05-01T00:00:00+08:00"_s),
                     .joinKey = u"k1"_s,
                     .startedAt = *parseIso(u"2026-05-01T01:02:03.004Z"_s)};
    count.lines.put(
        {.key = u"milk"_s, .productId = u"milk"_s, .code = u"4870"_s, .quantity = Thousandths(1500)});
    count.lines.put({.key = u"rice"_s, .productId = u"rice"_s, .seq = 2, .sent = true, .zero = true});
    count.nextSeq = 3;
    return count;
}

TEST(StockCount, KeepsItsFormInTheFile) {
    const StockCount count = sampleCount();
    const Json json = count.toJson();
    // Compared as whole text, so names, order and written defaults all belong to the stored form.
    // Midnight on 1 May at +08:00 becomes 16:00 on 30 April in UTC, and an unset mode is written
    // as null.
    EXPECT_EQ(jsonText(json),
              u"{\"id\":\"c1\",\"tenant_id\":\"t1\",\"counter_id\":\"till\",\"storage_id\":\"room\","
              "\"storage_name\":\"Агуулах\",\"name\":\"Агуулах · 2026/05/01\","
              "\"period_from\":\"2024-04-30T16:00:00.000Z\",\"join_key\":\"k1\","
              "\"started_at\":\"2026-05-01T01:02:03.004Z\",\"status\":\"open\",\"mode\":null,\"lines\":["
              "{\"key\":\"milk\",\"product_id\":\"milk\",\"code\":\"4870\",\"name\":\"\",\"sku\":\"\","
              "\"quantity\":1500,\"seq\":1,\"sent\":false,\"zero\":false},"
              "{\"key\":\"rice\",\"product_id\":\"rice\",\"code\":\"\",\"name\":\"\",\"sku\":\"\","
              "\"quantity\":0,\"seq\":2,\"sent\":true,\"zero\":true}],\"next_seq\":3}"_s);
    EXPECT_EQ(StockCount::fromJson(json), count);
}

TEST(StockCount, ReadsWhatCanBeRead) {
    Json json = sampleCount().toJson();
    // Values the reader can't use must not cost the whole count: status falls back to open, mode
    // to none and nextSeq to 1.
    json.update({{"status", "halted"}, {"mode", "some"}, {"next_seq", nullptr}, {"name", 7}});
    // The entry without a key and the bare string are dropped. Milk stays, and its sent, a number
    // instead of a boolean, reads as false.
    json["lines"] = {{{"quantity", 5}}, {{"key", "milk"}, {"sent", 1}}, "?"};
    const auto count = StockCount::fromJson(json);
    ASSERT_TRUE(count);
    EXPECT_EQ(count->status, StockCountStatus::open);
    EXPECT_EQ(count->mode, std::nullopt);
    EXPECT_EQ(count->nextSeq, 1);
    EXPECT_EQ(count->lines, (StockCountEntries{{.key = u"milk"_s}}));
    // These three have no fallback: if one is missing, there is no count at all.
    for (const char* needed : {"id", "period_from", "started_at"}) {
        Json without = json;
        without.erase(needed);
        EXPECT_EQ(StockCount::fromJson(without), std::nullopt) << needed;
    }
    EXPECT_EQ(StockCount::fromJson(Json::array()), std::nullopt);
}

TEST(StockCount, TellsPhonesHowToJoin) {
    StockCount count{.id = u"c1"_s, .name = u"Агуулах · 2026/05/01 *~-._"_s, .joinKey = u"k1"_s};
    // The name is form-encoded: a space becomes +, the slash %2F, the star %2A and Cyrillic goes
    // byte by byte as UTF-8, while ~ - . _ stay as they are.
    EXPECT_EQ(countJoinPayload(count),
              u"zeq-count:1?t&c=c1&k=k1&n=%D0%90%D0%B3%D1%83%D1%83%D0%BB%D0%B0%D1%85+%C2%B7+2026%2F05%2F01+"
              "%2A~-._"_s);
    const QString key = newJoinKey();
    EXPECT_TRUE(QRegularExpression(u"\\A[A-Za-z0-9_-]{32}\\z"_s).match(key).hasMatch()) << key.toStdString();
    EXPECT_NE(key, newJoinKey());
}

TEST(CountSheet, ReadsTheServersAnswer) {
    const Json answer = *parseJson(R"({"count":{"status":"finished","mode":"full"},"rows":[
        {"product_id":7,"name":"Сүү","sku":"S","barcode":"487","unit":"kg","cost_amount":1200,"opening":"5",
         "in":1.5,"out":"0.0005","closing":"-0.0005","expected":"6.5","counted":"abc","mine":"2","moved":true,
         "movement_id":"m1"}, "?", {"product_id":"p2","moved":"true"}],
        "unknown":[{"code":"999","quantity":"3"}],
        "counters":[{"id":"d1","name":"Бат","kind":"phone","lines":12},{"id":"till"}]})");
    const StockCountSheet sheet = readCountSheetJson(answer);
    EXPECT_EQ(sheet.status, StockCountStatus::finished);
    EXPECT_EQ(sheet.mode, StockCountMode::full);
    // Text and numbers both become thousandths: "5" gives 5000 and 1.5 gives 1500. A closing of
    // -0.0005 goes down to -1, while 0.0005 for out leaves that field at its default. The
    // unreadable "abc" becomes a counted zero, not an empty value.
    const StockCountLine milk{.productId = u"7"_s,
                              .name = u"Сүү"_s,
                              .sku = u"S"_s,
                              .barcode = u"487"_s,
                              .unit = u"kg"_s,
                              .costAmount = Tugriks(1200),
                              .opening = Thousandths(5000),
                              .inQuantity = Thousandths(1500),
                              .closing = Thousandths(-1),
                              .counted = Thousandths(0),
                              .mine = Thousandths(2000),
                              .expected = Thousandths(6500),
                              .moved = true,
                              .hasMovement = true};
    EXPECT_EQ(sheet.lines, (std::vector<StockCountLine>{milk, {.productId = u"p2"_s}}));
    EXPECT_EQ(sheet.unknown, (std::vector<UnknownCountedCode>{{u"999"_s, Thousandths(3000)}}));
    EXPECT_EQ(sheet.counters, (std::vector<CountingDevice>{{u"d1"_s, u"Бат"_s, true, 12}, {u"till"_s}}));

    Json open = answer;
    // An unknown status reads as open, and an open count passes over movement_id: the same row
    // that had a movement when finished now has none.
    open["count"]["status"] = "paused";
    EXPECT_EQ(readCountSheetJson(open).status, StockCountStatus::open);
    EXPECT_FALSE(readCountSheetJson(open).lines[0].hasMovement);
    EXPECT_EQ(readCountSheetJson(Json::object()), StockCountSheet());
    // Money is read more strictly than quantities: a cost given as text throws.
    open["rows"][0]["cost_amount"] = "1200";
    EXPECT_THROW(readCountSheetJson(open), FeedFormatException);
}

TEST(CountSheet, LaysThisTillsEntriesOverTheServersFigures) {
    struct Case {
        const char* what;
        // The server's total over all devices, and the part of it that came from this till.
        Quantity counted, mine;
        Thousandths entry;
        bool zero;
        Quantity shown, difference;
    };
    const Thousandths closing(7000), expected(9000);
    const auto of = [](qint64 value) { return Quantity(Thousandths(value)); };
    // The server's total already holds what this till sent before, so shown = counted - mine +
    // entry: in "others, too" 8000 - 5000 + 3000 = 6000, and against expected 6000 - 9000 = -3000.
    // Where the server has no count yet, the difference is taken against closing: 3000 - 7000 =
    // -4000 in "first". If no count is left, both values are empty, not zero.
    for (const Case& each : std::initializer_list<Case>{
             {"only this till", of(5000), of(5000), Thousandths(3000), false, of(3000), of(-6000)},
             {"others, too", of(8000), of(5000), Thousandths(3000), false, of(6000), of(-3000)},
             {"only others", of(8000), {}, Thousandths(3000), false, of(11000), of(2000)},
             {"first", {}, {}, Thousandths(3000), false, of(3000), of(-4000)},
             {"there is nothing", {}, {}, {}, true, of(0), of(-7000)},
             {"taken back", of(5000), of(5000), {}, false, {}, {}},
             {"taken back beside others", of(8000), of(5000), {}, false, of(3000), of(-6000)}}) {
        const StockCount count{
            .lines = {{.key = u"p"_s, .quantity = each.entry, .zero = each.zero}, {.key = u"q"_s}}};
        StockCountSheet sheet{.lines = {{.productId = u"p"_s,
                                         .closing = closing,
                                         .counted = each.counted,
                                         .mine = each.mine,
                                         .expected = expected}}};
        const StockCountLine line = stockCountDisplayLines(count, sheet)[0];
        EXPECT_EQ(line.counted, each.shown) << each.what;
        EXPECT_EQ(line.difference, each.difference) << each.what;
        // Once finished, the server's lines pass through unchanged, whatever this till still
        // holds.
        sheet.status = StockCountStatus::finished;
        EXPECT_EQ(stockCountDisplayLines(count, sheet), sheet.lines) << each.what;
    }
}

TEST(CountSheet, SumsUpWhatIsMissing) {
    const auto line = [](Quantity difference, std::optional<Tugriks> cost) {
        return StockCountLine{
            .costAmount = cost,
            .closing = Thousandths(1000),
            .counted = difference ? Quantity(Thousandths(1000) + *difference) : std::nullopt,
            .difference = difference};
    };
    std::vector<StockCountLine> lines{line(Thousandths(-1500), Tugriks(3)),
                                      line(Thousandths(2000), Tugriks(10)),
                                      line(Thousandths(500), {}),
                                      line(Thousandths(0), Tugriks(5)),
                                      line({}, Tugriks(5)),
                                      line({}, {})};
    // Only the first of these two was counted, so the summary's moved is 1, not 2.
    lines[3].moved = lines[4].moved = true;
    lines[5].closing = {};
    // Nobody found any in a full count.
    lines.push_back(
        {.costAmount = Tugriks(7), .closing = Thousandths(2000), .difference = Thousandths(-2000)});
    // The last line has a difference but no counted value, so it is in both withDifference and
    // uncounted. The shortage is 1.5 × 3 + 2 × 7 = 18.5, rounded to 19; the surplus is 2 × 10 =
    // 20, as the line without a cost adds no value.
    EXPECT_EQ(summarizeCountLines(lines), (StockCountSummary{.total = 7,
                                                             .counted = 4,
                                                             .withDifference = 4,
                                                             .uncounted = 3,
                                                             .moved = 1,
                                                             .uncountedWithStock = 2,
                                                             .shortageValue = Tugriks(19),
                                                             .surplusValue = Tugriks(20)}));
    EXPECT_EQ(countedOfTotalText(12, 40), u"12 / 40 тоолсон"_s);
}

/// Thirty-three by the books, thirty-two counted, then two are sold: nobody has made a mistake in the sum.
TEST(CountSheet, WhatWasSoldSinceIsNoContradiction) {
    // What is left is closing plus difference, 31 - 1 = 30, which equals the 32 counted less the 2
    // sold since.
    StockCountLine line{.closing = Thousandths(31'000),
                        .counted = Thousandths(32'000),
                        .expected = Thousandths(33'000),
                        .difference = Thousandths(-1000)};
    EXPECT_EQ(countedLeft(line), Thousandths(30'000)) << "31 - 1";
    EXPECT_EQ(countedLeft({.closing = Thousandths(5000), .difference = Thousandths(-5000)}), std::nullopt);
    // One bottle that is sold behind the count is no second count; two tills differ in more than one.
    line.closing = Thousandths(32'000);
    // Closing now equals counted although the difference is still -1. One such line gives no text,
    // two of them do.
    EXPECT_EQ(countedTwiceText(summarizeCountLines({line})), QString());
    EXPECT_NE(countedTwiceText(summarizeCountLines({line, line})), QString());
}

/// Of each thing one is missing, and of the last one was sold since.
TEST(CountSheet, AResultAddsUpWhetherOrNotItIsInTheBooks) {
    // A single row can't tell whether its result is booked: booked with none sold and unbooked
    // with one sold both send closing 32, expected 33, counted 32 and difference -1. Only the rows
    // taken together show which it is.
    for (const bool isBooked : {false, true}) {
        Json answer{{"count", {{"status", "finished"}, {"mode", "partial"}}}, {"rows", Json::array()}};
        for (const int sold : {0, 0, 1})
            answer["rows"].push_back({{"product_id", "cola"},
                                      {"closing", QString::number(33 - sold - isBooked)},
                                      {"expected", "33"},
                                      {"counted", "32"},
                                      {"difference", "-1"},
                                      {"movement_id", "m"}});
        const StockCountSheet sheet = readCountSheetJson(answer);
        for (const int place : {0, 1, 2}) {
            const StockCountLine& line = sheet.lines[size_t(place)];
            // In both passes closing must come out as it stood before booking, one above what is
            // left: a booked 32 has to be read as 33.
            const Thousandths left(place == 2 ? 31'000 : 32'000);
            EXPECT_EQ(countedLeft(line), left) << isBooked << place;
            EXPECT_EQ(line.closing, left + Thousandths(1000)) << isBooked << place;
        }
    }
}

TEST(LocalCount, IsBuiltFromThisTillsEntries) {
    StockCount count{.counterId = u"till"_s};
    count.lines.put({.key = u"milk"_s, .productId = u"milk"_s, .quantity = Thousandths(2000)});
    count.lines.put({.key = u"tea"_s, .productId = u"tea"_s});
    // A code without a product goes to unknown, yet it is one of the till's 2 lines; tea, with
    // neither quantity nor zero flag, isn't.
    count.lines.put({.key = u"999"_s, .code = u"999"_s, .quantity = Thousandths(500)});
    const auto line = [](const QString& name, qint64 closing) {
        return StockCountLine{.productId = name,
                              .name = name,
                              .closing = Thousandths(closing),
                              .expected = Thousandths(closing)};
    };
    // The goods go in as tea, milk, salt and come out as milk, salt, tea; the indices below depend
    // on that order.
    const StockCountSheet sheet =
        buildCountSheet({line(u"tea"_s, 3000), line(u"milk"_s, 5000), line(u"salt"_s, 0)}, count);
    ASSERT_EQ(sheet.lines.size(), 3u);
    EXPECT_EQ(sheet.lines[0].difference, Thousandths(-3000)) << "milk";
    EXPECT_EQ(sheet.lines[2].counted, std::nullopt) << "tea";
    EXPECT_EQ(sheet.unknown, (std::vector<UnknownCountedCode>{{u"999"_s, Thousandths(500)}}));
    EXPECT_EQ(sheet.counters, (std::vector<CountingDevice>{{.id = u"till"_s, .lines = 2}}));

    const auto differences = [&](StockCountMode mode) {
        std::vector<Quantity> all;
        for (const StockCountLine& line : finishedCountSheet(sheet, mode).lines) {
            EXPECT_EQ(line.hasMovement, line.difference.has_value());
            all.push_back(line.difference);
        }
        return all;
    };
    const Quantity none;
    EXPECT_EQ(differences(StockCountMode::partial), (std::vector<Quantity>{Thousandths(-3000), none, none}));
    // A full count takes the uncounted tea as 0 against 3000. Salt is uncounted too, but with a
    // closing of 0 nothing is missing and it gets no difference.
    EXPECT_EQ(differences(StockCountMode::full),
              (std::vector<Quantity>{Thousandths(-3000), none, Thousandths(-3000)}));
}

}  // namespace
}  // namespace zeq

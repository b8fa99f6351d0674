/*
 * Holds parseJson(), jsonBytes() and jsonText() to the results of the Json library for the same
 * input, so that the library's own parse and dump serve as the measure. The one exception is
 * depth, which parseJson() limits.
 */
#include "app/core/json.h"

#include <gtest/gtest.h>

namespace zeq {
namespace {

TEST(Json, RefusesWhatIsTooDeepToCopy) {
    // The brackets stand in a string, behind an escaped quote. They must not count as depth: the
    // first text is only three deep, the second really 5000.
    const QByteArray brackets = "\"\\\"" + QByteArray(5000, '[') + '"';
    EXPECT_TRUE(parseJson('[' + brackets + ",[[1]]]"));
    EXPECT_FALSE(parseJson(QByteArray(5000, '[') + QByteArray(5000, ']')));
}

TEST(Json, ReadsAsTheLibraryDoes) {
    const char* texts[]{
        R"({"a":[1,-2,2.50,1e3,18446744073709551615,{"b":null,"c":{}},[]],"д":"\u0434\ud83d\ude00\n","a2":true})",
        R"([{"x":1,"y":2},{"x":1,"y":2,"z":3},{"x":1}])",
        R"({"a":1,"b":2,"a":{"c":3}})",
        "5",
        " \"text\" ",
        "",
        "{",
        "[1,]",
        "[1] 2",
        R"({"a"})",
        "\"\xff\"",
        "nul",
    };
    for (const char* text : texts) {
        // The false turns exceptions off: a bad text gives a discarded value, which parseJson()
        // must match with an empty one.
        const Json expected = Json::parse(text, nullptr, false);
        const auto value = parseJson(text);
        ASSERT_EQ(value.has_value(), !expected.is_discarded()) << text;
        if (value) {
            EXPECT_EQ(value->dump(), expected.dump());
        }
    }
}

TEST(Json, WritesAsTheLibraryDoes) {
    std::string everyByte;
    for (int byte = 0; byte < 256; ++byte)
        everyByte += char(byte);
    const Json values[]{
        nullptr,
        Json::object(),
        Json::array({Json::array(), Json::object(), nullptr, true, false}),
        {{"б", {{"a\n\"", 1}, {"", "c"}}}, {"\xff", {1, 2}}},
        Json::array({0, -1, std::numeric_limits<qint64>::min(), std::numeric_limits<quint64>::max()}),
        Json::array({2.5, -0.0, 1e300, 1.0 / 3, std::numeric_limits<double>::infinity()}),
        "Цай \"ногоон\"\\\t\x7f\u2028😀",
        everyByte,
        "cut off: \xd0",
        "no letter: \xed\xa0\x80\xc0\xaf",
        std::string(100'000, 'x'),
    };
    for (const Json& value : values) {
        // With replace, U+FFFD stands where bytes are no UTF-8; the default handler would throw.
        // Infinity becomes null.
        const std::string expected = value.dump(-1, ' ', false, Json::error_handler_t::replace);
        EXPECT_EQ(jsonBytes(value).toStdString(), expected);
        EXPECT_EQ(jsonText(value), QString::fromStdString(expected));
    }
}

}  // namespace
}  // namespace zeq

#include "app/core/json.h"

#include <gtest/gtest.h>

namespace zeq {
namespace {

TEST(Json, RefusesWhatIsTooDeepToCopy) {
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
        const Json expected = Json::parse(text, nullptr, false);
        const auto value = parseJson(text);
        ASSERT_EQ(value.has_value(), !expected.is_discarded()) << text;
        if (value) {
            EXPECT_EQ(value->dump(), expected.dump());
        }
    }
}

}  // namespace
}  // namespace zeq

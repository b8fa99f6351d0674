#include "app/core/json.h"

#include <gtest/gtest.h>

namespace zeq {
namespace {

TEST(Json, RefusesWhatIsTooDeepToCopy) {
    const QByteArray brackets = "\"\\\"" + QByteArray(5000, '[') + '"';
    EXPECT_TRUE(parseJson('[' + brackets + ",[[1]]]"));
    EXPECT_FALSE(parseJson(QByteArray(5000, '[') + QByteArray(5000, ']')));
}

}  // namespace
}  // namespace zeq

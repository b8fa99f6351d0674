#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/core/machine_facts.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

TEST(MachineFacts, ACommandThatHangsOrIsMissingGivesNothing) {
    EXPECT_EQ(waitFor(commandOutput(u"echo"_s, {u"үсэг"_s})).trimmed(), u"үсэг");
    EXPECT_EQ(waitFor(commandOutput(u"no-such-program"_s, {})), QString());
    EXPECT_EQ(waitFor(commandOutput(u"sleep"_s, {u"5"_s}, 50ms)), QString());
}

}  // namespace
}  // namespace zeq

/*
 * Signs a person in whom the server doesn't know and checks that an ordinary pull leaves them
 * signed in, while a forced full resync and the pull after it end that.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "tests/sync/joined_till.h"

namespace zeq {
namespace {

TEST(SignedInStaff, GoesWhenAFullResyncDoesntKnowThem) {
    ShopServer server;
    server.start();
    const QTemporaryDir folder;
    JoinedTill till(folder.path(), server.url());
    till.join(u"ZEQ-101"_s);
    until([&] { return till.sync.summary()->caughtUpAt.has_value(); });

    MirrorStaffRow person = *staffRowById(till.database, sampleId(u"staff-cashier"_s));
    // A copy under another id, put into the till's database alone.
    person.id = u"gone"_s;
    till.database.put(person);
    till.access.staff().signIn(person, AccessSource::pin);
    waitFor(till.sync.pull().pullOnce());
    EXPECT_TRUE(*till.access.signedIn());
    waitFor(till.sync.pull().forceFullResync());
    waitFor(till.sync.pull().pullOnce());
    EXPECT_FALSE(*till.access.signedIn());
}

}  // namespace
}  // namespace zeq

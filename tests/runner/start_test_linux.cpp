/*
 * Starts the till in a user and mount namespace of its own, with a small tmpfs over its data
 * folder, to see how it bears a lack of room.
 */
#include "tests/runner/start.h"

namespace zeq {
namespace {

/// Its folder is a disk of its own, which nobody else sees.
class StartOnSmallDisk : public Start {};

TEST_F(StartOnSmallDisk, AsksForRoomOnAFullDisk) {
    // `$0` is the database and `$1` a copy outside its folder, needed because the mount hides what
    // was there. After `shift`, `$@` is the till's own command.
    const QString fill =
        u"cp \"$0\" \"$1\" && mount -t tmpfs -o size=8M full \"${0%/*}\" && cp \"$1\" \"$0\" && "
        u"{ cat /dev/zero >\"$0.rest\" 2>/dev/null; shift; exec \"$@\"; }"_s;
    start({u"unshare"_s, u"-rm"_s, u"sh"_s, u"-c"_s, fill, data, folder.filePath(u"copy"_s)});
    EXPECT_TRUE(says(u"диск дүүрсэн"_s));
    EXPECT_TRUE(tells("refused"));
}

TEST_F(StartOnSmallDisk, OpensWithoutRoomForACopyOfTheDataBeforeAnUpdate) {
    // Eight million bytes fit once into 14 MB, but not twice.
    Database(data).run("CREATE TABLE years AS SELECT zeroblob(8000000)");
    Database(data).run("PRAGMA user_version = 33");
    const QString fill =
        u"cp \"$0\" \"$1\" && mount -t tmpfs -o size=14M small \"${0%/*}\" && cp \"$1\" \"$0\" && "
        u"{ shift; exec \"$@\"; }"_s;
    start({u"unshare"_s, u"-rm"_s, u"sh"_s, u"-c"_s, fill, data, folder.filePath(u"copy"_s)});
    EXPECT_TRUE(tells("opened"));
}

}  // namespace
}  // namespace zeq

/*
 * Checks the Argon2id hashing of PINs, the parsing of stored hashes, and the sign-in that turns a
 * chosen person and typed digits into staff access. The fixture mirrors two active people who
 * share a PIN and a role, and submit() runs a whole attempt and returns its phase. Tests that look
 * into the middle of an attempt start the task on a Flows object instead. Lock periods follow a
 * manual clock, so they pass only when a test advances it.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/server/pin_hash.h"
#include "app/server/pin_sign_in.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

// Both of 4821, made with the program "argon2".
const QString foreignHash =
    u"$argon2id$v=19$m=65536,t=3,p=4$c29tZXNhbHQxMjM0NTY3OA$TDnu7f+oOPfewPpDb4d8YgePNQrR+5+PcVH1xwxVBD4"_s;
// Asks for 19456 KiB and 2 passes where the other takes 65536 KiB and 3, so each check in the
// sign-in tests costs less. Its hash part is shorter as well, so verifying has to go by the
// parameters and lengths in the text.
const QString cheapHash = u"$argon2id$v=19$m=19456,t=2,p=1$b3RoZXJzYWx0b3RoZXJzYQ$+HPnODtWKwTFETUzbV7fAg"_s;

TEST(PinHash, AgreesWithOtherPrograms) {
    for (const QString& hash : {foreignHash, cheapHash}) {
        EXPECT_TRUE(waitFor(verifyPin(hash, u"4821"_s)));
        EXPECT_FALSE(waitFor(verifyPin(hash, u"4822"_s)));
    }
    // A missing hash matches nothing, not even a missing PIN, and is answered with false rather
    // than an exception.
    EXPECT_FALSE(waitFor(verifyPin({}, {})));
}

TEST(PinHash, IsNewEachTimeAndFitsItsPin) {
    // Each hash has its own salt, so equal PINs give different texts. Stored hashes can therefore
    // be checked only through verifyPin, not compared as strings.
    const QString first = waitFor(hashPin(u"0042"_s)), second = waitFor(hashPin(u"0042"_s));
    EXPECT_NE(first, second);
    EXPECT_TRUE(waitFor(verifyPin(second, u"0042"_s)));
    const auto parsed = parseStoredPinHash(first);
    ASSERT_TRUE(parsed);
    EXPECT_EQ(parsed->params, PinHashParams());
    EXPECT_EQ(parsed->salt.size(), 16);
    EXPECT_EQ(parsed->hash.size(), 32);
}

TEST(PinHash, RefusesWhatIsNoHashOrAsksForTooMuch) {
    const QString salt = u"MTIzNDU2Nzg"_s, hash = u"MTIzNDU2Nzg5MDEyMzQ1Ng"_s;
    const auto text = [&](const QString& params) {
        return u"$argon2id$v=19$%1$%2$%3"_s.arg(params, salt, hash);
    };
    // The highest accepted values are 262144 of memory, 10 passes and 16 lanes. The order of the
    // keys is free, and the unknown x is passed over. Memory must also be at least 8 for each
    // lane: 16 lanes need 128, which is why m=64 with p=16 is among the refused ones below.
    for (const auto* good : {u"m=64,t=1,p=1", u"x=5,p=16,t=10,m=262144", u"m=128,t=1,p=16"})
        EXPECT_TRUE(parseStoredPinHash(text(QString::fromUtf16(good))))
            << QString::fromUtf16(good).toStdString();
    for (const auto* bad :
         {u"m=64,t=1", u"m=64,t=1,p=0", u"m=64,t=11,p=1", u"m=64,t=1,p=17", u"m=262145,t=1,p=1",
          u"m=64,t=1,p=16", u"m=64,t=-1,p=1", u"m=64,t=1,p=1,", u"m=64,t=1,p=one"})
        EXPECT_FALSE(parseStoredPinHash(text(QString::fromUtf16(bad))))
            << QString::fromUtf16(bad).toStdString();
    const QString good = text(u"m=64,t=1,p=1"_s);
    // Each text has a single flaw. The shortened salt has 10 base64 characters, which is 7 bytes
    // where 8 are accepted, and the shortened hash has 20, which is 15 bytes where 16 are
    // accepted. Padding, a further field and a leading space are refused too.
    for (const QString& bad :
         {QString(good).replace(u"v=19"_s, u"v=16"_s), QString(good).replace(u"2id"_s, u"2i"_s), good + u'=',
          good + u"$"_s, u" "_s + good, QString(good).replace(salt, u"MTIzNDU2Nw"_s),
          QString(good).replace(hash, u"MTIzNDU2Nzg5MDEyMzQ1"_s),
          QString(good).replace(hash, hash.chopped(1) + u'*')})
        EXPECT_FALSE(parseStoredPinHash(bad)) << bad.toStdString();
}

TEST(PinFormat, IsFourDigits) {
    EXPECT_EQ(checkPinFormat(u"0123"_s), std::nullopt);
    EXPECT_EQ(checkPinFormat(u"123"_s), PinProblem::length);
    EXPECT_EQ(checkPinFormat(u"12345"_s), PinProblem::length);
    // All of these are four characters long, so they pass the length check and fail on content.
    // The last has Arabic-Indic digits, which QChar::isDigit would accept, and "123\n" would get
    // past a pattern of three or more digits that ends in a plain $.
    for (const auto& text : {u"12 4"_s, u"12a4"_s, u"123\n"_s, u"١٢٣٤"_s})
        EXPECT_EQ(checkPinFormat(text), PinProblem::notDigits) << text.toStdString();
}

class PinSignInTest : public testing::Test {
  protected:
    PinSignInTest() {
        // Both people get the same hash, so 4821 is right for either, and a refusal in these tests
        // never comes from a mix-up of their PINs.
        for (const char16_t* id : {u"bat", u"dulam"}) {
            MirrorStaffRow row;
            row.id = QString::fromUtf16(id);
            row.displayName = row.id.toUpper();
            row.status = u"active"_s;
            row.roleIds = uR"(["role"])"_s;
            row.pinHash = cheapHash;
            database.put(row);
        }
        MirrorRoleRow role;
        role.id = u"role"_s;
        role.code = u"cashier"_s;
        role.permissions = uR"(["returns.create"])"_s;
        database.put(role);
    }

    PinSignInPhase submit(const QString& pin) {
        signIn.setPinDigits(pin);
        waitFor(signIn.submitPinSignIn());
        return signIn.state()->phase;
    }

    // Starting at 100 hours leaves room for the step back of a day in the lock test.
    ManualClock clock{Instant(100h)};
    QTemporaryDir folder;
    DeviceSettings settings{folder.path()};
    Database database{u":memory:"_s};
    Observable<AuthState> auth;
    SignedInStaff staff{database, auth};
    PinSignIn signIn{database, staff, settings};
};

TEST_F(PinSignInTest, LetsTheRightPersonIn) {
    // With nobody chosen the attempt stops before the PIN is checked and keeps the digits.
    // Choosing a person then empties them.
    EXPECT_EQ(submit(u"4821"_s), PinSignInPhase::chooseName);
    EXPECT_EQ(signIn.state()->pin, u"4821"_s);
    signIn.choosePinPerson(u"bat"_s);
    EXPECT_EQ(signIn.state()->pin, QString()) << "the next digit begins anew";
    EXPECT_EQ(submit(u"48"_s), PinSignInPhase::incomplete);
    EXPECT_EQ(signIn.state()->pin, u"48"_s);
    // Everything but digits is dropped and the rest is cut to four: "4a8 21999" becomes 4821999
    // and then 4821.
    EXPECT_EQ(submit(u"4a8 21999"_s), PinSignInPhase::accepted);
    ASSERT_TRUE(*staff.access());
    EXPECT_EQ(staff.access().value(),
              (StaffAccess{u"bat"_s, u"BAT"_s, {u"cashier"_s}, {u"returns.create"_s}}));
    EXPECT_EQ(settings.lastPerson(), u"bat"_s);
    // Success puts all but the phase back to its default, so neither the PIN nor the chosen person
    // stays in the state.
    EXPECT_EQ(*signIn.state(), SignInState{.phase = PinSignInPhase::accepted});
}

TEST_F(PinSignInTest, NewsOfTheTillLeaveWhoIsAtWork) {
    AuthState state;
    state.registration.status = DeviceRegistrationStatus::registered;
    state.registration.tenantId = u"shop"_s;
    auth.set(state);
    signIn.choosePinPerson(u"bat"_s);
    submit(u"4821"_s);
    ASSERT_TRUE(*staff.access());
    // A new device name comes through the same observable as a new tenant. Only the second may
    // sign the person out, so access has to follow the tenant and not each update.
    state.registration.deviceName = u"Касс 2"_s;
    auth.set(state);
    EXPECT_TRUE(*staff.access());
    state.registration.tenantId = u"another shop"_s;
    auth.set(state);
    EXPECT_FALSE(*staff.access());
}

TEST_F(PinSignInTest, LocksAfterFiveWrongPinsAndOnlyTimeOpensIt) {
    signIn.choosePinPerson(u"bat"_s);
    for (int i = 0; i < 3; ++i)
        EXPECT_EQ(submit(u"0000"_s), PinSignInPhase::invalidPin);
    // Failures are counted for the till and not for the person: three for one and one for the
    // other make 4, and the next one locks.
    signIn.choosePinPerson(u"dulam"_s);
    EXPECT_EQ(submit(u"0000"_s), PinSignInPhase::invalidPin);
    EXPECT_EQ(signIn.state()->failures, 4);
    EXPECT_EQ(submit(u"0000"_s), PinSignInPhase::lockedOut);
    clock.advance(800ms);
    // The lock lasts 30 seconds. After 800 ms 29.2 are left, which is rounded up to 30.
    EXPECT_EQ(signIn.pinSignInTimeRemaining(), 30);
    // The PC ran a day ahead, and is set right.
    clock.advance(-24h);
    // Seen from a day earlier, the lock would have more than 24 hours to go, which is longer than
    // a lock can last, so it doesn't count. Asking must not erase it either: once the clock is
    // forward again, the right PIN below is still refused.
    EXPECT_FALSE(signIn.isPinLockActive());
    clock.advance(24h);

    signIn.reset();
    signIn.choosePinPerson(u"bat"_s);
    EXPECT_EQ(submit(u"4821"_s), PinSignInPhase::lockedOut);
    EXPECT_EQ(signIn.state()->pin, QString());
    // Together with the 800 ms above this makes exactly 30 seconds, the first moment at which the
    // lock is over. The count of failures begins again at 1 after it.
    clock.advance(29200ms);
    EXPECT_FALSE(signIn.isPinLockActive());
    EXPECT_EQ(submit(u"0000"_s), PinSignInPhase::invalidPin);
    EXPECT_EQ(signIn.state()->failures, 1);
    EXPECT_EQ(submit(u"4821"_s), PinSignInPhase::accepted);
}

TEST_F(PinSignInTest, TellsInactivePeopleAndBrokenReadsApart) {
    signIn.choosePinPerson(u"bat"_s);
    database.run("UPDATE mirror_staff SET status = 'suspended'");
    EXPECT_EQ(submit(u"4821"_s), PinSignInPhase::inactive);
    // Without the table the read itself fails. That is told apart from an inactive person, and
    // neither counts as a wrong PIN, so such trouble can't lock the till.
    database.run("DROP TABLE mirror_staff");
    EXPECT_EQ(submit(u"4821"_s), PinSignInPhase::unavailable);
    EXPECT_EQ(signIn.state()->failures, 0);
}

TEST_F(PinSignInTest, KeepsTheAnswerWhenTheScreenHasGone) {
    signIn.choosePinPerson(u"bat"_s);
    signIn.setPinDigits(u"4821"_s);
    {
        // This object is destroyed at the end of the block while the PIN is still being checked.
        // The attempt has to outlive it and set the phase, and the three calls made meanwhile must
        // not disturb it.
        Flows screen;
        screen.start(signIn.submitPinSignIn());
        EXPECT_EQ(signIn.state()->phase, PinSignInPhase::submitting);
        signIn.setPinDigits(u"1"_s);
        signIn.choosePinPerson(u"dulam"_s);
        signIn.reset();
    }
    until([&] { return signIn.state()->phase != PinSignInPhase::submitting; });
    EXPECT_TRUE(*staff.access());
}

TEST_F(PinSignInTest, LetsNobodyInBeforeTheTillHasReadItsGoods) {
    bool isReading = true;
    // The condition holds back only a right PIN. A wrong one is answered while it is still true.
    signIn.waitWhile([&] { return isReading; });
    signIn.choosePinPerson(u"bat"_s);
    EXPECT_EQ(submit(u"0000"_s), PinSignInPhase::invalidPin) << "a wrong PIN is told at once";
    signIn.setPinDigits(u"4821"_s);
    Flows screen;
    screen.start(signIn.submitPinSignIn());
    // Each look moves the manual clock on by 20 ms, because a wait that runs on that clock would
    // otherwise never end.
    const auto passes = [&] {
        clock.advance(20ms);
        return signIn.state()->phase == PinSignInPhase::accepted;
    };
    // This deadline runs on real time, unlike the fixture's clock. It gives the hash check time to
    // finish, so that "submitting" afterwards means held back and not merely slow.
    const QDeadlineTimer aWhile(300);
    until([&] { return passes() || aWhile.hasExpired(); });
    EXPECT_EQ(signIn.state()->phase, PinSignInPhase::submitting);
    EXPECT_FALSE(*staff.access());
    isReading = false;
    until(passes);
    EXPECT_TRUE(*staff.access());
}

TEST_F(PinSignInTest, WhoLosesHerPlaceWhileThePinIsCheckedIsNotLetIn) {
    signIn.choosePinPerson(u"bat"_s);
    signIn.setPinDigits(u"4821"_s);
    Flows screen;
    screen.start(signIn.submitPinSignIn());
    // The change falls between the start of the attempt and its end, so the person has to be read
    // again after the check. Going by the row from the start would let her in.
    database.run("UPDATE mirror_staff SET status = 'suspended'");
    until([&] { return signIn.state()->phase != PinSignInPhase::submitting; });
    EXPECT_EQ(signIn.state()->phase, PinSignInPhase::inactive);
    EXPECT_FALSE(*staff.access());
}

TEST_F(PinSignInTest, ChoosesTheOnlyOneOrTheLastOne) {
    const auto both = staffOfferedForSignIn(database, {});
    signIn.preselectSignInPerson(both);
    EXPECT_EQ(signIn.state()->staffId, QString());
    settings.setLastPerson(u"dulam"_s);
    // The only person offered is chosen even though another one is remembered. With several on
    // offer, the remembered one decides.
    signIn.preselectSignInPerson({both[0]});
    EXPECT_EQ(signIn.state()->staffId, u"bat"_s);
    signIn.reset();
    signIn.preselectSignInPerson(both);
    EXPECT_EQ(signIn.state()->staffId, u"dulam"_s);
    // The office sends her to another branch: nobody would see whose PIN is asked for.
    signIn.preselectSignInPerson({both[0]});
    EXPECT_EQ(signIn.state()->staffId, u"bat"_s);
}

}  // namespace
}  // namespace zeq

/*
 * Takes a whole till through joining, signing in, locking and being revoked, against a shop server
 * that the test can stop, slow down in its decisions or make fail. The tests call the sign-in's
 * tasks as the screens would and read the outcome from the till's auth state, its database and the
 * shop's list of requests. Restarting the till on the same folder shows what was really stored.
 * Several tests break the line or kill the process midway, and joining again has to lead to a
 * working till.
 */
#include "app/server/device_sign_in.h"

#include <gtest/gtest.h>

#include <QProcess>

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/sample/sample_business.h"
#include "app/server/device_policy.h"
#include "app/server/till_access.h"
#include "tests/shop/shop_server.h"
#include "tests/support/till.h"

namespace zeq {
namespace {

using Status = DeviceRegistrationStatus;
using Reason = DeviceAccessErrorReason;

class DeviceSignInTest : public testing::Test {
  protected:
    DeviceSignInTest() {
        shop.start();
        startTill();
    }
    /// A new one, on a folder of its own.
    void startTill() {
        // The till goes before its folder: emplace destroys the old folder, and the till still
        // works in it.
        till.reset();
        folder.emplace();
        till.emplace(folder->path(), shop.url());
    }

    // Refers into the current till, so it has to be asked for again after startTill.
    DeviceSignIn& signIn() { return till->access().signIn(); }
    Status status() { return till->auth().registration.status; }
    std::optional<Reason> reason() { return till->auth().reason; }
    // For tests in which the shop approves by itself. A failed assertion returns from this helper
    // only, not from the test that called it.
    void join() {
        waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
        waitFor(signIn().checkJoinStatus());
        ASSERT_EQ(status(), Status::registered);
    }

    // The order keeps the shop and the folder alive until the till is destroyed.
    ShopServer shop;
    std::optional<QTemporaryDir> folder;
    std::optional<BareTill> till;
};

TEST_F(DeviceSignInTest, JoinsWithACodeAndStaysAMember) {
    // Without a delay set, the shop approves nothing by itself and the request waits for
    // decideAll.
    shop.access().approveAfter = std::nullopt;
    // Typed without its hyphen, in small letters and with spaces; the till keeps the tidy form.
    waitFor(signIn().sendJoinRequest(u" zeq101 "_s));
    const DeviceRegistration asked = till->auth().registration;
    EXPECT_EQ(asked.status, Status::pending);
    EXPECT_EQ(asked.joinCode, u"ZEQ-101"_s);
    EXPECT_EQ(asked.confirmationCode->size(), 4);

    till->restart();
    // The pending request, with its codes, has to come back from what was stored.
    EXPECT_EQ(till->auth().registration, asked);
    waitFor(signIn().pollJoinStatus());
    // A poll that finds no decision leaves the registration exactly as it was.
    EXPECT_EQ(till->auth().registration, asked);
    shop.access().decideAll(true);
    waitFor(signIn().pollJoinStatus());
    EXPECT_EQ(status(), Status::registered);
    EXPECT_EQ(till->auth().phase, AuthPhase::idle);
    EXPECT_EQ(till->auth().registration.tenantId, shop.cafe().id);
    EXPECT_FALSE(readTillBranch(till->database()).id.isEmpty());

    till->restart();
    EXPECT_EQ(status(), Status::registered);
    EXPECT_EQ(till->auth().registration.joinCode, u"ZEQ-101"_s) << "the next till is asked for it";
    EXPECT_EQ(readRegistrationId(till->database()), shop.cafe().id);
}

TEST_F(DeviceSignInTest, SaysWhyItCouldntJoin) {
    waitFor(signIn().sendJoinRequest(u"XYZ-999"_s));
    EXPECT_EQ(reason(), Reason::unknownTenant);
    shop.stop();
    waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
    EXPECT_EQ(reason(), Reason::offline);
    // A request that never reached the shop leaves nothing pending behind.
    EXPECT_EQ(status(), Status::unregistered);
    shop.start();

    shop.access().approveAfter = std::nullopt;
    waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
    EXPECT_EQ(reason(), std::nullopt);
    shop.access().decideAll(false);
    waitFor(signIn().checkJoinStatus());
    EXPECT_EQ(status(), Status::rejected);
    till->restart();
    // The refusal is stored, so a restart doesn't hide it.
    EXPECT_EQ(status(), Status::rejected);

    // The request has run out as soon as it is made. That ends in unregistered and not in
    // rejected, since nobody refused it.
    shop.access().requestLength = 0ms;
    waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
    waitFor(signIn().checkJoinStatus());
    EXPECT_EQ(reason(), Reason::requestExpired);
    EXPECT_EQ(status(), Status::unregistered);
}

TEST_F(DeviceSignInTest, CancelsWithoutALine) {
    shop.access().approveAfter = std::nullopt;
    waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
    shop.stop();
    // Giving up must work without the shop's consent, and the restart below shows that it was
    // stored.
    waitFor(signIn().cancelJoinRequest());
    EXPECT_EQ(status(), Status::unregistered);
    till->restart();
    EXPECT_EQ(status(), Status::unregistered);
}

// The quiet check gets the credential while somebody presses "check": asking twice must not lose it.
TEST_F(DeviceSignInTest, AQuietCheckAndALoudOneDontGetInEachOthersWay) {
    waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
    Flows screen;
    // The quiet one goes first, so its request is already on its way when the loud one starts.
    screen.start(signIn().pollJoinStatus());
    screen.start(signIn().checkJoinStatus());
    // The loud check shows itself at once, even though the quiet one is still running.
    EXPECT_EQ(till->auth().phase, AuthPhase::checking);
    until([&] { return !screen.anyRunning(); });
    EXPECT_EQ(status(), Status::registered);
    EXPECT_EQ(till->auth().phase, AuthPhase::idle);
    // Both checks made do with one request between them.
    EXPECT_EQ(shop.http().requestsTo(u"/v1/device-access/requests/collect"_s).size(), 1u);
}

// Three requests times four faults make twelve rounds, each with a till and folder of its own.
TEST_F(DeviceSignInTest, EveryStepOfJoiningCanBeLostAndTriedAgain) {
    const QString paths[] = {u"/v1/device-access/requests"_s, u"/v1/device-access/requests/collect"_s,
                             u"/v1/device-access/policy"_s};
    for (const QString& path : paths) {
        for (const Fault& fault :
             {Fault::dropped(), Fault::lostAnswer(), Fault::cutAfter(60), Fault::html()}) {
            startTill();
            shop.http().clearFaults();
            shop.http().fail(path, fault);
            // The till restarts after each step, so only what it has stored can carry it on. Three
            // tries must be enough.
            for (int tries = 0; tries < 3 && status() != Status::registered; ++tries) {
                waitFor(signIn().sendJoinRequest(u"ZEQ-101"_s));
                till->restart();
                waitFor(signIn().checkJoinStatus());
                till->restart();
            }
            EXPECT_EQ(status(), Status::registered) << path.toStdString() << fault.kind;
            // A till can be registered while its policy is still missing. With the faults gone it
            // has to fetch the policy by itself, and the wait below is for that.
            shop.http().clearFaults();
            till->restart();
            until([&] { return till->auth().registration.policy.has_value(); });
            EXPECT_EQ(readRegistrationId(till->database()), shop.cafe().id);
        }
    }
}

// Asks and checks over and over until the till is a member. The pause hands control back to the
// event loop, so the loop can't starve it. The pointer must stay valid until the task ends.
Task<> joinByAllMeans(DeviceSignIn* signIn) {
    while (signIn->state()->registration.status != Status::registered) {
        co_await signIn->sendJoinRequest(u"ZEQ-101"_s);
        co_await signIn->checkJoinStatus();
        co_await pause(1ms);
    }
}

/// The till of the next test, in a process of its own.
TEST(KilledTill, DISABLED_JoinsUntilItIsKilled) {
    // Disabled, so an ordinary run passes it by; the next test starts it and gives it the folder
    // and server through the environment.
    BareTill till(qEnvironmentVariable("ZEQ_TEST_FOLDER"), qEnvironmentVariable("ZEQ_TEST_SERVER"));
    waitFor(joinByAllMeans(&till.access().signIn()));
    // Stays alive after joining, so that the end comes from outside here too.
    until([] { return false; });
}

TEST_F(DeviceSignInTest, CanBeKilledAnywhereOnItsWayIn) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(u"ZEQ_TEST_SERVER"_s, shop.url());
    for (int kills = 0; kills < 12; ++kills) {
        startTill();
        environment.insert(u"ZEQ_TEST_FOLDER"_s, folder->path());
        // Only the folder is wanted. This process must let go of it before the other one opens it.
        till.reset();
        QProcess process;
        process.setProcessEnvironment(environment);
        // Starts this same test program again, limited to the disabled test.
        process.start(QCoreApplication::applicationFilePath(),
                      {u"--gtest_also_run_disabled_tests"_s, u"--gtest_filter=KilledTill.*"_s});
        ASSERT_TRUE(process.waitForStarted());
        // Waits for one, two or three more requests, by turns, so that the kill hits different
        // steps. With kills at 5 it is 1 + 5 % 3 = 3 requests, and then 5 turns of the event loop.
        const size_t requests = shop.http().requests().size() + 1 + size_t(kills) % 3;
        until([&] { return shop.http().requests().size() >= requests; });
        // Then somewhere between the answer and what the till keeps of it.
        for (int turn = 0; turn < kills; ++turn)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 1);
        process.kill();
        process.waitForFinished();

        // Opens the folder just as the killed process left it.
        till.emplace(folder->path(), shop.url());
        waitFor(joinByAllMeans(&signIn()));
        // Getting through to the end shows that the till is usable and not merely marked as
        // registered.
        waitFor(signIn().signInOwner(u"bolormaa@altangadas.example"_s, samplePassword));
        EXPECT_EQ(till->auth().phase, AuthPhase::done) << kills;
        EXPECT_EQ(readRegistrationId(till->database()), shop.cafe().id);
    }
}

TEST_F(DeviceSignInTest, AnOwnerPairsTheTillAndSignsIn) {
    waitFor(signIn().signInOwner(u"bolormaa@altangadas.example"_s, u"wrong"_s));
    EXPECT_EQ(reason(), Reason::invalidOwner);
    waitFor(signIn().signInOwner(u" bolormaa@altangadas.example "_s, samplePassword));
    // The password was right, but the till has no branch yet, so nobody is signed in until one is
    // chosen.
    EXPECT_EQ(reason(), Reason::branchChoiceRequired);
    const auto branches = till->auth().branches;
    // The test goes on to pick the second branch.
    ASSERT_GT(branches.size(), 1u);
    EXPECT_FALSE(*till->access().signedIn());

    // Strikes once: the second attempt goes through without the fault being cleared.
    shop.http().fail(u"/v1/devices/pair"_s, Fault::dropped());
    waitFor(signIn().chooseBranch(branches[1].id));
    EXPECT_EQ(reason(), Reason::offline);
    // The choices survive the failure, so the owner can choose again without typing the password.
    EXPECT_EQ(till->auth().branches, branches);
    waitFor(signIn().chooseBranch(branches[1].id));
    EXPECT_EQ(till->auth().phase, AuthPhase::done);
    EXPECT_EQ(readTillBranch(till->database()).id, branches[1].id);
    ASSERT_TRUE(*till->access().signedIn());
    EXPECT_EQ(till->access().signedIn().value()->displayName, u"Эзэмшигч"_s);
    EXPECT_EQ(till->access().currentActor(), (CurrentActor{ActorKind::owner, u"Эзэмшигч"_s}));
    EXPECT_EQ(permissionRefusal(till->host(), Permission::settingsWrite, true), std::nullopt);

    // Locking sends the person out but leaves the till a member; what it does from now on counts
    // as done by the system.
    till->access().lock();
    EXPECT_FALSE(*till->access().signedIn());
    EXPECT_EQ(status(), Status::registered);
    EXPECT_EQ(till->access().currentActor().kind, ActorKind::system);

    // Its secret can't be read any more: joined again, it stays where it was, under its own name.
    auto named = *readDeviceAccessPolicy(till->database());
    // The new name is written to the till's own database only, so finding it again after pairing
    // shows that it was carried over.
    named.displayName = u"Хаалганы касс"_s;
    storeDeviceAccessPolicy(till->database(), named);
    ASSERT_TRUE(QFile(folder->path() + u"/zeq.device_credential.secret"_s).resize(3));
    // This time no branch has to be chosen, because the till still knows its own.
    waitFor(signIn().signInOwner(u"bolormaa@altangadas.example"_s, samplePassword));
    EXPECT_EQ(till->auth().phase, AuthPhase::done);
    EXPECT_EQ(readTillBranch(till->database()).id, branches[1].id);
    EXPECT_EQ(till->access().terminal()->displayName, u"Хаалганы касс"_s);
}

TEST_F(DeviceSignInTest, AnOwnerOfSeveralBusinessesIsAskedForThisOne) {
    waitFor(signIn().signInOwner(u"batzaya@altangadas.example"_s, samplePassword));
    // A till without a business can't tell which one is meant. After joining, its own business
    // settles the question.
    EXPECT_EQ(reason(), Reason::tenantChoiceRequired);
    join();
    waitFor(signIn().signInOwner(u"batzaya@altangadas.example"_s, samplePassword));
    EXPECT_EQ(till->auth().phase, AuthPhase::done);
    EXPECT_EQ(till->auth().session->tenantId, shop.cafe().id);
    till->access().lock();
    // The password may be right, but this owner's business isn't the till's.
    waitFor(signIn().signInOwner(u"enkhjargal@sarnai.example"_s, samplePassword));
    EXPECT_EQ(reason(), Reason::differentTenant);
    EXPECT_FALSE(*till->access().signedIn());
}

/// The till is locked while a slow line carries the password.
TEST_F(DeviceSignInTest, AnOwnerWhoHasGoneIsntSignedIn) {
    // Once as a stranger and once as a member, since signing in takes a different way in each
    // case.
    for (const bool isMember : {false, true}) {
        if (isMember) join();
        Flows window;
        window.start(signIn().signInOwner(u"bolormaa@altangadas.example"_s, samplePassword));
        // Makes sure that the password is still on its way when the till is locked.
        ASSERT_EQ(till->auth().phase, AuthPhase::authenticating);
        till->access().lock();
        until([&] { return !till->auth().isBusy(); });
        EXPECT_FALSE(*till->access().signedIn());
        // Compares the whole state, so no reason, branch or session may be left from the abandoned
        // sign-in.
        EXPECT_EQ(till->auth(), (AuthState{till->auth().registration, AuthPhase::idle}));
    }
}

TEST_F(DeviceSignInTest, ARevokedTillSendsEveryoneOutAndAsksAgain) {
    // The till is restarted under this clock, so that its checks run by it and advance can make
    // them due.
    ManualClock clock(now());
    till->restart();
    join();
    MirrorStaffRow person;
    person.id = u"s1"_s;
    till->database().put(person);
    till->access().staff().signIn(person, AccessSource::pin);
    shop.access().revoke(till->access().terminal()->deviceId);
    // No one touches the till; the regular check has to notice the revocation.
    clock.advance(60s);
    until([&] { return status() != Status::registered; });
    EXPECT_EQ(till->auth().registration.reason, Reason::revoked);
    EXPECT_FALSE(*till->access().signedIn());
    till->restart();
    EXPECT_EQ(till->auth().registration.reason, Reason::revoked) << "without a line, too";

    // Uses the join code that was kept, so nobody has to type it again.
    waitFor(signIn().resendJoinRequest());
    waitFor(signIn().checkJoinStatus());
    EXPECT_EQ(status(), Status::registered);
    // The till came back to the same business, so its copies were never cleared.
    EXPECT_TRUE(staffRowById(till->database(), u"s1"_s));
}

}  // namespace
}  // namespace zeq

/*
 * Checks how a till works out whether it still belongs to a business. That knowledge lies in two
 * places, the enrollment and policy in the database and the secrets in files, and the tests bring
 * these into some state, call the service and compare the registration it returns with what is
 * stored afterwards. The server is scripted and answers with a valid policy until a test replaces
 * the answer. Time comes from a manual clock, so expiry and repeated checks need no waiting.
 */
#include "app/server/device_access.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/staff.h"
#include "app/server/device_sign_in.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"

namespace zeq {
namespace {

using Phase = EnrollmentPhase;
using Status = DeviceRegistrationStatus;

class DeviceAccessTest : public testing::Test {
  protected:
    DeviceAccessTest() {
        // The lambda reads serverPinHash at each request. The joined text is a temporary that
        // lives until the return expression is done, so the pointer from constData holds for the
        // call.
        http.setAnswer([this](const HttpCall&) {
            return ScriptedHttp::json(
                200, (R"({"device_id":"d1","display_name":"Касс 1","access_preset":"register",
                "capabilities":[],"version":1,"updated_at":"2026-01-01T00:00:00Z","tenant_id":"t1","pin_hash":")" +
                      serverPinHash + "\"}")
                         .constData());
        });
    }

    // First of the members, so the time is fixed before the others are built and until they are
    // gone.
    ManualClock clock{Instant(1000h)};
    // Declared before the store that gets its path, so the folder is removed only after the store
    // is destroyed.
    QTemporaryDir folder;
    SecretStore store{folder.path(), {}};
    DeviceCredentials credentials{store};
    Database database{u":memory:"_s};
    QByteArray serverPinHash = "$server";
    ScriptedHttp http;
    ApiClient api{u"https://api.example.mn"_s,
                  [this] { return credentials.readDeviceCredential().value_or(QString()); }, http};
    DeviceAccessService service{database, api, credentials};
};

// What a till finds that was stopped between two steps of joining.
TEST_F(DeviceAccessTest, StartsFromWhateverWasKept) {
    const Instant later = now() + 1h, before = now() - 1h;
    // A pending request survives only with its handle and before its expiry. A credential
    // outweighs both: pending with one becomes registered even when the time is over. Secrets
    // without a stored phase don't make a member, and a registered phase without its credential is
    // dropped. An unauthorized till is reported as revoked but keeps its own phase.
    struct {
        std::optional<Phase> phase;
        bool credential, handle;
        Instant expiry;
        Status status;
        // Empty means that the enrollment is gone from the database.
        std::optional<Phase> phaseAfter;
    } cases[] = {
        {{}, true, true, later, Status::unregistered, {}},
        {Phase::pending, false, true, later, Status::pending, Phase::pending},
        {Phase::pending, false, true, before, Status::unregistered, {}},
        {Phase::pending, false, false, later, Status::unregistered, {}},
        {Phase::pending, true, true, before, Status::registered, Phase::registered},
        {Phase::rejected, false, false, before, Status::rejected, Phase::rejected},
        {Phase::registered, true, false, later, Status::registered, Phase::registered},
        {Phase::revoked, true, false, later, Status::revoked, Phase::revoked},
        {Phase::unauthorized, true, false, later, Status::revoked, Phase::unauthorized},
        {Phase::registered, false, false, later, Status::unregistered, {}},
    };
    for (const auto& test : cases) {
        // The rows share one fixture, and the database and the two secrets are cleared separately,
        // or a row would start with what the last one left.
        forgetDeviceData(database);
        credentials.deleteDeviceCredential();
        credentials.deleteEnrollmentHandle();
        if (test.phase) storeDeviceEnrollment(database, {*test.phase, u"t1"_s, {}, test.expiry});
        if (test.credential) credentials.writeDeviceCredential(u"secret"_s);
        if (test.handle) credentials.writeEnrollmentHandle(u"handle"_s);
        // The row's index, for the message of a failed check.
        const auto at = &test - cases;
        EXPECT_EQ(service.restoreRegistration().status, test.status) << at;
        const auto after = readDeviceEnrollment(database);
        EXPECT_EQ(after ? std::optional(after->phase) : std::nullopt, test.phaseAfter) << at;
    }
}

TEST_F(DeviceAccessTest, AnUnreadableCredentialTakesNothingWithIt) {
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    // Stands for the copies of the business's data, which must still be there after the failed
    // read.
    database.put(MirrorStaffRow{.id = u"s1"_s});
    credentials.writeDeviceCredential(u"secret"_s);
    const QString path = folder.filePath(u"zeq.device_credential.secret"_s);
    QFile::copy(path, path + u".good"_s);
    // Three bytes are left, so the file exists but its secret can't be read. That is a different
    // case from a missing credential, which ends the registration.
    QFile(path).resize(3);

    DeviceSignIn signIn(service, api);
    signIn.start();
    // People sign in and sell on; what is wrong is told.
    EXPECT_EQ(signIn.state()->registration.status, Status::registered);
    EXPECT_EQ(signIn.state()->registration.reason, DeviceAccessErrorReason::credentialUnreadable);
    EXPECT_TRUE(database.find<MirrorStaffRow>(u"s1"_s));

    QFile::remove(path);
    // QFile::copy doesn't overwrite, hence the removal before it.
    QFile::copy(path + u".good"_s, path);
    // Nobody tells the till that the file is back; the check that falls due within 60 s has to
    // find out, and settle lets it run.
    clock.advance(60s);
    settle();
    EXPECT_EQ(signIn.state()->registration.status, Status::registered);
    EXPECT_EQ(signIn.state()->registration.reason, std::nullopt);
}

// A router, or what stands before a server that is being updated.
TEST_F(DeviceAccessTest, WhatStandsBeforeTheServerTakesNoTillAway) {
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    credentials.writeDeviceCredential(u"secret"_s);
    // Taken while the server still answers with a policy, and handed in unchanged for each row
    // below.
    const DeviceRegistration registration = waitFor(service.refreshRegistration({}));
    // The status alone doesn't decide: a 401 or 404 with a web page changes nothing, while the
    // server's own error codes, or a 401 with an empty body, end the membership. The rows that
    // keep the till come first, because the later ones revoke it.
    struct {
        int status;
        const char* answer;
        Status after;
    } const cases[]{
        {404, "<html>Not Found</html>", Status::registered},
        {401, "<html>Sign in</html>", Status::registered},
        {401, "", Status::revoked},
        {404, R"({"error":{"code":"device_access.unknown_device"}})", Status::revoked},
        {401, R"({"error":{"code":"auth.invalid_credential"}})", Status::revoked},
    };
    for (const auto& test : cases) {
        // Holds the row by reference, which is enough since each round sets a new answer before it
        // asks.
        http.setAnswer([&](const HttpCall&) { return ScriptedHttp::json(test.status, test.answer); });
        EXPECT_EQ(waitFor(service.refreshRegistration(registration)).status, test.after) << test.answer;
    }
}

TEST_F(DeviceAccessTest, AnIdleTillWritesNothing) {
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    credentials.writeDeviceCredential(u"secret"_s);
    waitFor(service.refreshRegistration({}));
    // Counted after the first refresh, which has to store the policy. The second gets the same
    // answer and must not write at all.
    const quint64 writes = database.writes();
    waitFor(service.refreshRegistration({}));
    EXPECT_EQ(database.writes(), writes);
}

TEST_F(DeviceAccessTest, APinThatStillWaitsForTheServerGoesOnCounting) {
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    credentials.writeDeviceCredential(u"secret"_s);
    // Asks the server again and gives the PIN hash of the resulting policy.
    const auto refresh = [&] { return waitFor(service.refreshRegistration({})).policy->pinHash; };
    EXPECT_EQ(refresh(), u"$server"_s);
    DeviceAccessPolicy policy = *readDeviceAccessPolicy(database);
    policy.pinHash = u"$mine"_s;
    storeDeviceAccessPolicy(database, policy);
    // The path names this device and its PIN. While such an operation waits in the outbox, the
    // server's hash is older than the till's and must not replace it.
    const Json payload{{"path", "/device-access/devices/d1/pin"}};
    enqueueOutboxOperation(database, {u"api.call"_s, now(), payload});
    EXPECT_EQ(refresh(), u"$mine"_s);
    EXPECT_EQ(readDeviceAccessPolicy(database)->pinHash, u"$mine"_s);
    // Once the operation is accepted, the server's word counts again.
    database.run("UPDATE outbox_records SET state = 'accepted'");
    EXPECT_EQ(refresh(), u"$server"_s);
}

}  // namespace
}  // namespace zeq

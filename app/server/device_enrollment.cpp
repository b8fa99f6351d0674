/*
 * Keeps the till's enrollment, turns it into the DeviceRegistration that callers work with, and
 * tells join codes from business ids. Storing or forgetting an enrollment also settles the data
 * around it in the same transaction: work is restamped when the business's id becomes known, and
 * the copies of a business's data are deleted when the till leaves it. A tenant may hold a code or
 * an id, so withoutJoinCode and joinCodeOrNull split the two where only one will do.
 */
#include "app/server/device_enrollment.h"

#include <QCryptographicHash>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/join_code.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

/// Everything that belongs to the server's copy of a business, and nothing that the till did itself.
void emptyBusinessCopies(Database& database) {
    for (const Table* table : allTables()) {
        if (table->name().startsWith("mirror_")) database.run("DELETE FROM " + table->name());
    }
    // These lack the mirror_ prefix and have to be listed by name. The policy and the join code
    // are among them, so both must be stored after a change of registration, not before.
    for (const char* table : {"pending_mirror_edits", "stock_level_answers", "loan_balance_answers",
                              "sync_pull_states", "device_policies", "device_join_codes"})
        database.run("DELETE FROM " + QByteArray(table));
}

void restampWork(Database& database, const QString& from, const QString& to) {
    for (const Table* table : allTables()) {
        // Tables are picked by their column, so a new one with a registration column takes part
        // without a change here.
        if (!table->column("registration")) continue;
        // A row whose place is taken keeps its old stamp: it was made by an earlier membership.
        database.run("UPDATE OR IGNORE " + table->name() + " SET registration = ? WHERE registration = ?", to,
                     from);
    }
}

/// What the till did while it didn't know its business's id belongs to that business. Once it knew, a change
/// means that it has left.
void changeRegistration(Database& database, const QString& before, const QString& after) {
    if (before == after) return;
    // A join code counts as not knowing the id. From "" to "t1", rows stamped "" become "t1"; from
    // "t1" to "t2", rows keep "t1" and only the copies go.
    if (withoutJoinCode(before).value_or(QString()).isEmpty()) {
        restampWork(database, before, after);
    } else {
        emptyBusinessCopies(database);
    }
}

}  // namespace

template <>
std::span<const Name<EnrollmentPhase>> namesOf<EnrollmentPhase>() {
    static constexpr Name<EnrollmentPhase> names[] = {
        {EnrollmentPhase::pending, u"pending"},           {EnrollmentPhase::rejected, u"rejected"},
        {EnrollmentPhase::registered, u"registered"},     {EnrollmentPhase::revoked, u"revoked"},
        {EnrollmentPhase::unauthorized, u"unauthorized"},
    };
    return names;
}

std::optional<DeviceEnrollment> readDeviceEnrollment(Database& database) {
    const auto row = database.find<DeviceRegistrationRow>(1);
    const auto phase = row ? fromWire<EnrollmentPhase>(row->phase) : std::nullopt;
    // A missing row and an unknown phase both read as no enrollment.
    if (!phase) return {};
    return DeviceEnrollment{*phase, row->tenantId, row->deviceId, row->requestExpiresAt,
                            row->rejectionReason};
}

void storeDeviceEnrollment(Database& database, const DeviceEnrollment& enrollment) {
    // Starts from a new row, so what the caller leaves out, such as a request's expiry, isn't
    // carried over from the old one.
    DeviceRegistrationRow row;
    row.phase = wireText(enrollment.phase);
    row.tenantId = enrollment.tenant;
    row.deviceId = enrollment.deviceId;
    row.requestExpiresAt = enrollment.requestExpiresAt;
    row.rejectionReason = enrollment.rejectionReason;
    row.updatedAt = now();
    database.transaction([&] {
        const QString before = readRegistrationId(database);
        database.put(row);
        // Compares the id from before the put with the one after it. The join code is put after
        // this step, which may empty device_join_codes.
        changeRegistration(database, before, readRegistrationId(database));
        if (const auto code = joinCodeOrNull(enrollment.tenant)) database.put(DeviceJoinCodeRow{1, *code});
    });
}

void forgetDeviceData(Database& database) {
    database.transaction([&] {
        const auto enrollment = readDeviceEnrollment(database);
        const QString registration = readRegistrationId(database);
        // For device "d7" the empty stamp becomes "device:d7", which a later restamping of empty
        // stamps no longer matches.
        if (enrollment && enrollment->deviceId && registration.isEmpty()) {
            // Its business never became known: the next one must not inherit this work.
            restampWork(database, registration, u"device:"_s + *enrollment->deviceId);
        }
        database.run("DELETE FROM device_registrations");
        emptyBusinessCopies(database);
    });
}

bool isJoinCodeFormat(const QString& text) {
    static const QRegularExpression form(u"[A-Za-z]{3}-[0-9]{3}"_s);
    // Small letters and spaces around the code are accepted, but the hyphen is required.
    return matchesWhole(form, text.trimmed());
}

QString tidyJoinCode(const QString& text) {
    QString code = text.trimmed().toUpper();
    // "abc123" becomes "ABC-123". "abcdef" gets a hyphen too but then fails the test, and the text
    // comes back just as it was typed, because it may be an id.
    if (code.size() == 6) code.insert(3, u'-');
    return isJoinCodeFormat(code) ? code : text;
}

std::optional<QString> joinCodeOrNull(const std::optional<QString>& tenant) {
    return tenant && isJoinCodeFormat(*tenant) ? tenant : std::nullopt;
}

std::optional<QString> withoutJoinCode(const std::optional<QString>& tenant) {
    return tenant && isJoinCodeFormat(*tenant) ? std::nullopt : tenant;
}

QString joinConfirmationCode(const QString& handle) {
    const QByteArray digest = QCryptographicHash::hash(handle.toUtf8(), QCryptographicHash::Sha256);
    // The first three bytes form a number from 0 to 16777215; quint8 keeps bytes above 127 from
    // turning negative. Bytes 1, 2, 3 give 66051, the remainder by 9000 is 3051, and the code is
    // 4051. The result has four digits, from 1000 to 9999.
    const int number = quint8(digest[0]) << 16 | quint8(digest[1]) << 8 | quint8(digest[2]);
    return QString::number(1000 + number % 9000);
}

DeviceRegistration registrationStateFrom(Database& database, EnrollmentPhase phase,
                                         const std::optional<QString>& tenantId,
                                         const std::optional<DeviceAccessPolicy>& policy,
                                         const std::optional<QString>& deviceName) {
    DeviceRegistration registration;
    // Every phase but registered shows as revoked, and the reason set below tells revoked from
    // unauthorized. A pending or rejected request therefore has to go through requestStateFrom.
    registration.status = phase == EnrollmentPhase::registered ? DeviceRegistrationStatus::registered
                                                               : DeviceRegistrationStatus::revoked;
    registration.tenantId = tenantId;
    if (const auto joined = database.find<DeviceJoinCodeRow>(1)) registration.joinCode = joined->code;
    registration.deviceName = policy ? policy->displayName : deviceName;
    registration.policy = policy;
    if (phase == EnrollmentPhase::revoked) registration.reason = DeviceAccessErrorReason::revoked;
    if (phase == EnrollmentPhase::unauthorized) {
        registration.reason = DeviceAccessErrorReason::credentialRejected;
    }
    return registration;
}

DeviceRegistration requestStateFrom(DeviceRegistrationStatus status, const std::optional<QString>& tenant,
                                    const std::optional<QString>& handle) {
    DeviceRegistration registration;
    registration.status = status;
    // The tenant comes out either as an id or as a code, and the other stays empty. Only a handle
    // marks a waiting request and gives it a confirmation code.
    registration.tenantId = withoutJoinCode(tenant);
    registration.joinCode = joinCodeOrNull(tenant);
    registration.hasRequest = handle.has_value();
    if (handle) registration.confirmationCode = joinConfirmationCode(*handle);
    return registration;
}

}  // namespace zeq

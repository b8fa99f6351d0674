/*
 * Sets up a till for the tests of members, with a scripted server behind it. The constructor fills
 * the tables, scripts the answers, starts the shop with all modules and signs in an owner, in that
 * order. Tests then steer it through its fields: json is the body of every answer, isOffline cuts
 * the line, and sends decides whether a push accepts what waits. Changes made through the module
 * end up in outbox_records, where push() or answerLast() settles them.
 */
#pragma once

#include "app/admin/admin_module.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/sync.h"
#include "app/drawer/drawer.h"
#include "app/members/members_module.h"
#include "app/sync/sync_messages.h"
#include "tests/support/office.h"

namespace zeq {

/// The members' part of a till; the test plays the server and whoever is signed in.
struct MembersTill : Office {
    MembersTill() {
        database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"tenant"_s});
        database.put(MirrorMemberTierRow{
            .id = u"plain"_s, .name = u"Энгийн"_s, .pointsEnabled = true, .active = true});
        database.put(MirrorMemberTierRow{.id = u"gold"_s,
                                         .name = u"Алтан"_s,
                                         .loanEnabled = true,
                                         .loanLimitMinor = 100'000,
                                         .active = true});
        // Бат starts with 10'000 left before his limit; the sums in the credit tests build on
        // these numbers.
        database.put(MirrorLoanBalanceRow{.id = u"bat"_s,
                                          .loanEnabled = true,
                                          .creditLimitMinor = 100'000,
                                          .balanceMinor = 90'000,
                                          .entryCount = 3});
        http.setAnswer([this](const HttpCall& call) { return answer(call); });
        database.put(MirrorPaymentMethodRow{.id = u"cash"_s,
                                            .code = u"CASH"_s,
                                            .kind = u"cash"_s,
                                            .displayName = u"Бэлэн мөнгө"_s,
                                            .enabled = true});
        database.put(MirrorPaymentMethodRow{.id = u"qpay"_s,
                                            .code = u"QPAY"_s,
                                            .kind = u"qpay"_s,
                                            .displayName = u"QPay"_s,
                                            .enabled = true,
                                            .sortOrder = 1});
        std::vector<TillModule> modules = admin.modules();
        modules.push_back(module.module());
        modules.push_back(people());
        // Takes the place of the sync module, so that a command to push now ends in push() below.
        modules.push_back({.id = u"sync"_s, .handlers = {carriesOut<PushNowCommand>([this](PushNowCommand) {
                                                return push();
                                            })}});
        shop.start(std::move(modules));
        signIn({u"owner"_s});
    }
    // Path and method don't matter: every request gets the same body and an ETag of version 7. A
    // body may therefore hold the keys of several requests at once.
    HttpAnswer answer(const HttpCall&) {
        if (isOffline) ScriptedHttp::offline();
        return {200, {{"ETag", "\"7-abc\""}}, json};
    }
    void signIn(std::set<QString> roles) {
        staff.set(StaffAccess{.staffId = u"bold"_s,
                              .displayName = u"Болд"_s,
                              .roles = std::move(roles),
                              .permissions = {u"customers.write"_s}});
    }
    // Staff and the open day are handed out by reference, so a test that sets them later is seen
    // by whoever watches.
    TillModule people() {
        return {.id = u"staff"_s,
                .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                             answers<DayOpenQuery>([this](auto&) -> auto& { return isDayOpen; }),
                             answers<CurrentActorQuery>([](auto&) {
                                 return CurrentActor{ActorKind::device, u"Болд"_s};
                             })}};
    }
    /// Whatever waits arrives, unless there is no line.
    Task<SyncPushRunResult> push() {
        // Only pending records are accepted; rejected ones and those set aside keep their state.
        // The balances aren't touched, so a test stores the server's new balance itself.
        if (!isOffline && sends)
            database.run(
                "UPDATE outbox_records SET state = 'accepted', attempts = 1, resolved_at = ? "
                "WHERE state = 'pending'",
                now());
        co_return SyncPushRunResult();
    }
    // Takes the bare array of members. The body stays in json afterwards and also answers later
    // requests until a test replaces it.
    void readList(const char* members) {
        json = QByteArray("{\"customers\":") + members + "}";
        waitFor(module.members().read());
    }
    QStringList names() {
        QStringList names;
        for (const MemberProfile& member : *shop.answer(MembersQuery{}))
            names << member.name;
        return names;
    }
    std::optional<LoanFailure> charge(qint64 amount, const QString& reason = {}) {
        return shop.answer(CheckMemberCreditQuery{{}, u"bat"_s, Tugriks(amount), reason});
    }
    // Settles the record with the highest seq, whatever its state, so the same record can be
    // accepted or rejected first and set aside later.
    void answerLast(const char* state, const QString& response = {}) {
        database.run(
            "UPDATE outbox_records SET state = ?, attempts = 1, resolved_at = ?, response = ? WHERE seq = "
            "(SELECT MAX(seq) FROM outbox_records)",
            QString::fromLatin1(state), now(), response);
    }

    bool isOffline = false;
    /// Else what is queued stays for the test to answer.
    bool sends = false;
    QByteArray json = "{}";
    Host shop;
    AdminModule admin{database};
    Observable<std::optional<StaffAccess>> staff;
    Observable<bool> isDayOpen{true};
    // Comes last because it is built with the database and the shop, and so is destroyed before
    // the shop.
    MembersModule module{database, shop, client()};
};

// Four entries of which two count: the one without an id and the inactive one have to be dropped.
// Дорж has no level and a masked contact, and several tests rest on that.
inline constexpr char twoMembers[] =
    R"([{"id":"bat","name":"Бат","phone":"9911-2233","version":4,"tier_id":"gold"},
    {"id":"dorj","name":"Дорж","contact_masked":true,"version":1},{"name":"nobody"},
    {"id":"gone","name":"Явсан","active":false}])";

}  // namespace zeq

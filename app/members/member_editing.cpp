/*
 * Checks and queues changes to members, their levels and their credit terms. A refusal comes back
 * as a text with the field it belongs to, and none means that the write is in the queue, not that
 * the server has taken it. Changes to a member or their terms name the version they start from.
 * Where a write alters credit terms, it names the balance rows it touches, and the same terms are
 * stored in those rows here, so that the till goes by them at once. The newest bodies of members
 * and terms are fetched from the server when asked for.
 */
#include "app/members/member_editing.h"

#include <algorithm>

#include "app/admin/audit_event.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/members/loan_policy.h"
#include "app/server/api_failure.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

const char balanceKind[] = "customer_loan_balance";

// Phones are compared by digits alone, so "9911-2233" is like "99112233". A draft without digits
// matches nobody by phone, or all members without one would look alike. The name alone is enough
// for a match.
bool isLike(const MemberProfile& member, const MemberDraft& draft) {
    const QString phone = phoneDigits(draft.phone);
    return (!phone.isEmpty() && phoneDigits(member.phone) == phone) ||
           member.name.trimmed().compare(draft.name.trimmed(), Qt::CaseInsensitive) == 0;
}

// Empty: the member may be edited. None has to be asked first, as the second check looks into the
// member.
QString unreadableText(const std::optional<ServerMember>& member) {
    if (!member)
        return u"Энэ гишүүнийг серверээс уншаагүй тул засах боломжгүй. Сервертэй холбогдоод дахин нээнэ үү."_s;
    return member->contactMasked ? u"Энэ гишүүний утас, имэйл нуугдсан тул энд засах боломжгүй."_s
                                 : QString();
}

Json bodyOf(const MirrorMemberTierRow& row) {
    return {{"name", row.name},
            {"points_enabled", row.pointsEnabled},
            {"loan_enabled", row.loanEnabled},
            {"loan_limit", moneyJson(Tugriks(row.loanLimitMinor))},
            {"active", row.active}};
}

// Names the whole record, level included. `change` and `newestMember` take out what they mustn't
// send, so a key added here reaches both.
Json bodyOf(const ServerMember& member) {
    return {{"name", member.name},   {"kind", member.kind},     {"phone", member.phone},
            {"email", member.email}, {"tax_id", member.taxId},  {"note", member.note},
            {"active", true},        {"tier_id", member.tierId}};
}

// The same keys serve the new terms, those they replace and the newest ones from the server, so
// the three can be set against each other.
Json termsBody(bool enabled, Tugriks limit) {
    return {{"loan_enabled", enabled}, {"credit_limit", moneyJson(limit)}};
}

QString termsPath(const QString& memberId) {
    return u"/customers/%1/loan/terms"_s.arg(pathSegment(memberId));
}

// Without a version the write names none, as for a member who is only being created. The group is
// the one `saveCreditTerms` uses, so a member's own writes and those of their terms stand in one
// group.
ServerWrite memberWrite(const QString& method, const QString& id, std::optional<qint64> version,
                        std::optional<Json> body) {
    return {.method = method,
            .path = method == u"POST" ? u"/customers"_s : u"/customers/"_s + pathSegment(id),
            .body = std::move(body),
            .ifMatch = version ? std::optional(ifMatchValue(*version)) : std::nullopt,
            .group = u"customer:"_s + id};
}

}  // namespace

// Stands where a refusal otherwise names a field. It marks the one refusal that a second `save`
// with `anyway` set gets past.
const QString likeAnother = u"customer-save-anyway"_s;

// Empty: allowed. Nobody signed in and somebody who isn't the owner get different texts.
QString creditTermsRefusal(const std::optional<StaffAccess>& person) {
    if (!person) return signInFirstText;
    return person->isOwner() ? QString() : u"Буцаалт, тэглэлтийг зөвхөн эзэмшигч хийнэ."_s;
}

QString tierRefusal(const std::optional<StaffAccess>& person) {
    if (!person) return signInFirstText;
    return person->isOwner() ? QString() : u"Түвшинг зөвхөн эзэмшигч тохируулна."_s;
}

QString creditLimitText(bool loanEnabled, Tugriks limit) {
    if (!loanEnabled) return u"—"_s;
    return limit.isZero() ? u"Хязгааргүй"_s : formatMoney(limit);
}

MemberEditing::MemberEditing(Database& database, Host& host, const ModuleApiClient& api, MemberList& members,
                             const CreditLedger& credit)
    : database_(database),
      host_(host),
      api_(api),
      members_(members),
      credit_(credit),
      tiers_(database, api, u"member_tier"_s, u"/customers/tiers"_s, bodyOf) {
    tellBodies();
}

// The till has no copies of members and their terms: what somebody else has changed stands at the server.
void MemberEditing::tellBodies() {
    api_.bodies().tell(u"/customers/*"_s,
                       RecordBodies::FromServer([this](QString id) { return newestMember(std::move(id)); }));
    api_.bodies().tell(u"/customers/*/loan/terms"_s,
                       RecordBodies::FromServer([this](QString id) { return newestTerms(std::move(id)); }));
}

// There are three outcomes: none when the server couldn't be read, an empty body when the member
// is gone, and otherwise the body with its version. Reading first matters, as `atServer` is only
// asked after a read that had no problem.
Task<std::optional<RecordBody>> MemberEditing::newestMember(QString id) {
    co_await members_.read();
    if (*members_.problem() != MemberReadProblem::none) co_return std::nullopt;
    const auto member = members_.atServer(id);
    // Somebody has deleted them: the server says so to whoever changes them.
    if (!member) co_return RecordBody();
    RecordBody newest{bodyOf(*member), ifMatchValue(member->version)};
    // Whoever is given a level gets its terms: only a change of it names one.
    newest.body.erase("tier_id");
    // They would go back with their stars; what a body doesn't name stays.
    if (member->contactMasked) {
        for (const char* hidden : {"phone", "email"})
            newest.body.erase(hidden);
    }
    co_return newest;
}

Task<std::optional<RecordBody>> MemberEditing::newestTerms(QString id) {
    try {
        ApiRequest request{.path = u"/v1"_s + termsPath(id)};
        const ApiResponse answer = co_await api_.request(std::move(request), ApiActor::owner);
        const Fields terms = Fields(answer.json, id, Fields::lenient).object("terms");
        const auto limit = terms.optionalObject("credit_limit");
        const auto version = versionInTag(answer.etag);
        // The version comes from the tag if that has a number, and otherwise from the terms
        // themselves. Terms with neither can't be used.
        co_return RecordBody{
            termsBody(terms.flag("loan_enabled"), Tugriks(limit ? limit->integer("amount") : 0)),
            ifMatchValue(version ? *version : terms.integer("version"))};
    } catch (const ApiFailure& failure) {
        // As with the member themselves.
        const bool isGone = failure.kind == ApiFailureKind::notFound && !failure.isPage;
        // A "not found" that is a page doesn't count as an answer about this member, so it gives
        // none and not the empty body that means gone.
        co_return isGone ? std::optional(RecordBody()) : std::nullopt;
    } catch (const Failure&) {
        co_return std::nullopt;
    }
}

// Finds inactive levels too; `refusalOf` is what keeps members from being moved to them. None: no
// level, or one that isn't known here.
std::optional<MemberTier> MemberEditing::tierOf(const std::optional<QString>& id) const {
    if (!id) return {};
    for (MemberTier& tier : readMemberTiers(database_)) {
        if (tier.id == *id) return tier;
    }
    return {};
}

// The check for somebody alike comes last, as it is the only one that `anyway` waives. Rights,
// name and level are checked on each call.
std::optional<Refusal> MemberEditing::refusalOf(const MemberDraft& draft, bool anyway) const {
    if (const auto refusal = permissionRefusal(host_, Permission::customersWrite))
        return Refusal{*refusal, {}};
    if (draft.name.trimmed().isEmpty()) return Refusal{fillInText, u"customer-name"_s};
    const auto& all = *members_.profiles();
    const auto known = std::ranges::find(all, draft.id, &MemberProfile::id);
    // Somebody new is compared with an empty profile, which has no level and no credit. So anybody
    // who may edit members can give them a level without credit, while one with credit needs the
    // owner.
    const MemberProfile before = known == all.end() ? MemberProfile() : *known;
    if (draft.tierId != before.tierId) {
        const auto tier = tierOf(draft.tierId);
        if (draft.tierId && (!tier || !tier->active))
            return Refusal{u"Идэвхгүй түвшинд гишүүн шилжүүлэх боломжгүй."_s, u"customer-tier"_s};
        // Who isn't the owner may move members between levels of equal terms.
        const bool mayOwe = tier && tier->loanEnabled;
        // Limits count only where the level gives credit. From a limit of 500000 to a level with
        // 500000 is equal, to one with 300000 isn't, and two sides without credit are equal
        // whatever their limits.
        const bool isEqual =
            mayOwe == before.loanEnabled && (!mayOwe || tier->loanLimit == before.creditLimit);
        if (!isEqual && !tierRefusal(*host_.answer(SignedInStaffQuery{})).isEmpty())
            return Refusal{u"Түвшинг зөвхөн эзэмшигч тохируулна."_s, u"customer-tier"_s};
    }
    if (anyway) return {};
    for (const MemberProfile& member : all) {
        // The member's own id is left out, or each edit would find the member themselves. The text
        // of this refusal is the name of the one who is alike.
        if (member.id != draft.id && isLike(member, draft)) return Refusal{member.name, likeAnother};
    }
    return {};
}

std::optional<Refusal> MemberEditing::save(const MemberDraft& typed, bool anyway, QString* created) {
    // The trimmed copy is what is both checked and sent, so the spaces around a phone or name
    // never reach the server.
    MemberDraft draft = typed;
    for (QString* text : {&draft.name, &draft.phone, &draft.email})
        *text = text->trimmed();
    if (auto refusal = refusalOf(draft, anyway)) return refusal;
    if (draft.id.isEmpty()) {
        const QString id = create(draft);
        if (created) *created = id;
        return {};
    }
    const auto member = members_.member(draft.id);
    if (const QString text = unreadableText(member); !text.isEmpty()) return Refusal{text, {}};
    // The member is there: for none `unreadableText` has given a text, and the save has ended
    // above.
    change(*member, draft);
    return {};
}

QString MemberEditing::create(const MemberDraft& draft) {
    // The id is made here, not by the server, so the queued write, the stored terms and the caller
    // can all name the member straight away.
    const QString id = newUuidV7();
    Json body{
        {"id", id}, {"name", draft.name}, {"phone", draft.phone}, {"email", draft.email}, {"active", true}};
    if (draft.tierId) body["tier_id"] = *draft.tierId;
    if (draft.consentAt) body["data_consent_at"] = isoText(*draft.consentAt);
    ServerWrite write = memberWrite(u"POST"_s, id, {}, std::move(body));
    const auto tier = tierOf(draft.tierId);
    // With a level the member gets its terms, which are stored in the balance row named here.
    // Without one no row is written, and none is named.
    if (tier) write.touched = {{balanceKind, id}};
    api_.write(write, [&] {
        if (tier) storeTerms(id, tier->loanEnabled, tier->loanLimit);
    });
    // He may be given credit, or an hour, in the next minute: for both the server has to know him.
    flows_.start(host_.carryOut(PushNowCommand()), u"send a new member"_s);
    return id;
}

// Starts from the server's record so that fields the draft doesn't have, such as the tax id and
// the note, go back unchanged.
void MemberEditing::change(const ServerMember& member, const MemberDraft& draft) {
    ServerMember changed = member;
    changed.name = draft.name;
    changed.phone = draft.phone;
    changed.email = draft.email;
    changed.tierId = draft.tierId;
    Json body = bodyOf(changed);
    const bool changesTier = draft.tierId != member.tierId;
    // Naming the same level again would put its terms over those that `saveCreditTerms` has given
    // this member alone.
    if (!changesTier) body.erase("tier_id");
    ServerWrite write = memberWrite(u"PUT"_s, member.id, member.version, std::move(body));
    write.replaces = bodyOf(member);
    if (changesTier) write.touched = {{balanceKind, member.id}};
    api_.write(write, [&] {
        if (!changesTier) return;
        // A member taken off their level gets the terms of an empty `MemberTier`.
        const auto tier = tierOf(draft.tierId).value_or(MemberTier());
        storeTerms(member.id, tier.loanEnabled, tier.loanLimit);
    });
}

// Loads the row before changing it, so the balance and the entry count that debts are worked out
// from stay as they are. A member without a row gets a new one.
void MemberEditing::storeTerms(const QString& memberId, bool enabled, Tugriks limit) {
    MirrorLoanBalanceRow row =
        database_.find<MirrorLoanBalanceRow>(memberId).value_or(MirrorLoanBalanceRow());
    row.id = memberId;
    row.loanEnabled = enabled;
    row.creditLimitMinor = limit.value;
    if (!row.currency) row.currency = u"MNT"_s;
    database_.put(row);
}

// The debt is checked before anything is queued. Only a member who hasn't been read is refused
// after that: hidden contacts don't matter here, as a deletion sends no body.
std::optional<Refusal> MemberEditing::remove(const QString& id) {
    if (const auto refusal = permissionRefusal(host_, Permission::customersWrite))
        return Refusal{*refusal, {}};
    if (!credit_.debtOf(id).isZero()) return Refusal{u"Өртэй гишүүнийг устгах боломжгүй."_s, {}};
    const auto member = members_.member(id);
    if (!member) return Refusal{unreadableText(member), {}};
    api_.write(memberWrite(u"DELETE"_s, id, member->version, {}));
    return {};
}

// Finds the version that a new change of the terms has to name: the server's, plus one for each
// change still waiting in the queue. If the server can't be reached, the first waiting change
// tells which version it started from. None: there is neither an answer nor a waiting change, so
// nothing is known to build on.
Task<std::optional<qint64>> MemberEditing::termsVersion(QString id, QString path) {
    auto writes = memberWritesSince(database_, now());
    const auto createsThem = [&](const MemberWrite& write) {
        const bool isWaiting = write.method == u"POST" && !write.accepted;
        const auto created = isWaiting ? serverMemberFromJson(write.body) : std::nullopt;
        return created && created->id == id;
    };
    // The server has no terms for a member it doesn't know yet, so a waiting creation is sent
    // first. The writes are read again afterwards, as some may have been taken meanwhile.
    if (std::ranges::any_of(writes, createsThem)) {
        // A day's sales may wait before them.
        co_await withLimit(host_.carryOut(PushNowCommand()), 10s, SyncPushRunResult());
        writes = memberWritesSince(database_, now());
    }
    // From here on only the waiting changes of these terms are left; those of the member or
    // already taken ones would make the count below too high.
    std::erase_if(writes, [&](const MemberWrite& write) { return write.path != path || write.accepted; });
    std::optional<qint64> version;
    try {
        ApiRequest request{.path = u"/v1"_s + path};
        const ApiResponse answer = co_await api_.request(std::move(request), ApiActor::owner);
        version = versionInTag(answer.etag);
        if (!version) {
            const auto terms = Fields(answer.json, id, Fields::lenient).optionalObject("terms");
            // An answer without terms, or terms without a version, counts as version 0.
            version = terms ? terms->optionalInteger("version").value_or(0) : 0;
        }
    } catch (const Failure&) {
        if (!writes.empty()) version = writes.front().changes;
    }
    if (!version) co_return std::nullopt;
    // Each write that waits raises the version by one.
    const qint64 known = *version;
    *version += std::ranges::count_if(writes, [&](const MemberWrite& write) { return !write.isIn(known); });
    co_return version;
}

// The owner is asked for before the server is, so nobody else waits for an answer in vain. Id,
// limit and flag are taken by value, as they are used again after the wait.
Task<std::optional<Refusal>> MemberEditing::saveCreditTerms(QString id, bool enabled, Tugriks limit) {
    const QString refusal = creditTermsRefusal(*host_.answer(SignedInStaffQuery{}));
    if (!refusal.isEmpty()) co_return Refusal{refusal, {}};
    const QString path = termsPath(id);
    const auto version = co_await termsVersion(id, path);
    if (!version) {
        co_return Refusal{
            u"Кредитийн одоогийн нөхцөлийг серверээс уншиж чадсангүй. "
            "Сервертэй холбогдоод дахин хадгална уу."_s,
            {}};
    }
    // Read after the wait, so `replaces` holds the terms as they stand here when the write is
    // queued.
    const auto present = database_.find<MirrorLoanBalanceRow>(id).value_or(MirrorLoanBalanceRow());
    const ServerWrite write{.method = u"PUT"_s,
                            .path = path,
                            .body = termsBody(enabled, limit),
                            .ifMatch = ifMatchValue(*version),
                            .touched = {{balanceKind, id}},
                            .group = u"customer:"_s + id,
                            .replaces = termsBody(present.loanEnabled, Tugriks(present.creditLimitMinor))};
    api_.write(write, [&] { storeTerms(id, enabled, limit); });
    co_return std::nullopt;
}

// Takes a copy, as the name is trimmed and the limit may be cleared before both are stored, sent
// and logged. A new level comes with an empty id.
std::optional<Refusal> MemberEditing::saveTier(MemberTier tier) {
    const QString refusal = tierRefusal(*host_.answer(SignedInStaffQuery{}));
    if (!refusal.isEmpty()) return Refusal{refusal, {}};
    tier.name = tier.name.trimmed();
    if (tier.name.isEmpty()) return Refusal{fillInText, u"tier-name"_s};
    for (const MemberTier& other : readMemberTiers(database_)) {
        // The level's own id is left out, so it can be saved under its present name. Inactive
        // levels aren't skipped, and case makes no difference.
        if (other.id != tier.id && other.name.compare(tier.name, Qt::CaseInsensitive) == 0)
            return Refusal{u"Ийм нэртэй түвшин бүртгэлтэй байна."_s, u"tier-name"_s};
    }
    // Done before the row is filled, so the level, the request and the members' rows all get 0 and
    // no leftover limit.
    if (!tier.loanEnabled) tier.loanLimit = {};
    auto edit = tiers_.edit(tier.id);
    edit.row.name = tier.name;
    edit.row.pointsEnabled = tier.pointsEnabled;
    edit.row.loanEnabled = tier.loanEnabled;
    edit.row.loanLimitMinor = tier.loanLimit.value;
    edit.row.currency = u"MNT"_s;
    edit.row.active = tier.active;
    ServerWrite write = tiers_.saveRequest(edit, bodyOf(edit.row));
    std::vector<QString> onLevel;
    for (const MemberProfile& member : *members_.profiles()) {
        // Members without a balance row here are passed over, so saving a level makes no new rows.
        if (member.tierId != tier.id || !database_.find<MirrorLoanBalanceRow>(member.id)) continue;
        onLevel.push_back(member.id);
        write.touched.push_back({balanceKind, member.id});
    }
    // Stores the level and its terms for exactly the members named in `touched`. Terms that one of
    // them had alone are replaced as well.
    api_.write(write, [&] {
        database_.put(edit.row);
        for (const QString& id : onLevel)
            storeTerms(id, tier.loanEnabled, tier.loanLimit);
    });
    // `tier` is still as it was given in this respect: a new level's id is only in `edit`, so an
    // empty one here means created.
    const QString action = tier.id.isEmpty() ? u"member_tier.created"_s : u"member_tier.updated"_s;
    // 0 reads as unlimited only for a level with credit; without credit the log shows a dash
    // instead.
    const QString limit = tier.loanLimit.isZero() ? u"Хязгааргүй"_s : formatMoney(tier.loanLimit);
    host_.publish(AuditEvent{{},
                             action,
                             tier.name,
                             {{u"Оноо"_s, yesOrNo(tier.pointsEnabled)},
                              {u"Кредит"_s, yesOrNo(tier.loanEnabled)},
                              {u"Кредитийн хязгаар"_s, tier.loanEnabled ? limit : u"—"_s}}});
    return {};
}

}  // namespace zeq

/*
 * Turns the server's audit log from JSON into entries and gives their actions and subjects the
 * words that people read. A page is read leniently: it must hold an array of entries, but an entry
 * that lacks an essential field is dropped and the rest kept. The name tables at the top tie
 * outcomes and kinds of actor to their wire words, which the reading of an entry depends on. The
 * labels are looked up only when an entry is put into words, so the entry itself keeps the
 * action's code.
 */
#include "app/reports/audit_entry.h"

#include <map>

#include "app/core/literals.h"
#include "app/server/api_failure.h"

namespace zeq {

// Each line holds the value, its word on the wire and its label. A changed wire word would no
// longer match what the server sends.
template <>
std::span<const Name<AuditOutcome>> namesOf<AuditOutcome>() {
    static constexpr Name<AuditOutcome> names[] = {{AuditOutcome::succeeded, u"succeeded", u"Амжилттай"},
                                                   {AuditOutcome::failed, u"failed", u"Амжилтгүй"},
                                                   {AuditOutcome::denied, u"denied", u"Татгалзсан"}};
    return names;
}

template <>
std::span<const Name<ActorKind>> namesOf<ActorKind>() {
    // On the wire an owner is called "staff", unlike the name of the value.
    static constexpr Name<ActorKind> names[] = {{ActorKind::owner, u"staff", u"Эзэмшигч"},
                                                {ActorKind::device, u"device", u"Төхөөрөмж"},
                                                {ActorKind::system, u"system", u"Систем"}};
    return names;
}

// The map is built at the first call and kept. An action that isn't in it comes back unchanged, so
// a new one from the server still shows, as its code.
QString auditActionLabel(const QString& action) {
    static const std::map<QString, QString> labels{
        {u"device.created"_s, u"Төхөөрөмж нэмсэн"_s},
        {u"device.updated"_s, u"Төхөөрөмж өөрчилсөн"_s},
        {u"device.deleted"_s, u"Төхөөрөмж устгасан"_s},
        {u"device.unlocked"_s, u"Төхөөрөмж PIN-ээр нээгдсэн"_s},
        {u"settings.denied"_s, u"Зөвшөөрөлгүй тохиргоо нээхийг оролдсон"_s},
        {u"branch.created"_s, u"Салбар нэмсэн"_s},
        {u"branch.updated"_s, u"Салбар өөрчилсөн"_s},
        {u"branch.deleted"_s, u"Салбар устгасан"_s},
        {u"branch.sales_channel_set"_s, u"Бизнесийн төрөл сонгосон"_s},
        {u"branch.policies_updated"_s, u"Үйл ажиллагааны дүрэм өөрчилсөн"_s},
        {u"tax_category.created"_s, u"Татварын ангилал нэмсэн"_s},
        {u"tax_category.updated"_s, u"Татварын ангилал өөрчилсөн"_s},
        {u"tax_category.deleted"_s, u"Татварын ангилал устгасан"_s},
        {u"tax.mode_set"_s, u"Татвар үнэд орох горим сонгосон"_s},
        {u"payment_method.created"_s, u"Төлбөрийн хэрэгсэл нэмсэн"_s},
        {u"payment_method.updated"_s, u"Төлбөрийн хэрэгсэл өөрчилсөн"_s},
        {u"payment_method.deleted"_s, u"Төлбөрийн хэрэгсэл устгасан"_s},
        {u"member_tier.created"_s, u"Түвшин нэмсэн"_s},
        {u"member_tier.updated"_s, u"Түвшин өөрчилсөн"_s},
        {u"loyalty_program.updated"_s, u"Урамшууллын хөтөлбөр өөрчилсөн"_s},
        {u"loyalty.adjusted"_s, u"Оноо залруулсан"_s},
        {u"loyalty.reversed"_s, u"Оноо буцаасан"_s},
        {u"loan.over_limit"_s, u"Хязгаараас хэтэрсэн кредит"_s},
        {u"loan.reversed"_s, u"Кредитийн бичилт буцаасан"_s},
        {u"loan.written_off"_s, u"Кредит тэглэсэн"_s},
        {u"kitchen.voided"_s, u"Илгээсэн хоол цуцалсан"_s},
        {u"loan_policy.updated"_s, u"Кредитийн бодлого өөрчилсөн"_s},
        {u"staff.created"_s, u"Ажилтан нэмсэн"_s},
        {u"staff.updated"_s, u"Ажилтан өөрчилсөн"_s},
        {u"staff.terminated"_s, u"Ажилтныг чөлөөлсөн"_s},
        {u"role.created"_s, u"Үүрэг нэмсэн"_s},
        {u"role.updated"_s, u"Үүрэг өөрчилсөн"_s},
        {u"role.deleted"_s, u"Үүрэг устгасан"_s},
    };
    const auto found = labels.find(action);
    return found == labels.end() ? action : found->second;
}

// For "branch.updated" the subject "branch" only repeats the action and is left out, while "Төв
// салбар" is added after the colon. The dot belongs to the comparison: without it "loan" would
// count as the beginning of "loan_policy.updated" and be dropped.
QString auditActionText(const AuditEntry& entry) {
    const QString label = auditActionLabel(entry.action);
    // A subject without a name is the action's own.
    const bool isNamed = !entry.subject.isEmpty() && !entry.action.startsWith(entry.subject + u'.');
    return isNamed ? label + u": "_s + entry.subject : label;
}

namespace {

// Strings are taken as they are, without the quotes JSON would put round them; numbers, flags and
// nested values become JSON text. A null keeps its key with an empty text, and a payload that
// isn't an object gives no details.
std::vector<std::pair<QString, QString>> detailsOf(const Json& payload) {
    std::vector<std::pair<QString, QString>> details;
    if (!payload.is_object()) return details;
    for (const auto& [key, value] : payload.items()) {
        QString text;
        if (value.is_string())
            text = value.get<QString>();
        else if (!value.is_null())
            text = jsonText(value);
        details.emplace_back(QString::fromStdString(key), text);
    }
    return details;
}

std::optional<AuditEntry> entryOf(const Json& json) {
    const Fields fields(json, u"entry"_s, Fields::lenient);
    const auto id = fields.optionalText("id"), action = fields.optionalText("action");
    const auto time = fields.optionalTime("occurred_at");
    if (!id || !action || !time) return {};
    // The kind is the action's own; only a subject without a name falls back on it.
    auto subject = fields.optionalText("target_id");
    // This may give just the first part of the action, such as "branch", which auditActionText()
    // then leaves out.
    if (!subject) subject = fields.optionalText("target_type");
    return AuditEntry{.id = *id,
                      .time = *time,
                      .actorKind = fromWire<ActorKind>(fields.optionalText("actor_type").value_or(QString()))
                                       .value_or(ActorKind::system),
                      .actor = fields.optionalText("actor_label").value_or(QString()),
                      .action = *action,
                      .subject = subject.value_or(QString()),
                      .outcome = fromWire<AuditOutcome>(fields.optionalText("outcome").value_or(QString()))
                                     .value_or(AuditOutcome::succeeded),
                      .details = detailsOf(fields.member("payload"))};
}

}  // namespace

AuditPage auditPageFromJson(const Json& answer) {
    const Fields fields(answer, u"audit"_s, Fields::lenient);
    const Json& entries = fields.member("entries");
    // A missing array is a failure of the whole answer, whereas an empty one is a valid page
    // without entries.
    if (!entries.is_array()) throw ApiFailure(ApiFailureKind::server, {.code = u"unreadable_audit"_s});
    // An absent scope doesn't equal the text, so it counts as not operational.
    AuditPage page{.isOperational = fields.optionalText("scope") == u"operational"_s};
    for (const Json& json : entries) {
        if (!json.is_object()) continue;
        if (auto entry = entryOf(json)) page.entries.push_back(std::move(*entry));
    }
    // The cursor counts only together with has_more. If more is announced but no cursor comes,
    // next stays empty and the reader stops here, rather than asking for the first page again.
    const auto paging = fields.optionalObject("page");
    if (paging && paging->optionalFlag("has_more").value_or(false))
        page.next = paging->optionalText("next_cursor").value_or(QString());
    return page;
}

}  // namespace zeq

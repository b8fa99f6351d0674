/*
 * Turns an outbox record into the words that tell a person what it was about and why it hasn't
 * been taken. `operationLabel` works from the operation's type and, for "api.call", from the path
 * in its payload. `outboxReasonText` goes by the record's state first, then by type and reason
 * code, and last by the server's message. Both draw on constant tables of keys and texts, searched
 * from the top, so that the first match wins. Neither changes the record.
 */
#include "app/sync/operation_texts.h"

#include "app/core/barred.h"
#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/rows/kitchen.h"
#include "app/server/permissions.h"
#include "app/sync/push_plan.h"

namespace zeq {

namespace {

// A table's key is either a whole name, for `find`, or the beginning of one, for
// `findByBeginning`; the two kinds mustn't be mixed in one table. Both pointers are to literals,
// which lets the tables be `constexpr`.
struct Text {
    const char16_t* key;
    const char16_t* text;
};

// Matched whole and ahead of `areaLabels`, so a type listed here doesn't get the label of its
// area. The text of "api.call" is only a first half: `operationLabel` adds the path's label to it.
constexpr Text typeLabels[]{
    {u"order.create", u"Борлуулалт"},          {u"payment.capture", u"Төлбөр"},
    {u"stock.movement", u"Нөөцийн хөдөлгөөн"}, {u"order.complete", u"Борлуулалт дуусгах"},
    {u"app_error", u"Алдааны тайлан"},         {u"api.call", u"Өөрчлөлт"},
    {u"appointment.state", u"Цаг захиалга"},   {u"loan.charge", u"Кредитээр борлуулсан"},
    {u"loan.repayment", u"Кредитийн төлөлт"},  {u"stock.count", u"Тооллого"},
    {u"fiscal.record_filing", u"И-баримт"},    {u"fiscal.record_reversal", u"И-баримтын залруулга"},
    {u"drawer.close", u"Өдрийн хаалт"},        {u"kitchen.ticket", u"Гал тогооны захиалга"},
};

/// By what the type begins with.
constexpr Text areaLabels[]{
    {u"table.", u"Ширээ"},
    {u"reservation.", u"Урьдчилсан захиалга"},
    {u"order_number.", u"Захиалгын дугаар"},
    {u"item.", u"Дууссан бараа"},
    {u"appointment.", u"Цаг захиалга"},
};

/// By what the path begins with.
constexpr Text pathLabels[]{
    {u"/catalog/products", u"Бараа"},
    {u"/catalog/categories", u"Ангилал"},
    {u"/catalog/suppliers", u"Нийлүүлэгч"},
    {u"/catalog/starter-sets", u"Эхлэлийн ангилал"},
    {u"/catalog/tags", u"Шошго"},
    {u"/catalog/discount-rules", u"Хөнгөлөлт"},
    {u"/kitchen/routes", u"Гал тогооны чиглэл"},
    {u"/inventory/goods-receipts", u"Бараа хүлээн авалт"},
    {u"/inventory/transfers", u"Шилжүүлэг"},
    {u"/counts", u"Тооллого"},
    {u"/locations/branches", u"Салбар"},
    {u"/locations/storages", u"Агуулах"},
    {u"/tax/", u"Татвар"},
    {u"/payments/methods", u"Төлбөрийн хэлбэр"},
    {u"/payments/refunds", u"Мөнгө буцаалт"},
    {u"/orders/", u"Буцаалт"},
    {u"/customers", u"Харилцагч"},
    {u"/staff/", u"Ажилтан"},
    {u"/tables", u"Ширээ"},
    {u"/booking/", u"Цаг захиалга"},
    {u"/policies/", u"Салбарын дүрэм"},
    {u"/device-access/", u"Төхөөрөмж"},
};

// Shared by the codes of both reason tables that mean a newer version, and by whatever other code
// ends in ".version_conflict", so that the wording stays the same for all of them.
constexpr const char16_t* changedElsewhere =
    u"Энэ бүртгэлийг өөр газар өөрчилсөн байна. Дахин нээж шинээр хадгална уу.";
constexpr const char16_t* moreThanSold =
    u"Сервер буцаалтыг хүлээн авсангүй: буцаах тоо борлуулснаас их. Кассаас буцааж өгсөн мөнгийг шалгана уу.";
constexpr const char16_t* unknownPerson =
    u"Энэ ажилтан идэвхгүй эсвэл бүртгэлгүй. Өөр нэрээр нэвтэрч дахин хийнэ үү.";

// The last table asked, once state, type, code endings and a permission in the message have
// decided nothing. A code that ends in ".version_conflict" or ".not_found" is answered before, so
// an entry for one would have no effect here.
constexpr Text serverReasons[]{
    {u"booking.slot_taken", u"Энэ цаг аль хэдийн захиалагдсан"},
    {u"booking.closed", u"Энэ цагт ажиллахгүй"},
    {u"reservations.slot_taken", u"Энэ ширээ тэр цагт аль хэдийн захиалагдсан"},
    {u"reservations.ended", u"Энэ захиалга хаагдсан."},
    {u"customers.loan_owner_required", u"Буцаалт, тэглэлтийг зөвхөн эзэмшигч хийнэ."},
    {u"customers.loan_terms_changed", changedElsewhere},
    {u"customers.loan_policy_changed", changedElsewhere},
    {u"customers.loan_entry_already_reversed", u"Энэ мөр аль хэдийн буцаагдсан."},
    {u"customers.loan_over_limit",
     u"Гишүүний кредитийн хязгаар хэтэрсэн. Эзэмшигч дахин илгээвэл бүртгэгдэнэ."},
    {u"customers.loan_nothing_owed", u"Өр алга тул тэглэх зүйлгүй."},
    {u"customers.loan_not_allowed",
     u"Энэ гишүүнд кредитээр зарахыг хаасан байна. Эзэмшигч нээгээд дахин илгээвэл бүртгэгдэнэ."},
    {u"customers.owes_credit", u"Өртэй гишүүнийг устгах боломжгүй."},
    {u"catalog.barcode_taken", u"Энэ баркодыг өөр бараанд бүртгэсэн байна."},
    {u"counts.closed",
     u"Тооллогыг өөр газар дуусгасан тул энэ тоо ороогүй. Зөрвөл «Тоо засах»-аар засна уу."},
    {u"inventory.transfer_state",
     u"Шилжүүлгийг өөр газар хаасан байна. Тавиур дээрх тоо зөрвөл «Тоо засах»-аар засна уу."},
    {u"orders.not_paid", u"Төлбөр нь серверт бүртгэгдээгүй тул борлуулалт дуусаагүй байна."},
    {u"orders.not_open", u"Серверт энэ борлуулалт аль хэдийн хаагдсан байна."},
    {u"payments.refund_exceeds_payment",
     u"Буцаах мөнгө төлснөөс их байна. Кассаас буцааж өгсөн мөнгийг шалгана уу."},
    {u"payments.method_disabled",
     u"Энэ төлбөрийн хэлбэрийг хаасан байна. Эзэмшигч нээсний дараа дахин илгээнэ үү."},
    {u"orders.return_exceeds_sold", moreThanSold},
    {u"orders.already_fully_returned", moreThanSold},
    {u"orders.return_line_not_on_order",
     u"Серверийн мөрүүд энэ баримттай тохирохгүй байна. ZEQ-ийн тусламжид хандана уу."},
    {u"authz.permission_denied", u"Энэ ажилтанд энэ үйлдлийн эрх алга. Эзэмшигчээр нэвтэрч дахин хийнэ үү."},
    {u"sync.actor_unknown", unknownPerson},
    {u"sync.actor_inactive", unknownPerson},
};

// Only for records in the state "blocked". These codes aren't looked up in `serverReasons`, nor
// the server's codes here.
constexpr Text blockedReasons[]{
    {u"terminal.no_order_id", u"Серверийн хариунд захиалгын дугаар ирээгүй тул илгээгээгүй."},
    {u"terminal.version_conflict", changedElsewhere},
    {u"terminal.unreadable_payload", u"Бичлэгийн агуулга уншигдахгүй болсон тул илгээгээгүй."},
};
// What a blocked record says when its code has no entry above, or when it has no code.
constexpr const char16_t* earlierRefused = u"Энэ борлуулалтын өмнөх бичлэг буцаагдсан тул илгээгээгүй.";

constexpr const char16_t* namesWhatIsGone =
    u"Үүнд орсон бараа, гишүүн эсвэл төлбөрийн хэлбэрийг өөр газар устгасан байна. Сэргээсний дараа дахин "
    u"илгээнэ үү.";

constexpr const char16_t* untoldTakeover =
    u"Энэ ширээний зочдыг энд авсныг бусад касс мэдээгүй. Ширээг барьж байсан касс дээр «Бусад» → «Өөр касс "
    u"дээр төлсөн»-ийг сонгоно уу.";

/// The money lies in the drawer: given back from there it is missed by nobody.
constexpr const char16_t* paidTooMuch =
    u"Өр үүнээс бага болсон байна. Мөнгийг «Мөнгө гаргах»-аар буцааж өгөөд, үлдсэн өр байвал шинээр авна уу.";

// Compares whole keys, case included. The array's length is deduced from the argument, so a table
// can grow without a count to keep up. `otherwise` is worked out by the caller before the search,
// even when an entry matches.
template <size_t count>
QString find(const Text (&texts)[count], const QString& key, const QString& otherwise) {
    for (const Text& entry : texts) {
        if (key == QStringView(entry.key)) return QString::fromUtf16(entry.text);
    }
    return otherwise;
}

// The first key that `text` begins with decides, not the longest. Should one key ever begin with
// another, the longer one has to stand first. Without a match the text itself comes back, so an
// unknown type or path is shown as it is.
template <size_t count>
QString findByBeginning(const Text (&texts)[count], const QString& text) {
    for (const Text& entry : texts) {
        if (text.startsWith(QStringView(entry.key))) return QString::fromUtf16(entry.text);
    }
    return text;
}

}  // namespace

QString operationLabel(const OutboxRecordRow& record) {
    // The area is the second choice: "table.open", say, has no entry in `typeLabels` and gets its
    // label through "table.". A type in neither table is its own label.
    const QString label =
        find(typeLabels, record.operationType, findByBeginning(areaLabels, record.operationType));
    const Json payload = storedJson(record.payload);
    const Fields fields(payload, {}, Fields::lenient);
    // This goes ahead of the label by type: a number with the letter of tables is about a table,
    // whichever operation carries it.
    if (fields.optionalText("prefix") == tableNumberLetter) return u"Ширээ"_s;
    if (record.operationType != u"api.call") return label;
    const auto path = fields.optionalText("path");
    // For example, "/tax/rates" gives "Өөрчлөлт · Татвар". A path that no key fits is appended
    // unchanged, and without a path the label stands alone.
    return path ? label + u" · "_s + findByBeginning(pathLabels, *path) : label;
}

// The order of the checks matters, as several fit the same record. The state comes first: a
// pending record gets its one text whatever code it bears, and a blocked one is judged by
// `blockedReasons` alone.
QString outboxReasonText(const OutboxRecordRow& record) {
    const QString code = record.reasonCode.value_or(QString());
    if (record.state == u"pending")
        return u"Сервер үүнийг одоогоор бүртгэж чадахгүй байна. Касс дахин илгээнэ."_s;
    if (record.state == u"blocked") return find(blockedReasons, code, QString::fromUtf16(earlierRefused));
    // The code isn't looked at for this type: what the person has to do at the other till is the
    // same whatever the refusal was.
    if (record.operationType == u"order_number.open") return QString::fromUtf16(untoldTakeover);
    // By the ending, so that the codes of all modules are covered without an entry for each.
    if (code.endsWith(u".version_conflict")) return QString::fromUtf16(changedElsewhere);
    // One ending, two meanings: for a part of a sale it is something named in it that is gone, for
    // other operations it is the record itself.
    if (code.endsWith(u".not_found"))
        return isPartOfSale(record.operationType) ? QString::fromUtf16(namesWhatIsGone) : recordGoneText;
    // Has to come before `serverReasons`, which has the same code with a text about writing off a
    // debt. That one would be wrong for money that was paid in.
    if (record.operationType == u"loan.repayment" && code == u"customers.loan_nothing_owed")
        return QString::fromUtf16(paidTooMuch);
    const QString message = record.reasonMessage.value_or(QString());
    // The message may be the wire name of a permission. Then the text can name the missing right,
    // which says more than the general entry for "authz.permission_denied"; that entry serves when
    // the message is something else.
    const auto right = fromWire<Permission>(message);
    if (right) return u"Ажилтанд эрх дутуу: %1. Эзэмшигчээр нэвтэрч дахин хийнэ үү."_s.arg(labelOf(*right));
    // From the best known to the least: the table's text, the server's message, the bare code. An
    // unlisted "a.b" with the message "Too late" shows "Too late", and without a message "a.b".
    return find(serverReasons, code, message.isEmpty() ? code : message);
}

}  // namespace zeq

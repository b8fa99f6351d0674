/*
 * Writes a receipt as the JSON text that the tax service takes, and reads the service's answers
 * and status back into plain structs. toJsonText goes from the receipt to its parts and their
 * items through one PosApiWriter, so the order of the calls is the order of the keys. The
 * receipt's totals aren't stored: they are summed from the parts whenever they are asked for. On
 * the way in, absent and null values become empty texts or empty optionals, so a sparse answer can
 * still be read.
 */
#include "app/fiscal/pos_api_receipt.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/fiscal/pos_api_writer.h"

namespace zeq {

// The tables pair each enum value with its text on the wire. The returned span points into a
// static array, so it stays valid after the call.
template <>
std::span<const Name<PosApiTaxType>> namesOf<PosApiTaxType>() {
    static constexpr Name<PosApiTaxType> names[] = {{PosApiTaxType::vatAble, u"VAT_ABLE"},
                                                    {PosApiTaxType::vatFree, u"VAT_FREE"},
                                                    {PosApiTaxType::vatZero, u"VAT_ZERO"},
                                                    {PosApiTaxType::notVat, u"NOT_VAT"}};
    return names;
}

template <>
std::span<const Name<PosApiBarcodeType>> namesOf<PosApiBarcodeType>() {
    static constexpr Name<PosApiBarcodeType> names[] = {{PosApiBarcodeType::gs1, u"GS1"},
                                                        {PosApiBarcodeType::isbn, u"ISBN"},
                                                        {PosApiBarcodeType::undefined, u"UNDEFINED"}};
    return names;
}

template <>
std::span<const Name<PosApiPaymentCode>> namesOf<PosApiPaymentCode>() {
    static constexpr Name<PosApiPaymentCode> names[] = {
        {PosApiPaymentCode::cash, u"CASH"},
        {PosApiPaymentCode::paymentCard, u"PAYMENT_CARD"},
        {PosApiPaymentCode::bankTransfer, u"BANK_TRANSFER"},
        {PosApiPaymentCode::bankTransferQpay, u"BANK_TRANSFER_QPAY"}};
    return names;
}

namespace {

// The type of each field decides its form: quantity and unit price are bare decimals, the total is
// a bare whole number and the taxes have two decimals. An unset taxProductCode leaves out its key.
void write(PosApiWriter& out, const PosApiReceiptItem& item) {
    out.begin('{').add("name", item.name).add("barCode", item.barcode);
    out.add("barCodeType", wireText(item.barcodeType)).add("classificationCode", item.classificationCode);
    out.add("taxProductCode", item.taxProductCode).add("measureUnit", item.measureUnit);
    out.add("qty", item.quantity).add("unitPrice", item.unitPrice).add("totalAmount", item.total);
    out.add("totalVAT", item.vat).add("totalCityTax", item.cityTax);
    // Without stamps the "data" key is absent. Stamps "a" and "b" give
    // "data":{"stockQR":["a","b"]}.
    if (!item.stamps.isEmpty()) {
        out.key("data").begin('{').key("stockQR").begin('[');
        for (const QString& stamp : item.stamps)
            out.text(stamp);
        out.end(']').end('}');
    }
    out.end('}');
}

// Adds a key to an object that the caller has already opened, and must be called before that
// object is closed. The place stands in a list of one.
void write(PosApiWriter& out, const PosApiLocation& location) {
    out.key("data").begin('{').key("location").begin('[').begin('{');
    out.add("locationType", u"GPS"_s).add("latitude", location.latitude).add("longitude", location.longitude);
    // The accuracy goes out as quoted text, unlike the amounts: 25 is written as "25".
    out.add("accuracy", QString::number(location.accuracy));
    out.add("ipAddress", location.ipAddress).add("macAddress", location.macAddress);
    out.end('}').end(']').end('}');
}

// The merchant, the customer and the location are held once on the receipt but repeated in every
// part, which is why both are passed in.
void write(PosApiWriter& out, const PosApiReceipt& receipt, const PosApiSubReceipt& part) {
    out.begin('{').add("totalAmount", part.total).add("totalVAT", part.vat).add("totalCityTax", part.cityTax);
    out.add("taxType", wireText(part.taxType)).add("merchantTin", receipt.merchantTin);
    out.add("customerTin", receipt.customerTin);
    write(out, receipt.location);
    out.key("items").begin('[');
    for (const auto& item : part.items)
        write(out, item);
    out.end(']').end('}');
}

// The member pointer picks the field to add up, so one loop serves the total, the VAT and the city
// tax. Without parts the result is a default-made Value.
template <class Value, class Parts>
Value sumOf(const Parts& parts, Value PosApiSubReceipt::*member) {
    Value sum;
    for (const auto& part : parts)
        sum += part.*member;
    return sum;
}

// Missing and null both read as empty text, so callers can't tell them apart. A value that is no
// string, such as a number, goes through jsonText instead of being dropped.
QString textIn(const Json& object, const char* key) {
    const auto found = object.find(key);
    if (found == object.end() || found->is_null()) return {};
    return found->is_string() ? found->get<QString>() : jsonText(*found);
}

// Takes 12 as well as "12". Null, 12.5, "" and "abc" give an empty optional, so a real 0 stays
// distinct from a number that wasn't given.
std::optional<qint64> numberIn(const Json& object, const char* key) {
    const auto found = object.find(key);
    if (found == object.end()) return {};
    if (found->is_number_integer()) return found->get<qint64>();
    bool isNumber = false;
    const qint64 number = found->is_string() ? found->get<QString>().toLongLong(&isNumber) : 0;
    return isNumber ? std::optional(number) : std::nullopt;
}

}  // namespace

// Only the presence of customerTin counts: a set but empty one still makes a B2B receipt, and
// consumerNo has no say.
QString PosApiReceipt::type() const {
    return customerTin ? u"B2B_RECEIPT"_s : u"B2C_RECEIPT"_s;
}
Tugriks PosApiReceipt::total() const {
    return sumOf(receipts, &PosApiSubReceipt::total);
}
Hundredths PosApiReceipt::vat() const {
    return sumOf(receipts, &PosApiSubReceipt::vat);
}
Hundredths PosApiReceipt::cityTax() const {
    return sumOf(receipts, &PosApiSubReceipt::cityTax);
}

// Optional fields that are unset leave no key behind, while plain texts such as billIdSuffix are
// written even when empty. Each begin needs its matching end, as the writer doesn't check them.
QByteArray PosApiReceipt::toJsonText() const {
    PosApiWriter out;
    out.begin('{').add("branchNo", branchNo).add("totalAmount", total()).add("totalVAT", vat());
    out.add("totalCityTax", cityTax()).add("districtCode", districtCode).add("merchantTin", merchantTin);
    out.add("posNo", posNo).add("customerTin", customerTin).add("consumerNo", consumerNo).add("type", type());
    out.add("inactiveId", inactiveId).add("reportMonth", reportMonth).add("billIdSuffix", billIdSuffix);
    out.key("receipts").begin('[');
    for (const auto& part : receipts)
        write(out, *this, part);
    out.end(']').key("payments").begin('[');
    for (const auto& payment : payments) {
        out.begin('{').add("code", wireText(payment.code)).add("status", u"PAID"_s);
        out.add("paidAmount", payment.amount).end('}');
    }
    return out.end(']').end('}').written();
}

PosApiReceiptAnswer PosApiReceiptAnswer::fromJson(const Json& answer) {
    const Fields fields(answer, {}, Fields::lenient);
    const auto text = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };
    // The status may come as a number or as text. A number is turned into text, which isn't the
    // "SUCCESS" that isSuccess looks for.
    const Json& status = fields.member("status");
    return {status.is_number() ? jsonText(status) : text("status"),
            text("id"),
            text("date"),
            text("qrData"),
            text("lottery"),
            text("message"),
            text("billIdSuffix")};
}

bool isPosApiReceiptId(const QString& text) {
    static const QRegularExpression form(u"[0-9]{33}"_s);
    return matchesWhole(form, text);
}

PosApiInfo PosApiInfo::fromJson(const Json& info) {
    PosApiInfo result{textIn(info, "operatorName"), textIn(info, "operatorTIN"), textIn(info, "posNo"),
                      textIn(info, "version")};
    // Both spellings of the key are read. "operatorTIN" goes first, and "operatorTin" counts only
    // when the first gave nothing.
    if (result.operatorTin.isEmpty()) result.operatorTin = textIn(info, "operatorTin");
    result.posId = numberIn(info, "posId");
    // Stays empty when the text is missing, can't be read or lies before the year 2000.
    result.lastSentAt = parseUtc8DateTime(textIn(info, "lastSentDate"));
    result.lotteriesLeft = numberIn(info, "leftLotteries");
    if (const auto app = info.find("appInfo"); app != info.end() && app->is_object()) {
        result.workDirectory = textIn(*app, "workDir");
    }
    const auto merchants = info.find("merchants");
    // Without a list of merchants the rest is still returned, with no merchants in it.
    if (merchants == info.end() || !merchants->is_array()) return result;
    for (const Json& merchant : *merchants) {
        if (!merchant.is_object()) continue;
        // vatPayer stays optional, so that "not said" differs from "no": resolveMerchant replaces
        // its own setting only when the service said something.
        result.merchants.push_back({textIn(merchant, "tin"), textIn(merchant, "name"),
                                    Fields(merchant, {}, Fields::lenient).optionalFlag("vatPayer")});
    }
    return result;
}

// The pointer leads into this object's own vector: it holds only while the PosApiInfo lives and
// its merchants don't change. An unknown number gives nullptr, and of duplicates the first is
// taken.
const PosApiMerchant* PosApiInfo::merchantByTin(const QString& tin) const {
    const auto found = std::ranges::find(merchants, tin, &PosApiMerchant::tin);
    return found == merchants.end() ? nullptr : &*found;
}

}  // namespace zeq

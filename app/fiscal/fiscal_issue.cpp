/*
 * Finds what speaks against filing a sale's tax receipt and puts it into a Mongolian sentence for
 * the cashier. Control runs in steps: lineTaxProfile condenses a product's taxes into a type and
 * three summed rates, fiscalLineIssue checks that profile together with the catalogue codes and
 * gives back the first problem, and ereceiptProblemText turns a problem into its text. The
 * remaining functions judge single values by their form alone: barcodes, taxpayer and consumer
 * numbers, excise stamps, and the branch settings a filing needs. Nothing here keeps state or asks
 * the tax service.
 */
#include "app/fiscal/fiscal_issue.h"

#include "app/catalog/classification.h"
#include "app/core/excise_stamp.h"
#include "app/core/text.h"
#include "app/sale/taxes.h"

namespace zeq {

namespace {

/// A sentence of its own, or what follows the quoted name.
struct IssueText {
    FiscalIssue issue;
    const char16_t* text;
    // With true the text has to bring its own leading space, because the quoted detail is put
    // directly in front of it.
    bool namesProduct = true;
};

// Searched by issue, so the order of rows is free. A new FiscalIssue needs a row here: without one
// it still compiles, but the cashier gets an empty sentence.
constexpr IssueText texts[] = {
    {FiscalIssue::noLocation,
     u"Салбарын байршил тохируулаагүй тул И-баримт гаргахгүй. Эзэмшигч Тохиргоо → И-баримт хэсэгт "
     u"салбарын "
     u"байршлыг оруулна уу.",
     false},
    {FiscalIssue::locationOutsideMongolia,
     u"Салбарын байршил Монгол Улсаас гадна байна. Эзэмшигч байршлыг засна уу.", false},
    {FiscalIssue::noTaxType,
     u" барааны НӨАТ-ын төрөл тодорхойгүй: татварын ангилалд VAT, VAT_FREE, VAT_ZERO эсвэл NOT_VAT код "
     u"шаардлагатай. ZEQ-тэй холбогдоно уу."},
    {FiscalIssue::itemGone, u" барааны бүртгэлээс хасагдсан: захиалгаас хасна уу."},
    {FiscalIssue::noClassificationCode,
     u" бараанд БҮНА код алга: бараа эсвэл түүний ангилалд 7 оронтой БҮНА код онооно уу."},
    {FiscalIssue::noTaxProductCode,
     u" НӨАТ-гүй бараа тул татварын бүтээгдэхүүний код шаардлагатай. Каталог → Бараа, үйлчилгээ хэсэгт "
     u"«Татварын код»-ыг нь бичнэ үү."},
    {FiscalIssue::taxProductCodeNotOfficial,
     u" барааны татварын бүтээгдэхүүний код албан ёсны жагсаалтад алга."},
    {FiscalIssue::notVatPayer,
     u" НӨАТ-тай боловч И-баримт програм энэ дэлгүүрийг НӨАТ төлөгч биш гэж бүртгэсэн. Каталог → Бараа, "
     u"үйлчилгээ хэсэгт бараагаа сонгоод, «Олноор засах»-аар НӨАТ-гүй татвар өгнө үү."},
    {FiscalIssue::soldWithVat,
     u" НӨАТ-тай зарагдсан, харин И-баримт програм энэ дэлгүүрийг НӨАТ төлөгч биш гэж бүртгэсэн тул баримтыг "
     u"хэсэгчлэн өөрчлөхгүй. Баримтын бүх барааг буцааж, үлдэхийг нь дахин зарна уу."},
    {FiscalIssue::vatRateNotTen, u" барааны НӨАТ 10% биш: И-баримт програм зөвхөн 10%-ийн НӨАТ хүлээж авна."},
    {FiscalIssue::cityTaxOnNotVat, u" НӨАТ-гүй (NOT_VAT) бараа тул НХАТ-гүй байх ёстой."},
    {FiscalIssue::otherRatedTax,
     u" НӨАТ, НХАТ-аас өөр хувьтай татвартай: И-баримтад ийм татвар бүртгэгдэхгүй."},
    {FiscalIssue::backfillNotAllowed,
     u"Өмнөх сарын баримтыг зөвхөн байгууллагад (B2B), сарын 1–7-нд нөхөж бүртгэнэ.", false},
    {FiscalIssue::noExciseStamp, u" онцгой албан татварын тэмдэгтэй бараа: тэмдгийн QR-ыг уншуулна уу."},
    {FiscalIssue::barcodeTooLong, u" барааны баркод 48 тэмдэгтээс урт тул И-баримт програм хүлээж авахгүй."},
    {FiscalIssue::empty, u"Баримтад бараа алга.", false},
    {FiscalIssue::placeholderBuyer,
     u"Энэ нь эцсийн хэрэглэгчийн орлуулах дугаар, байгууллага биш. Байгууллагын жинхэнэ ТТД-г бичнэ үү.",
     false},
    {FiscalIssue::consumerNoShape, u"И-баримтын дугаар 8 оронтой.", false},
    {FiscalIssue::paymentsShort,
     u"И-баримтын дүн төлсөн дүнтэй тэнцэх ёстой: кредитээр үлдсэн хэсэг баримтад орохгүй.", false},
    {FiscalIssue::amendmentPaymentsMismatch,
     u"Засвар баримтын төлбөр борлуулалтын үлдсэн дүнтэй тэнцэхгүй тул И-баримтад илгээгдсэнгүй.", false},
};

// Weighs the digits 3, 1, 3, 1 from the right, starting beside the check digit. For 12345670 that
// is 21+6+15+4+9+2+3 = 60, so the check digit must be 0. Expects digits only and at least one of
// them; barcodeTypeOf makes sure of that first.
bool hasGs1CheckDigit(const QString& digits) {
    int sum = 0;
    for (qsizetype i = digits.size() - 2, weight = 3; i >= 0; --i, weight = 4 - weight) {
        sum += int(weight) * digits[i].digitValue();
    }
    // The outer remainder turns 10 into 0 when the sum ends in 0, as 60 does.
    return (10 - sum % 10) % 10 == digits.back().digitValue();
}

}  // namespace

QString ereceiptProblemText(const FiscalProblem& problem) {
    for (const IssueText& each : texts) {
        if (each.issue != problem.issue) continue;
        const QString text = QString::fromUtf16(each.text);
        return each.namesProduct ? u'"' + problem.detail + u'"' + text : text;
    }
    return {};
}

// Rates of the same kind add up: two VAT taxes of 500 basis points give 1000. Whatever isn't
// exactly VAT or CITY goes to `other`, so VAT_FREE lands there too; that does no harm while its
// rate is zero.
LineTaxProfile lineTaxProfile(const Product& product, const std::vector<TaxCategory>& taxes) {
    const LineTaxes own = taxesOf(product, taxes);
    LineTaxProfile profile;
    for (const TaxCategory* tax : own) {
        const QString code = tax->code.toUpper();
        (code == u"VAT" ? profile.vat : code == u"CITY" ? profile.city : profile.other) += tax->rate;
    }
    profile.type = fromWire<PosApiTaxType>(taxTypeOf(own));
    return profile;
}

// The first problem found is the one returned, so the order of the checks decides what the cashier
// reads and repairs first.
std::optional<FiscalProblem> fiscalLineIssue(const Product& product, const CatalogFiscalCodes& codes,
                                             const std::optional<QSet<QString>>& official,
                                             const LineTaxProfile& profile, std::optional<bool> vatPayer) {
    const auto problem = [&](FiscalIssue issue) { return FiscalProblem{issue, product.name}; };
    // Stands before the other checks so that a product which is never filed isn't asked for a type
    // or codes.
    if (product.taxCategoryIds.isEmpty()) return {};
    if (!profile.type) return problem(FiscalIssue::noTaxType);
    const bool isVatAble = *profile.type == PosApiTaxType::vatAble;
    // Compares with false on purpose: while it isn't known whether the shop pays VAT, the optional
    // is empty, equals neither true nor false, and the line passes.
    if (isVatAble && vatPayer == false) return problem(FiscalIssue::notVatPayer);
    // 1000 basis points are 10%. The sum of the VAT taxes is compared, not each one.
    if (isVatAble && profile.vat != BasisPoints(1000)) return problem(FiscalIssue::vatRateNotTen);
    if (*profile.type == PosApiTaxType::notVat && profile.city.value > 0)
        return problem(FiscalIssue::cityTaxOnNotVat);
    if (profile.other.value > 0) return problem(FiscalIssue::otherRatedTax);
    if (!isClassificationCode(codes.classification.value(product.id))) {
        return problem(FiscalIssue::noClassificationCode);
    }
    if (!isVatAble) {
        const QString code = codes.taxProduct.value(product.id).trimmed();
        // Without the official list the tax service decides.
        if (!isTaxProductCode(code)) return problem(FiscalIssue::noTaxProductCode);
        // Only an absent list skips this check; a list that is loaded but empty refuses every
        // code.
        if (official && !official->contains(code)) return problem(FiscalIssue::taxProductCodeNotOfficial);
    }
    // The limit also hits a SKU or an id that stands in for the barcode: 48 characters pass, 49
    // don't.
    if (itemBarcode(product).size() > 48) return problem(FiscalIssue::barcodeTooLong);
    return {};
}

QString itemBarcode(const Product& product) {
    if (!product.barcodes.isEmpty()) return product.barcodes.first();
    return product.sku.isEmpty() ? product.id : product.sku;
}

// Only 8, 12, 13 or 14 digits with a right check digit can be more than `undefined`. The form is
// tested first, since the check digit is computed from digits alone.
PosApiBarcodeType barcodeTypeOf(const QString& barcode) {
    static const QRegularExpression digits(u"([0-9]{8}|[0-9]{12,14})"_s);
    if (!matchesWhole(digits, barcode) || !hasGs1CheckDigit(barcode)) return PosApiBarcodeType::undefined;
    if (barcode.size() == 13 && (barcode.startsWith(u"978") || barcode.startsWith(u"979"))) {
        return PosApiBarcodeType::isbn;
    }
    // Codes that shops give themselves: they say nothing outside.
    static const QHash<qsizetype, QStringList> inStore{{8, {u"0"_s, u"2"_s}},
                                                       {12, {u"2"_s, u"4"_s}},
                                                       {13, {u"2"_s, u"02"_s, u"04"_s}},
                                                       {14, {u"02"_s, u"2"_s}}};
    // The prefixes depend on the length, because a shorter code may be padded with a leading zero:
    // 2 at 12 digits is 02 at 13, and 2 at 13 is 02 at 14. So 13 digits starting with 01 stay
    // `gs1`, while those starting with 02 are `undefined`.
    for (const QString& prefix : inStore.value(barcode.size())) {
        if (barcode.startsWith(prefix)) return PosApiBarcodeType::undefined;
    }
    return PosApiBarcodeType::gs1;
}

// Matches zeros of any length, 1 or 3 with ten zeros, and 9 with eleven. Blanks around the number
// are ignored, and an empty text is no placeholder.
bool isPlaceholderTaxpayerNumber(const QString& text) {
    static const QRegularExpression form(u"(0+|[13]0000000000|900000000000)"_s);
    return matchesWhole(form, text.trimmed());
}

// Not trimmed, unlike the taxpayer number: a blank before or after makes it fail. Leading zeros
// count as digits.
bool isConsumerNumber(const QString& text) {
    static const QRegularExpression form(u"[0-9]{8}"_s);
    return matchesWhole(form, text);
}

// Keeps the order of scanning. Two scans that differ only in upper and lower case are one stamp,
// and the first spelling stays.
QStringList usableStamps(const QStringList& scanned) {
    QStringList usable;
    for (const QString& stamp : scanned) {
        if (isExciseStamp(stamp) && !usable.contains(stamp, Qt::CaseInsensitive)) usable.push_back(stamp);
    }
    return usable;
}

// Collects everything that is absent before it answers, so the owner can fill it in at one go.
// Only presence is checked, not whether a value is right.
std::optional<QString> missingMerchantText(const MerchantFiscalSettings& settings) {
    QStringList missing;
    if (settings.merchantTin.isEmpty()) missing << u"ТТД"_s;
    if (settings.branchNo.isEmpty()) missing << u"салбарын дугаар"_s;
    if (settings.districtCode.isEmpty()) missing << u"дүүргийн код"_s;
    if (!settings.location) missing << u"байршил"_s;
    if (missing.isEmpty()) return {};
    return u"Салбарын И-баримт тохиргоо дутуу: %1. Эзэмшигч Тохиргоо → И-баримт хэсэгт бөглөнө үү."_s.arg(
        missing.join(u", "_s));
}

}  // namespace zeq

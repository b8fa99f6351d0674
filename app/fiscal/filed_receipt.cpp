/*
 * Writes what a filed receipt shows as one JSON text per key and builds the receipt from it again.
 * Writer and reader have to agree on the JSON names: one table serves both for the plain texts,
 * while buyer, parts and items are spelled out on either side. When a paper gets old, the start of
 * its QR code moves to a table of its own and the paper goes. A search by code therefore asks both
 * tables.
 */
#include "app/fiscal/filed_receipt.h"

#include "app/core/literals.h"
#include "app/database/rows/fiscal.h"

namespace zeq {

namespace {

// A pair of integers, value before scale, so that no quantity or price goes through a
// floating-point number.
Json decimalJson(ScaledDecimal number) {
    return {number.value, number.scale};
}

ScaledDecimal decimalFrom(const Json& json) {
    // Anything but a pair of integers becomes a default number instead of an error.
    if (!json.is_array() || json.size() != 2 || !json[0].is_number_integer() || !json[1].is_number_integer())
        return {};
    return {json[0].get<qint64>(), json[1].get<int>()};
}

Json partJson(const PosApiSubReceipt& part) {
    Json items = Json::array();
    for (const PosApiReceiptItem& item : part.items) {
        items.push_back({{"name", item.name},
                         {"quantity", decimalJson(item.quantity)},
                         {"price", decimalJson(item.unitPrice)},
                         {"total", item.total.value},
                         {"city_tax", item.cityTax.value}});
    }
    return {{"total", part.total.value},
            {"vat", part.vat.value},
            {"city_tax", part.cityTax.value},
            {"items", std::move(items)}};
}

PosApiSubReceipt partFrom(const Fields& fields) {
    PosApiSubReceipt part{.total = Tugriks(fields.integer("total")),
                          .vat = Hundredths(fields.integer("vat")),
                          .cityTax = Hundredths(fields.integer("city_tax"))};
    for (const Fields& item : fields.objects("items")) {
        part.items.push_back({.name = item.text("name"),
                              .quantity = decimalFrom(item.member("quantity")),
                              .unitPrice = decimalFrom(item.member("price")),
                              .total = Tugriks(item.integer("total")),
                              .cityTax = Hundredths(item.integer("city_tax"))});
    }
    return part;
}

/// No two receipts begin alike for so long.
QByteArray codeStart(const QByteArray& code) {
    // `code` is a piece of SQL, not the code itself: "?1" becomes "substr(?1, 1, 40)". Keeping and
    // searching both cut here, as codes cut to different lengths would never be equal.
    return "substr(" + code + ", 1, 40)";
}

struct TextKey {
    const char* key;
    QString FiledReceipt::*text;
};
// Keeping and reading both run over this table. A key that is renamed here no longer matches the
// papers already stored, and "qr_data" stands in the SQL below as well.
constexpr TextKey textKeys[] = {{"merchant_name", &FiledReceipt::merchantName},
                                {"merchant_tin", &FiledReceipt::merchantTin},
                                {"receipt_id", &FiledReceipt::receiptId},
                                {"date", &FiledReceipt::date},
                                {"qr_data", &FiledReceipt::qrData},
                                {"lottery", &FiledReceipt::lottery}};

}  // namespace

void keepFiledReceipt(Database& database, const FiledReceipt& filed) {
    Json paper;
    for (const auto& [key, text] : textKeys)
        paper[key] = filed.*text;
    paper["customer_tin"] = filed.receipt.customerTin;
    // Without a buyer the key is left out, which is how the reader tells a citizen without a
    // number from a buyer with empty fields.
    if (filed.buyer) {
        paper["buyer"] = {{"tin", filed.buyer->taxpayerNumber},
                          {"name", filed.buyer->name},
                          {"consumer", filed.buyer->consumerNumber},
                          {"verified", filed.buyer->nameVerified}};
    }
    paper["parts"] = Json::array();
    for (const PosApiSubReceipt& part : filed.receipt.receipts)
        paper["parts"].push_back(partJson(part));
    database.put(FiscalPaperRow{filed.key, jsonText(paper)});
}

std::optional<FiledReceipt> keptFiledReceipt(Database& database, const QString& key) {
    const auto row = database.find<FiscalPaperRow>(key);
    if (!row) return {};
    const Json paper = storedJson(row->paper);
    const Fields fields(paper, u"fiscal_papers"_s);
    FiledReceipt filed{.key = key};
    for (const auto& [name, text] : textKeys)
        filed.*text = fields.text(name);
    filed.receipt.customerTin = fields.optionalText("customer_tin");
    if (const auto buyer = fields.optionalObject("buyer")) {
        filed.buyer = ReceiptBuyer{buyer->text("tin"), buyer->text("name"), buyer->text("consumer"),
                                   buyer->flag("verified")};
    }
    for (const Fields& part : fields.objects("parts"))
        filed.receipt.receipts.push_back(partFrom(part));
    return filed;
}

void forgetFiledReceipts(Database& database, Instant before) {
    // Shared by both statements, so that they mean the same papers. One whose filing can't be
    // found at all counts as old too.
    const QByteArray old =
        " FROM fiscal_papers WHERE NOT EXISTS "
        "(SELECT 1 FROM fiscal_filings WHERE sale_id = filing AND created_at >= ?1)";
    database.transaction([&] {
        // The codes have to be copied before the papers they are read from are deleted, and one
        // transaction holds both steps. A paper that isn't valid JSON or has no QR code is deleted
        // without leaving a code; a code that is already there stays.
        database.run("INSERT OR IGNORE INTO fiscal_receipt_codes (filing, code) SELECT filing, " +
                         codeStart("paper ->> '$.qr_data'") + old + " AND json_valid(paper) AND " +
                         "paper ->> '$.qr_data' <> ''",
                     before);
        database.run("DELETE" + old, before);
    });
}

QByteArray filingsWithCode(const QByteArray& code) {
    // A paper still kept is found by any stretch of its text, an older one only by the same first
    // 40 characters. A key may come twice, which does no harm inside an IN.
    return "SELECT filing FROM fiscal_papers WHERE instr(paper, " + code +
           ") UNION ALL SELECT filing FROM fiscal_receipt_codes WHERE code = " + codeStart(code);
}

}  // namespace zeq

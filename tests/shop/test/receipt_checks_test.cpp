/*
 * Tries sample::receiptProblem on receipts written as JSON. The first test takes one sound
 * document, spoils a single value at a time as spoiltDocuments lists them, and expects the message
 * that belongs to it. The second builds a smaller receipt from the same document to show where tax
 * is rounded. Both go through problemOf, which turns the optional answer into a text that can be
 * compared.
 */
#include "app/sample/receipt_checks.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"

namespace zeq::shop {

namespace {

/// Two pieces, one of them with city tax, and a book without tax.
const char* sound = R"({
"branchNo":"001","totalAmount":2620,"totalVAT":190.91,"totalCityTax":20.00,"districtCode":"2501",
"merchantTin":"37900846788","posNo":"10004217","type":"B2C_RECEIPT","billIdSuffix":"000001","receipts":[
 {"totalAmount":2120,"totalVAT":190.91,"totalCityTax":20.00,"taxType":"VAT_ABLE","merchantTin":"37900846788",
  "data":{"location":[{"locationType":"GPS","latitude":"47.9","longitude":"106.9","accuracy":"25","ipAddress":"10.0.0.5","macAddress":""}]},
  "items":[
   {"name":"Талх","barCode":"8650000000017","barCodeType":"GS1","classificationCode":"2349000","measureUnit":"ш",
    "qty":1,"unitPrice":1000,"totalAmount":1000,"totalVAT":90.91,"totalCityTax":0.00},
   {"name":"Архи","barCode":"12","barCodeType":"UNDEFINED","classificationCode":"2421200","measureUnit":"л",
    "qty":0.5,"unitPrice":2240,"totalAmount":1120,"totalVAT":100.00,"totalCityTax":20.00,
    "data":{"stockQR":["ABCDEF0123456789ABCDEF0123456789"]}}]},
 {"totalAmount":500,"totalVAT":0.00,"totalCityTax":0.00,"taxType":"VAT_FREE","merchantTin":"37900846788",
  "data":{"location":[{"locationType":"GPS","latitude":"47.9","longitude":"106.9","accuracy":"25","ipAddress":"10.0.0.5","macAddress":""}]},
  "items":[{"name":"Ном","barCode":"9","barCodeType":"ISBN","classificationCode":"3229000","taxProductCode":"401",
   "measureUnit":"ш","qty":1,"unitPrice":500,"totalAmount":500,"totalVAT":0.00,"totalCityTax":0.00}]}],
"payments":[{"code":"CASH","status":"PAID","paidAmount":2620}]})";

// One spoilt value and what must be said of it. The place is a JSON pointer, in which arrays count
// from 0: /receipts/0/items/1 is the second item of the first part.
struct Spoilt {
    /// Where the value stands in the document, and what stands there instead: "null" takes the member away.
    const char* place;
    // JSON text that is parsed before use, so a string carries its own quotes: "2501" here is a
    // number, R"("2501")" would be a text.
    const char* value;
    // A piece of the expected message, enough to tell it from the others.
    const char* message;
};

// One for each check that a single value can break, in the order of the checks.
const Spoilt spoiltDocuments[] = {
    {"/type", R"("B2C_INVOICE")", "receipt.type утга буруу"},
    {"/branchNo", "1", "branchNo талбарын утга буруу"},
    {"/merchantTin", R"("3790084678")", "merchantTin талбарын утга буруу"},
    {"/merchantTin", R"("11111111111")", "жагсаалтанд '11111111111' ТТД бүртгэлгүй"},
    {"/districtCode", "null", "districtCode талбарын утга хоосон"},
    {"/districtCode", R"("")", "districtCode талбарын утга хоосон"},
    {"/districtCode", "2501", "districtCode талбарын утга буруу"},
    {"/posNo", R"("")", "posNo талбарын утга хоосон"},
    {"/type", R"("B2B_RECEIPT")", "customerTin талбарын утга хоосон"},
    {"/customerTin", R"("37900846788")", "customerTin талбарт утга дамжуулахгүй"},
    {"/consumerNo", R"("1234567")", "consumerNo талбарын утга буруу"},
    {"/inactiveId", R"("123")", "33 оронтой"},
    {"/reportMonth", R"("2026-1-01")", "parsing time \"2026-1-01\" as \"2006-01-02\""},
    {"/billIdSuffix", R"("")", "billIdSuffix талбарын утга хоосон"},
    {"/totalAmount", "2620.0", "0-ээс их"},
    {"/totalVAT", "-1", "totalVAT талбарын утга эерэг"},
    {"/totalCityTax", R"("-0.01")", "totalCityTax талбарын утга эерэг"},
    {"/receipts", "[]", "receipts талбарын утга хоосон"},
    {"/receipts/1", "7", "receipts буруу."},
    {"/receipts/1/taxType", R"("VAT")", "taxType утга буруу"},
    {"/receipts/1/merchantTin", R"("1")", "receipt [1].merchantTin"},
    {"/receipts/1/data/location", "{}", "receipt [1].location талбарын утга буруу"},
    {"/receipts/0/data/location/0/latitude", "47.9", "receipt [0].location талбарын утга буруу"},
    {"/receipts/0/data/location/0/ipAddress", R"("")", "receipt [0].location.ipAddress"},
    {"/receipts/1/items", "[]", "receipt [1].items талбарын утга хоосон"},
    {"/receipts/0/items/0", "null", "items буруу."},
    {"/receipts/0/items/0/name", R"("")", "name талбарын утга хоосон"},
    {"/receipts/0/items/0/barCode", "7", "'Талх' бүтээгдэхүүний barCode талбарын утга хоосон"},
    {"/receipts/0/items/0/barCode", R"("1234567890123456789012345678901234567890123456789")",
     "48 тэмдэгтээс"},
    {"/receipts/0/items/0/barCodeType", R"("")", "barCodeType талбар хоосон"},
    {"/receipts/0/items/0/barCodeType", R"("EAN")", "barCodeType утга буруу"},
    {"/receipts/0/items/0/classificationCode", "null", "classificationCode талбарын утга хоосон"},
    {"/receipts/0/items/0/classificationCode", R"("234900")", "7 орон бүхий"},
    {"/receipts/0/items/0/measureUnit", R"("")", "measureUnit талбарын утга хоосон"},
    {"/receipts/0/items/0/qty", R"("1,5")", "qty, unitPrice буруу"},
    {"/receipts/0/items/1/data", "{}", "'Архи' бүтээгдэхүүний stockQR"},
    {"/receipts/0/items/1/data/stockQR/0", R"("ABC")", "stockQR[0] талбарын утга буруу"},
    {"/receipts/0/items/1/data/stockQR/1", R"("abcdef0123456789abcdef0123456789")",
     "stockQR[1] элемент давхардсан"},
    {"/receipts/0/items/0/totalAmount", R"("1000")", "'Талх' бүтээгдэхүүний totalAmount"},
    {"/receipts/0/items/0/totalVAT", "90.90", "НӨАТ-г 10%-р тооцоолоогүй байна. Шалгуур дүн: 90.91"},
    {"/receipts/0/items/1/totalCityTax", "20.01", "НХАТ-г 2%-р тооцоолоогүй байна. Шалгуур дүн: 20.00"},
    {"/receipts/1/items/0/taxProductCode", "null", "3-10 оронтой кодыг дамжуулана"},
    {"/receipts/1/items/0/taxProductCode", R"("4A")", "3-10 орон бүхий бүхэл тоон"},
    {"/receipts/0/totalAmount", "2121", "'VAT_ABLE' дэд баримтын totalAmount"},
    {"/receipts/1/totalVAT", "1", "totalVAT талбарын утга 0 байх"},
    {"/receipts/0/totalVAT", "190.90", "дэд баримтын НӨАТ-г 10%-р тооцоолоогүй байна. Шалгуур дүн: 190.91"},
    {"/receipts/0/totalCityTax", "0", "дэд баримтын НХАТ-г 2%-р тооцоолоогүй байна. Шалгуур дүн: 20.00"},
    {"/receipts/1/totalCityTax", "1", "'VAT_FREE' дэд баримтын татварын дүн"},
    {"/totalVAT", "190.9", "Нийт дүн дэд баримтуудын"},
    {"/payments", "{}", "payments буруу."},
    {"/payments/0", "5", "payments буруу."},
    {"/payments/0/code", R"("EMD")", "payment.code талбарын утга буруу"},
    {"/payments/0/status", R"("OK")", "payment.status утга буруу"},
    {"/payments/0/paidAmount", "2620.5", "payment.paidAmount буруу"},
    {"/payments/0/paidAmount", "2600", "paidAmount талбаруудын нийлбэрээс зөрүүтэй"},
};

// The list holds the one merchant of the sound document, so another number of the right length is
// told as not registered. "none" stands for no problem.
std::string problemOf(const Json& document) {
    return sample::receiptProblem(document, {u"37900846788"_s}).value_or(u"none"_s).toStdString();
}

}  // namespace

TEST(ReceiptChecks, TakeASoundDocumentAndNameWhatIsSpoilt) {
    // The sums of the sound document: 1000 with 10% tax inside holds 1000 / 11 = 90.91. 1120 with
    // 10% and 2% inside is 1000 + 100 + 20. Together the first part has 2120, 190.91 and 20.00;
    // the book adds 500 without tax, which makes 2620. Whoever changes an amount must change the
    // sums above it and the payment too.
    const Json document = *parseJson(sound);
    // Stands before the loop: if the document had a problem of its own, that one could hide the
    // spoilt values.
    EXPECT_EQ(problemOf(document), "none");
    for (const Spoilt& spoilt : spoiltDocuments) {
        // A fresh copy each time, so that one spoilt value doesn't meet the next.
        Json copy = document;
        Json::json_pointer place(spoilt.place);
        // Adds what isn't there yet: customerTin becomes a new member, and stockQR/1, one past the
        // end, a second element. That element repeats the first in small letters and must still be
        // told as a duplicate.
        copy[place] = *parseJson(spoilt.value);
        // One value can upset several sums. 2121 as the first part's totalAmount no longer fits
        // the whole receipt either, yet the message about the part is expected, so the order of
        // the checks matters here.
        EXPECT_THAT(problemOf(copy), testing::HasSubstr(spoilt.message))
            << spoilt.place << " = " << spoilt.value;
    }
}

// The tax of a part is worked out from its total, not added up from its items: two items of 5 have
// 5 / 11 = 0.45 each, 0.90 together, but 10 / 11 gives 0.91.
TEST(ReceiptChecks, RoundTheTaxOfAPartOnce) {
    Json document = *parseJson(sound);
    Json item = document["receipts"][0]["items"][0];
    // qty and unitPrice stay at 1 and 1000 though the total is now 5; the last expectation shows
    // that the checks accept this.
    item.update({{"totalAmount", 5}, {"totalVAT", 0.45}});
    // Drops the book, so that the sums come from the two equal items alone.
    document["receipts"] = Json::array({document["receipts"][0]});
    document["receipts"][0].update(
        {{"items", {item, item}}, {"totalAmount", 10}, {"totalVAT", 0.9}, {"totalCityTax", 0}});
    // The whole receipt has 0.91 from the start, so only the part's 0.9 has to change for the
    // document to pass. An empty list of payments is accepted.
    document.update(
        {{"totalAmount", 10}, {"totalVAT", 0.91}, {"totalCityTax", 0}, {"payments", Json::array()}});
    EXPECT_THAT(problemOf(document), testing::HasSubstr("Шалгуур дүн: 0.91"));
    document["receipts"][0]["totalVAT"] = 0.91;
    EXPECT_EQ(problemOf(document), "none");
}

}  // namespace zeq::shop

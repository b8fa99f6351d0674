/*
 * Plays the tax service in memory: answer() picks a handler by method and path, and each handler
 * returns a status with a JSON or empty body. A filed receipt gets its ids first, is then checked,
 * and only if it passes takes a lottery ticket, replaces an older receipt and joins receipts_.
 * Withdrawing and cancelling only mark entries there. Lottery numbers and QR data are worked out
 * from the length of that list, so entries must not be removed from it.
 */
#include "app/sample/tax_service.h"

#include "app/core/text.h"
#include "app/sample/members_of.h"
#include "app/sample/receipt_checks.h"
#include "app/sample/reference_data.h"

namespace zeq::sample {

namespace {

// Stands both in info() and in the answer to each receipt, so the two agree.
constexpr int posId = 101340925;
const QString serviceVersion = u"3.2.50"_s;

/// "2026-12-31 20:30:00", as clocks in Ulaanbaatar show it.
QString localTime(Instant moment) {
    // The offset is fixed at eight hours: 12:30 UTC becomes 20:30. The first 19 characters reach
    // to the seconds; what follows them is cut off.
    return isoText(moment + 8h).left(19).replace(u'T', u' ');
}

TaxAnswer answerOf(const Json& json, int status = 200) {
    return {status, jsonBytes(json)};
}

// Valid JSON that isn't an object, such as a list, counts as unreadable too. The handlers rely on
// this, because they look up members by key.
std::optional<Json> documentOf(const QByteArray& body) {
    auto document = parseJson(body);
    return document && document->is_object() ? document : std::nullopt;
}

// The message is fixed and doesn't depend on where the body went wrong.
TaxAnswer invalidJson() {
    return answerOf({{"status", 400},
                     {"message", "code=400, message=Syntax error: offset=1, error=invalid JSON"},
                     {"date", localTime(now())}},
                    400);
}

// For withdrawals. A refused filing is answered in file() instead, where the receipt's own fields
// are repeated beside the message.
TaxAnswer refused(const QString& message) {
    return answerOf({{"status", "ERROR"}, {"message", message}}, 400);
}

Json paymentTypes() {
    Json types = Json::array();
    // Only the first entry names std::pair: the list's type is deduced from it, and the others are
    // converted to that.
    for (auto [code, name] : {std::pair{"CASH", "Бэлэнээр"},
                              {"PAYMENT_CARD", "Төлбөрийн карт"},
                              {"BONUS_CARD_TEST", "Бонус Карт тест"},
                              {"EMD", "Эрүүл мэндийн даатгалаар"},
                              {"BANK_TRANSFER", "Банкны шилжүүлэг"},
                              {"BANK_TRANSFER_QPAY", "QPAY төлбөр"}})
        types.push_back({{"code", code}, {"name", name}});
    return types;
}

/// What the answer repeats of the document, in the service's order. The first kind is null when it is
/// missing.
void repeat(Json& answer, const Json& document) {
    // The flag tells the two kinds apart: without "posNo" the answer has a null there, without
    // "customerTin" it lacks the key.
    static constexpr std::pair<const char*, bool> keys[] = {
        {"totalAmount", true},  {"totalVAT", true},    {"totalCityTax", true}, {"branchNo", true},
        {"districtCode", true}, {"merchantTin", true}, {"posNo", true},        {"customerTin", false},
        {"consumerNo", false},  {"type", true},        {"inactiveId", false},  {"billIdSuffix", true}};
    for (const auto& [key, always] : keys)
        if (always || document.contains(key)) answer[key] = document.value(key, Json());
}

}  // namespace

// Starts with one merchant, the first taxpayer, who pays VAT by the member's default. Others may
// change the public list later.
TaxService::TaxService(QString posNo) : posNo_(std::move(posNo)) {
    merchants.push_back({QLatin1StringView(taxpayers()[0].code), QString::fromUtf8(taxpayers()[0].name)});
}

TaxAnswer TaxService::answer(const QString& method, const QString& path, const QByteArray& body) {
    // Compared as one exact text, so a path with a query or a slash at its end gets the 404 below.
    QString call = method + u' ' + path;
    if (call == u"POST /rest/receipt"_s) return file(body);
    if (call == u"DELETE /rest/receipt"_s) return withdraw(body);
    if (call == u"GET /rest/info"_s) return info();
    if (call == u"GET /rest/sendData"_s) return sendData();
    if (call == u"GET /rest/bankAccounts"_s) return answerOf(Json::array());
    return answerOf({{"status", 404}, {"message", "not found"}}, 404);
}

// Gives each merchant the same list of customers, which begins with the merchants themselves. With
// one merchant it has six entries: 1 merchant, 2 end consumers, 2 organisations and 1 test user.
Json TaxService::merchantsWithCustomers() const {
    Json customers = Json::array();
    auto addCustomer = [&](const QString& tin, const QString& name, bool vatPayer) {
        customers.push_back({{"tin", tin}, {"name", name}, {"vatPayer", vatPayer}});
    };
    for (const Merchant& merchant : merchants)
        addCustomer(merchant.tin, merchant.name, merchant.vatPayer);
    addCustomer(u"10000000000"_s, u"ЭЦСИЙН ХЭРЭГЛЭГЧ"_s, false);
    addCustomer(u"30000000000"_s, u"ЭЦСИЙН ХЭРЭГЛЭГЧ"_s, false);
    // The second and third taxpayers; the table must keep at least three entries for this.
    for (const NamedCode& organisation : taxpayers().subspan(1, 2))
        addCustomer(QLatin1StringView(organisation.code), QString::fromUtf8(organisation.name), true);
    addCustomer(u"900000000000"_s, u"Test User"_s, false);
    Json listed = Json::array();
    // The merchants were added first, so customers[i] is merchant i. The list goes into the copy
    // in `listed`, so customers itself stays flat.
    for (size_t i = 0; i < merchants.size(); ++i) {
        listed.push_back(customers[i]);
        listed[i]["customers"] = customers;
    }
    return listed;
}

TaxAnswer TaxService::info() const {
    static const char* folder = "C:\\Program Files (x86)\\PosAPI";
    static const Json appInfo{{"applicationDir", folder},
                              {"currentDir", folder},
                              {"database", "QSQLITE"},
                              {"database-host", "127.0.0.1"},
                              {"supported-databases", {"QSQLITE", "QMYSQL", "QSQLSERVER", "QPSQL"}},
                              {"workDir", folder}};
    // Without merchants the operator's name and number are empty and the list of merchants is too:
    // that is how a service without an operator shows.
    return answerOf({{"operatorName", merchants.empty() ? "" : "Тестийн оператор ХХК"},
                     {"operatorTIN", merchants.empty() ? QString() : merchants[0].tin},
                     {"posId", posId},
                     {"posNo", posNo_},
                     {"version", serviceVersion},
                     {"lastSentDate", localTime(lastSent)},
                     {"leftLotteries", lotteries},
                     {"appInfo", appInfo},
                     {"paymentTypes", paymentTypes()},
                     {"merchants", merchantsWithCustomers()},
                     {"condition", {{"isMedicine", false}}}});
}

// Starts the 72 hours of takeLottery anew and fills the stock up to 1000: 3 tickets become 1000,
// while 1500 stay 1500.
TaxAnswer TaxService::sendData() {
    lastSent = now();
    lotteries = std::max(lotteries, 1000);
    return {};
}

// Also used by file() for the receipt that a new one replaces. Unlike withdraw() it checks neither
// type nor date, and an unknown id changes nothing.
void TaxService::cancel(const QString& receiptId) {
    // Hardly any receipt takes another one's place, and after thousands the search would take longer than
    // them.
    if (receiptId.isEmpty()) return;
    for (Json& receipt : receipts_)
        if (textOf(receipt, "id") == receiptId) receipt["inactive"] = true;
}

/// Merchant (12 digits), branch (3), day (5), number within the day (5) and this service's own number (8).
QString TaxService::newReceiptId(const Json& receipt) {
    QString tin = textOf(receipt, "merchantTin");
    // "37900846788" becomes "037900846788" and "6112233" becomes "000006112233"; from a longer
    // number the first 12 characters are kept.
    tin = tin.size() == 11 ? u'0' + tin : tin.rightJustified(12, u'0').left(12);
    QString branch = textOf(receipt, "branchNo");
    if (branch.size() != 3) branch = u"000"_s;
    QDate day = today();
    // A new key starts at 0, so each merchant and branch begins every day with 00000. The parts of
    // a receipt draw from the same counter: a receipt with one part uses up two numbers.
    int number = counters_[tin + branch + dayText(day)]++;
    // Days are counted from 7 January 2000, so 7 January 2026 gives 09497. The widths add up to
    // the 33 digits that withdraw() asks for, provided posNo_ has eight.
    return tin + branch + QString::number(QDate(2000, 1, 7).daysTo(day)).rightJustified(5, u'0') +
           QString::number(number).rightJustified(5, u'0') + posNo_;
}

/// "BA 57076964". Companies get none, nor does anybody when the stock is empty or receipts weren't sent for
/// three days.
QString TaxService::takeLottery(const Json& receipt) {
    if (textOf(receipt, "type") != u"B2C_RECEIPT"_s || lotteries < 1 || now() - lastSent >= 72h) return {};
    --lotteries;
    // The place that this receipt will have in the list, as file() calls this before it adds the
    // receipt. The first one gives 1: letters B (1 % 26) and A (1 / 26 = 0), then 7919 + 57069045
    // = 57076964.
    qint64 number = qint64(receipts_.size()) + 1;
    auto letter = [](qint64 place) { return QChar(char16_t(u'A' + place % 26)); };
    QString letters = QString(letter(number)) + letter(number / 26);
    return letters + u' ' + QString::number((number * 7919 + 57069045) % 100000000).rightJustified(8, u'0');
}

// Digits that depend only on how many receipts were filed. With none, the first round gives
// 654435747. Each round adds at least one digit, so the loop ends, and the last number is cut to
// fit 166.
QString TaxService::qrData() const {
    QString data;
    for (quint64 k = 0; data.size() < 166; ++k)
        data += QString::number((7 * receipts_.size() + 13 * k + 1) * 2654435761 % 1000000007);
    return data.left(166);
}

// Draws the receipt's number first and then one for each part, in order. It changes the counters
// even if the receipt is refused afterwards.
Json TaxService::answerTo(const Json& document) {
    Json answer{{"id", newReceiptId(document)}, {"version", serviceVersion}};
    repeat(answer, document);
    answer["receipts"] = Json::array();
    if (auto parts = document.find("receipts"); parts != document.end() && parts->is_array())
        for (Json part : *parts) {
            // Such a part is left out and uses up no number.
            if (!part.is_object()) continue;
            part["id"] = newReceiptId(document);
            answer["receipts"].push_back(part);
        }
    answer["payments"] = document.value("payments", Json::array());
    answer["posId"] = posId;
    answer["date"] = localTime(now());
    answer["easy"] = false;
    return answer;
}

TaxAnswer TaxService::file(const QByteArray& body) {
    auto document = documentOf(body);
    if (!document) return invalidJson();
    // Before the checks: refused receipts use up numbers, too.
    Json answer = answerTo(*document);
    std::vector<QString> known;
    for (const Merchant& merchant : merchants)
        known.push_back(merchant.tin);
    // A refusal still carries the ids, but leaves receipts_, the lottery stock and the receipt to
    // be replaced as they were.
    if (auto problem = receiptProblem(*document, known)) {
        answer["status"] = "ERROR";
        answer["message"] = *problem;
        return answerOf(answer, 400);
    }
    answer["status"] = "SUCCESS";
    answer["qrData"] = qrData();
    answer["lottery"] = takeLottery(*document);
    cancel(textOf(*document, "inactiveId"));
    // The answer's values win over the document's: what is kept has the new id and date, by which
    // withdraw() finds and checks it, and the parts with their ids.
    document->update(answer);
    receipts_.push_back(*document);
    return answerOf(answer);
}

// Checks the form of id and date before it searches, then type and date of the receipt found.
// Nothing asks whether it is inactive already, so a second withdrawal is answered like the first.
TaxAnswer TaxService::withdraw(const QByteArray& body) {
    auto document = documentOf(body);
    if (!document) return invalidJson();
    static const QRegularExpression idForm(u"[0-9]{33}"_s);
    static const QRegularExpression dateForm(u"[0-9]{4}-[0-9]{2}-[0-9]{2}[ T][0-9]{2}:[0-9]{2}:[0-9]{2}.*"_s);
    QString id = textOf(*document, "id");
    QString date = textOf(*document, "date");
    if (!matchesWhole(idForm, id)) return refused(u"id талбарын утга буруу байна."_s);
    if (!matchesWhole(dateForm, date.trimmed())) return refused(u"date талбарын утга буруу байна."_s);
    auto receipt =
        std::ranges::find_if(receipts_, [&](const Json& entry) { return textOf(entry, "id") == id; });
    if (receipt == receipts_.end()) return refused(u"Баримт олдсонгүй."_s);
    if (textOf(*receipt, "type") != u"B2C_RECEIPT"_s) return refused(u"B2B баримтыг устгах боломжгүй."_s);
    // Compared as text, without trimming: the date has to be written just as the filing's answer
    // gave it.
    if (textOf(*receipt, "date") != date) return refused(u"date талбарын утга буруу байна."_s);
    (*receipt)["inactive"] = true;
    return {};
}

}  // namespace zeq::sample

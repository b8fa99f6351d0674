/*
 * Checks a receipt document for the first thing wrong with it and gives the message for that, or
 * nothing. receiptProblem() walks from the receipt through its parts, their locations, items and
 * stamps to the payments, and at each stop run() applies the table's checks for that level. A
 * single Place travels along: it points at what is in hand and gathers the sums that later levels
 * compare. The first failed check throws Problem, which ends the walk, so later steps can rely on
 * what earlier checks have settled.
 */
#include "app/sample/receipt_checks.h"

#include "app/core/text.h"
#include "app/sample/members_of.h"

namespace zeq::sample {

namespace {

/// The tax sums pass 64 bits.
__extension__ using Wide = __int128;

/// Where the walk through the document stands, and what it has added up.
struct Place {
    // The receipt and the merchants belong to the caller and must outlast the walk.
    const Json& receipt;
    const std::vector<QString>& merchants;
    // The pointers are null until the walk gets there, so a check may follow only those that its
    // level has set.
    const Json* part = nullptr;
    const Json* item = nullptr;
    /// The location, stamp or payment in hand.
    const Json* entry = nullptr;
    // Counts from 0. It is the position of the part, except while an item's stamps are checked,
    // when it is the stamp's.
    qsizetype number = 0;
    // The stamps seen so far in the item in hand, in capitals.
    QStringList stamps = {};
    /// For messages that name the right amount.
    qint64 expected = 0;

    // From here to exactCity the sums belong to the part in hand, and walkPart() clears them. The
    // total is in whole units, the two taxes are in hundredths.
    qint64 itemsTotal = 0;
    qint64 itemsVat = 0;
    qint64 itemsCity = 0;
    // Not yet divided: both are dividends over commonDivisor, so nothing is rounded before the
    // part is complete.
    Wide exactVat = 0;
    Wide exactCity = 0;
    // Sums over all parts: the total in whole units, the taxes in hundredths.
    qint64 total = 0;
    qint64 vat = 0;
    qint64 city = 0;
    // In whole units, like the receipt's totalAmount that it is compared with.
    qint64 paid = 0;
};

// The parts of a document, in the order in which they are checked.
enum class Level { receipt, part, location, items, item, stamp, itemTotal, partTotal, total, payment, paid };

struct Check {
    Level level;
    // Takes the place as changeable, since some checks note the expected amount or a stamp in it.
    bool (*passes)(Place& place);
    /// {name}: the item, {tax}: the part's tax type, {number}: the position, {expected}: the right amount,
    /// {value}: the entry itself.
    const char* message;
};

// Reading values.

const Json& at(const Json& object, const char* key) {
    // One lasting null stands for whatever is absent, so the reference stays good and calls can be
    // nested. A loop over it runs zero times.
    static const Json none;
    if (!object.is_object()) return none;
    auto member = object.find(key);
    return member == object.end() ? none : *member;
}

// A null member counts as absent, but an empty text is given. That is why some fields have a
// second check against "".
bool given(const Json& object, const char* key) {
    return !at(object, key).is_null();
}
// Stricter than given(): it must be a text with something in it, so the number 5 isn't filled.
bool filled(const Json& object, const char* key) {
    return !textOf(object, key).isEmpty();
}

// The whole text must match, and a number never does: "001" fits three digits, 1 doesn't.
bool fits(const Json& value, const char* form) {
    return value.is_string() &&
           matchesWhole(QRegularExpression(QLatin1StringView(form)), value.get<QString>());
}

bool isDecimal(const Json& value) {
    // A number is judged by its JSON text, so one written out with an exponent, such as 1e+20,
    // fails. A text may have spaces around it: " 2.50 " passes, ".5" doesn't.
    return value.is_number()
               ? fits(Json(value.dump()), "-?[0-9]+(\\.[0-9]+)?")
               : value.is_string() && fits(Json(value.get<QString>().trimmed()), "-?[0-9]+(\\.[0-9]+)?");
}

// Only a text passes: "47.9" is real, the bare number 47.9 isn't.
bool isReal(const Json& value) {
    bool real = false;
    if (value.is_string()) value.get<QString>().toDouble(&real);
    return real;
}

// The count is deduced from the array, so a list can grow without a change here. Names are
// compared exactly, capitals included.
template <size_t count>
bool isOneOf(const Json& value, const char* const (&names)[count]) {
    return value.is_string() && std::ranges::any_of(names, [&](const char* name) { return value == name; });
}

constexpr const char* taxTypes[] = {"VAT_ABLE", "VAT_FREE", "VAT_ZERO", "NOT_VAT"};
constexpr const char* barcodeTypes[] = {"GS1", "ISBN", "UNDEFINED"};
constexpr const char* paymentCodes[] = {"CASH", "PAYMENT_CARD", "BANK_TRANSFER", "BANK_TRANSFER_QPAY"};
constexpr const char* paymentStates[] = {"PAID", "PAY", "REVERSED", "ERROR"};

// In hundredths: "12.5" gives 1250. An absent or unreadable amount counts as 0, so a tax that is
// left out passes wherever 0 is right.
qint64 amountAt(const Json& object, const char* key) {
    return readAmount(at(object, key)).value_or(Hundredths()).value;
}
// In whole units, and 0 for anything but a JSON integer. Where a real 0 must be told from a
// missing value, isWhole() is asked first.
qint64 wholeAt(const Json& object, const char* key) {
    return integerOf(object, key);
}
bool isWhole(const Json& object, const char* key) {
    return at(object, key).is_number_integer();
}
bool isList(const Json& object, const char* key) {
    return at(object, key).is_array() && !at(object, key).empty();
}

bool isCitizen(const Place& place) {
    return at(place.receipt, "type") == "B2C_RECEIPT";
}
bool isCompany(const Place& place) {
    return at(place.receipt, "type") == "B2B_RECEIPT";
}
bool isTaxed(const Place& place) {
    return at(*place.part, "taxType") == "VAT_ABLE";
}
// Goes by the tax that the item itself states, and that choice sets the divisor for its VAT too.
// Needs an item in hand.
bool hasCity(const Place& place) {
    return amountAt(*place.item, "totalCityTax") > 0;
}

// Taxes contained in an amount, rounded half up: 10 parts of 110, or 10 and 2 parts of 112.

constexpr Wide commonDivisor = Wide(11000) * 11200;

// Adding half the divisor before the division rounds up from the middle: 5 over 2 gives (10 + 2) /
// 4 = 3. Division cuts towards zero, so this holds for dividends from 0 up.
qint64 rounded(Wide dividend, Wide divisor) {
    return qint64((2 * dividend + divisor) / (2 * divisor));
}

bool amountIs(Place& place, qint64 amount, qint64 expected) {
    // Noted before the comparison, so that the message of a check that fails can name the right
    // amount.
    place.expected = expected;
    return amount == expected;
}

bool itemVatFits(Place& place) {
    // In hundredths. A total of 1000 becomes 100000; 1000 * 100000 / 11000 rounds to 9091, a VAT
    // of 90.91. With city tax the divisor is 11200, and it is 89.29.
    Wide amount = Wide(wholeAt(*place.item, "totalAmount")) * 100;
    return !isTaxed(place) || amountIs(place, amountAt(*place.item, "totalVAT"),
                                       rounded(1000 * amount, hasCity(place) ? 11200 : 11000));
}

bool itemCityFits(Place& place) {
    Wide amount = Wide(wholeAt(*place.item, "totalAmount")) * 100;
    // Passes where no city tax is stated. For a total of 1000 the tax must be 200 * 100000 /
    // 11200, rounded to 1786, which is 17.86.
    return !isTaxed(place) || !hasCity(place) ||
           amountIs(place, amountAt(*place.item, "totalCityTax"), rounded(200 * amount, 11200));
}

// Remembers the stamp as well as testing it, so it must run once for each. The check of the form
// stands before it in the table, as get() needs a text. Capitals don't matter: "ab" and "AB" would
// be the same stamp.
bool stampIsNew(Place& place) {
    QString stamp = place.entry->get<QString>().toUpper();
    if (place.stamps.contains(stamp)) return false;
    place.stamps += stamp;
    return true;
}

bool isPlace(Place& place) {
    const Json& location = *place.entry;
    // The coordinates must be texts that read as numbers. The accuracy need only be a text, even
    // an empty one.
    return at(location, "locationType") == "GPS" && isReal(at(location, "latitude")) &&
           isReal(at(location, "longitude")) && at(location, "accuracy").is_string();
}

bool totalsFit(Place& place) {
    const Json& receipt = place.receipt;
    // The total is compared in whole units, the taxes in hundredths, as they were added up.
    return wholeAt(receipt, "totalAmount") == place.total && amountAt(receipt, "totalVAT") == place.vat &&
           amountAt(receipt, "totalCityTax") == place.city;
}

// clang-format off
const Check checks[] = {
    {Level::receipt, [](Place& p) { return isCitizen(p) || isCompany(p); },
     "receipt.type утга буруу байна. Зөвшөөрөгдөх утга: B2C_RECEIPT, B2B_RECEIPT, B2C_INVOICE, B2B_INVOICE"},
    {Level::receipt, [](Place& p) { return fits(at(p.receipt, "branchNo"), "[0-9]{3}"); },
     "branchNo талбарын утга буруу байна."},
    {Level::receipt, [](Place& p) { return fits(at(p.receipt, "merchantTin"), "[0-9]{11,14}"); },
     "merchantTin талбарын утга буруу байна."},
    {Level::receipt, [](Place& p) { return std::ranges::find(p.merchants, textOf(p.receipt, "merchantTin")) != p.merchants.end(); },
     "PosAPI-н ААН-н жагсаалтанд '{merchant}' ТТД бүртгэлгүй байна."},
    {Level::receipt, [](Place& p) { return given(p.receipt, "districtCode"); },
     "receipt.districtCode талбарын утга хоосон байна."},
    {Level::receipt, [](Place& p) { return at(p.receipt, "districtCode") != ""; },
     "receipt.districtCode талбарын утга хоосон байна."},
    {Level::receipt, [](Place& p) { return fits(at(p.receipt, "districtCode"), "[0-9]{4}"); },
     "receipt.districtCode талбарын утга буруу байна. /Шалгасан нөхцөл: [0-9]{4}/"},
    {Level::receipt, [](Place& p) { return filled(p.receipt, "posNo"); },
     "posNo талбарын утга хоосон байна."},
    {Level::receipt, [](Place& p) { return !isCompany(p) || given(p.receipt, "customerTin"); },
     "receipt.customerTin талбарын утга хоосон байна"},
    {Level::receipt, [](Place& p) { return !isCompany(p) || fits(at(p.receipt, "customerTin"), "[0-9]{11,14}"); },
     "receipt.customerTin талбарын утга буруу байна. /Шалгасан нөхцөл: [0-9]{11,14}/"},
    {Level::receipt, [](Place& p) { return !isCitizen(p) || !given(p.receipt, "customerTin"); },
     "Баримтын type талбарын утга B2C_RECEIPT, B2C_INVOICE үед receipt.customerTin талбарт утга дамжуулахгүй."},
    {Level::receipt, [](Place& p) { return !given(p.receipt, "consumerNo") || isCitizen(p); },
     "receipt.consumerNo талбарт зөвхөн B2C_RECEIPT үед утга дамжуулна."},
    {Level::receipt, [](Place& p) { return !given(p.receipt, "consumerNo") || fits(at(p.receipt, "consumerNo"), "[0-9]{8}"); },
     "receipt.consumerNo талбарын утга буруу байна. /Шалгасан нөхцөл: [0-9]{8}/"},
    {Level::receipt, [](Place& p) { return !given(p.receipt, "inactiveId") || fits(at(p.receipt, "inactiveId"), "[0-9]{33}"); },
     "receipt.inactiveId талбарын утга нь 33 оронтой тоо бүхий тэмдэгт мөр байх ёстой."},
    {Level::receipt, [](Place& p) { return !given(p.receipt, "reportMonth") || fits(at(p.receipt, "reportMonth"), "[0-9]{4}-[0-9]{2}-[0-9]{2}"); },
     "parsing time \"{month}\" as \"2006-01-02\""},
    {Level::receipt, [](Place& p) { return filled(p.receipt, "billIdSuffix"); },
     "billIdSuffix талбарын утга хоосон байна."},
    {Level::receipt, [](Place& p) { return wholeAt(p.receipt, "totalAmount") > 0; },
     "receipt.totalAmount талбарын утга 0-ээс их байх ёстой."},
    {Level::receipt, [](Place& p) { return amountAt(p.receipt, "totalVAT") >= 0; },
     "receipt.totalVAT талбарын утга эерэг утгатай байх ёстой."},
    {Level::receipt, [](Place& p) { return amountAt(p.receipt, "totalCityTax") >= 0; },
     "receipt.totalCityTax талбарын утга эерэг утгатай байх ёстой."},
    {Level::receipt, [](Place& p) { return isList(p.receipt, "receipts"); },
     "receipts талбарын утга хоосон байна."},

    {Level::part, [](Place& p) { return p.part->is_object(); },
     "receipts буруу."},
    {Level::part, [](Place& p) { return isOneOf(at(*p.part, "taxType"), taxTypes); },
     "receipts.taxType утга буруу байна. Зөвшөөрөгдөх утга: VAT_ABLE, VAT_FREE, VAT_ZERO, NOT_VAT"},
    {Level::part, [](Place& p) { return at(*p.part, "merchantTin") == at(p.receipt, "merchantTin"); },
     "receipt [{number}].merchantTin талбарын утга буруу байна."},
    {Level::part, [](Place& p) { return isList(at(*p.part, "data"), "location"); },
     "receipt [{number}].location талбарын утга буруу байна."},
    {Level::location, isPlace,
     "receipt [{number}].location талбарын утга буруу байна."},
    {Level::location, [](Place& p) { return filled(*p.entry, "ipAddress"); },
     "receipt [{number}].location.ipAddress талбарын утга хоосон байна."},
    {Level::items, [](Place& p) { return isList(*p.part, "items"); },
     "receipt [{number}].items талбарын утга хоосон байна."},

    {Level::item, [](Place& p) { return p.item->is_object(); },
     "items буруу."},
    {Level::item, [](Place& p) { return filled(*p.item, "name"); },
     "name талбарын утга хоосон байна."},
    {Level::item, [](Place& p) { return textOf(*p.item, "name").toUcs4().size() <= 1024; },
     "'{name}' бүтээгдэхүүний name талбарын урт 1024 тэмдэгтээс хэтэрсэн байна."},
    {Level::item, [](Place& p) { return filled(*p.item, "barCode"); },
     "'{name}' бүтээгдэхүүний barCode талбарын утга хоосон байна."},
    {Level::item, [](Place& p) { return textOf(*p.item, "barCode").toUcs4().size() <= 48; },
     "'{name}' бүтээгдэхүүний barCode талбарын урт 48 тэмдэгтээс хэтэрсэн байна."},
    {Level::item, [](Place& p) { return given(*p.item, "barCodeType") && at(*p.item, "barCodeType") != ""; },
     "'{name}' бүтээгдэхүүний barCodeType талбар хоосон байна."},
    {Level::item, [](Place& p) { return isOneOf(at(*p.item, "barCodeType"), barcodeTypes); },
     "barCodeType утга буруу байна. Зөвшөөрөгдөх утга: UNDEFINED, GS1, ISBN"},
    {Level::item, [](Place& p) { return filled(*p.item, "classificationCode"); },
     "'{name}' бүтээгдэхүүний classificationCode талбарын утга хоосон байна."},
    {Level::item, [](Place& p) { return fits(at(*p.item, "classificationCode"), "[0-9]{7}"); },
     "'{name}' бүтээгдэхүүний classificationCode талбарын утга 7 орон бүхий бүхэл тоон утга байх ёстой."},
    {Level::item, [](Place& p) { return filled(*p.item, "measureUnit"); },
     "'{name}' бүтээгдэхүүний measureUnit талбарын утга хоосон байна."},
    {Level::item, [](Place& p) { return isDecimal(at(*p.item, "qty")) && isDecimal(at(*p.item, "unitPrice")); },
     "'{name}' бүтээгдэхүүний qty, unitPrice буруу байна."},
    {Level::item, [](Place& p) { return !given(*p.item, "data") || at(at(*p.item, "data"), "stockQR").is_array(); },
     "'{name}' бүтээгдэхүүний stockQR талбарын утга буруу байна."},
    {Level::stamp, [](Place& p) { return fits(*p.entry, "[A-Fa-f0-9]{32}"); },
     "receipt.items.data.stockQR[{number}] талбарын утга буруу байна. /Шалгасан нөхцөл: ^[A-Fa-f0-9]{32}$/"},
    {Level::stamp, stampIsNew,
     "receipt.items.data.stockQR[{number}] элемент давхардсан байна."},
    {Level::itemTotal, [](Place& p) { return isWhole(*p.item, "totalAmount"); },
     "'{name}' бүтээгдэхүүний totalAmount талбарын утга буруу байна."},
    {Level::itemTotal, itemVatFits,
     "'VAT_ABLE' дэд баримтын '{name}' бүтээгдэхүүний НӨАТ-г 10%-р тооцоолоогүй байна. Шалгуур дүн: {expected}"},
    {Level::itemTotal, itemCityFits,
     "'VAT_ABLE' дэд баримтын '{name}' бүтээгдэхүүний НХАТ-г 2%-р тооцоолоогүй байна. Шалгуур дүн: {expected}"},
    {Level::itemTotal, [](Place& p) { return isTaxed(p) || (given(*p.item, "taxProductCode") && at(*p.item, "taxProductCode") != ""); },
     "Дэд баримтын taxType талбарын утга VAT_FREE эсвэл VAT_ZERO эсвэл NOT_VAT үед '{name}' бүтээгдэхүүний "
     "taxProductCode талбарт татварын 3-10 оронтой кодыг дамжуулана."},
    {Level::itemTotal, [](Place& p) { return isTaxed(p) || fits(at(*p.item, "taxProductCode"), "[0-9]{3,10}"); },
     "'{name}' бүтээгдэхүүний taxProductCode талбарын утга 3-10 орон бүхий бүхэл тоон утга байх ёстой."},

    {Level::partTotal, [](Place& p) { return isWhole(*p.part, "totalAmount") && wholeAt(*p.part, "totalAmount") == p.itemsTotal; },
     "'{tax}' дэд баримтын totalAmount талбарын утга нь items талбарын totalAmount талбаруудын нийлбэртэй таарсангүй."},
    {Level::partTotal, [](Place& p) { return isTaxed(p) || amountAt(*p.part, "totalVAT") == 0; },
     "VAT_ZERO, VAT_FREE, NOT_VAT татварын төрөлтэй/taxType/ баримтын totalVAT талбарын утга 0 байх ёстой."},
    {Level::partTotal, [](Place& p) { return at(*p.part, "taxType") != "NOT_VAT" || amountAt(*p.part, "totalCityTax") == 0; },
     "NOT_VAT татварын төрөлтэй/taxType/ баримтын totalCityTax талбарын утга 0 байх ёстой."},
    {Level::partTotal, [](Place& p) { return !isTaxed(p) || amountIs(p, amountAt(*p.part, "totalVAT"), rounded(p.exactVat, commonDivisor)); },
     "'VAT_ABLE' дэд баримтын НӨАТ-г 10%-р тооцоолоогүй байна. Шалгуур дүн: {expected}"},
    {Level::partTotal, [](Place& p) { return !isTaxed(p) || amountIs(p, amountAt(*p.part, "totalCityTax"), rounded(p.exactCity, commonDivisor)); },
     "'VAT_ABLE' дэд баримтын НХАТ-г 2%-р тооцоолоогүй байна. Шалгуур дүн: {expected}"},
    {Level::partTotal, [](Place& p) { return isTaxed(p) || (amountAt(*p.part, "totalVAT") == p.itemsVat && amountAt(*p.part, "totalCityTax") == p.itemsCity); },
     "'{tax}' дэд баримтын татварын дүн бараануудын нийлбэртэй таарахгүй байна."},

    {Level::total, totalsFit,
     "Нийт дүн дэд баримтуудын нийлбэртэй таарахгүй байна."},
    {Level::total, [](Place& p) { return !given(p.receipt, "payments") || at(p.receipt, "payments").is_array(); },
     "payments буруу."},
    {Level::payment, [](Place& p) { return p.entry->is_object(); },
     "payments буруу."},
    {Level::payment, [](Place& p) { return isOneOf(at(*p.entry, "code"), paymentCodes); },
     "payment.code талбарын утга буруу байна. Зөвшөөрөгдөх утга: CASH, PAYMENT_CARD, BONUS_CARD_TEST, EMD, "
     "BANK_TRANSFER, BANK_TRANSFER_QPAY"},
    {Level::payment, [](Place& p) { return isOneOf(at(*p.entry, "status"), paymentStates); },
     "payment.status утга буруу байна. Зөвшөөрөгдөх утга: PAY, PAID, REVERSED, ERROR"},
    {Level::payment, [](Place& p) { return isWhole(*p.entry, "paidAmount"); },
     "payment.paidAmount буруу."},
    {Level::paid, [](Place& p) { return !isList(p.receipt, "payments") || wholeAt(p.receipt, "totalAmount") == p.paid; },
     "receipt.totalAmount талбарын утга payment.paidAmount талбаруудын нийлбэрээс зөрүүтэй байна."},
};
// clang-format on

/// Ends the walk.
struct Problem {
    // Complete when thrown, with the names in braces already replaced.
    QString text;
};

QString filledIn(const char* message, const Place& place) {
    QString text = QString::fromUtf8(message);
    // Braces are part of some messages: only these names are replaced, the free texts last.
    text.replace(u"{number}"_s, QString::number(place.number));
    text.replace(u"{expected}"_s,
                 u"%1.%2"_s.arg(place.expected / 100).arg(place.expected % 100, 2, 10, QChar(u'0')));
    // There is no part while the receipt's own fields are checked, and no item before the first
    // part's items.
    if (place.part) text.replace(u"{tax}"_s, textOf(*place.part, "taxType"));
    const Json& month = at(place.receipt, "reportMonth");
    // A month that isn't a text is shown as its JSON.
    text.replace(u"{month}"_s, month.is_string() ? month.get<QString>() : jsonText(month));
    text.replace(u"{merchant}"_s, textOf(place.receipt, "merchantTin"));
    if (place.item) text.replace(u"{name}"_s, textOf(*place.item, "name"));
    return text;
}

void run(Level level, Place& place) {
    // The table's order counts within a level: the first check that fails decides the message, and
    // those behind it may rely on those before. A new check that reads a value belongs after the
    // one that proves its type.
    for (const Check& check : checks)
        if (check.level == level && !check.passes(place)) throw Problem{filledIn(check.message, place)};
}

void runEach(Level level, Place& place, const Json& entries) {
    // An absent list comes as null and runs no checks, so a list that must be there needs a check
    // of its own beforehand, as the locations have.
    for (const Json& entry : entries) {
        place.entry = &entry;
        run(level, place);
    }
}

void walkItem(Place& place, const Json& item) {
    // Set before any check runs, since the checks of the item levels follow this pointer.
    place.item = &item;
    run(Level::item, place);
    // The number is lent to the stamps, which count from 0 themselves, and the part's position is
    // put back after them. When a stamp fails, the message thus names the stamp's position.
    qsizetype part = std::exchange(place.number, 0);
    // Doubles are looked for within one item only; the same stamp on two items isn't noticed.
    place.stamps.clear();
    // An item without stamps gives null here, and the loop is passed over.
    for (const Json& stamp : at(at(item, "data"), "stockQR")) {
        place.entry = &stamp;
        run(Level::stamp, place);
        ++place.number;
    }
    place.number = part;
    // Comes before the adding, so only amounts that have passed enter the sums.
    run(Level::itemTotal, place);
    Wide amount = Wide(wholeAt(item, "totalAmount")) * 100;
    place.itemsTotal += wholeAt(item, "totalAmount");
    place.itemsVat += amountAt(item, "totalVAT");
    place.itemsCity += amountAt(item, "totalCityTax");
    // Each item is multiplied by the divisor it doesn't have, which brings both kinds over
    // commonDivisor: 1000 * amount * 11200 over 11000 * 11200 is 1000 * amount / 11000. The part's
    // tax is then rounded once. Six items of 1000 without city tax need 545.45, although their own
    // taxes of 90.91 add up to 545.46.
    place.exactVat += 1000 * amount * (hasCity(place) ? 11000 : 11200);
    // The same widening for city tax, whose own divisor is 11200, so the factor is 11000.
    if (hasCity(place)) place.exactCity += 200 * amount * 11000;
}

void walkPart(Place& place, const Json& part) {
    place.part = &part;
    // Proves that the part is an object with a known tax type and a list of locations, before
    // anything below looks inside.
    run(Level::part, place);
    runEach(Level::location, place, at(at(part, "data"), "location"));
    run(Level::items, place);
    // Cleared for each part, or the items of the one before would count again.
    place.itemsTotal = place.itemsVat = place.itemsCity = 0;
    place.exactVat = place.exactCity = 0;
    for (const Json& item : at(part, "items"))
        walkItem(place, item);
    // Needs all items added up. A taxed part is held against the exact sums, rounded once; any
    // other against the sum of its items' taxes.
    run(Level::partTotal, place);
    place.total += place.itemsTotal;
    // Adds the taxes that the part states, not the items' sums: in a taxed part the two may differ
    // by rounding, and the receipt's totals must agree with the parts.
    place.vat += amountAt(part, "totalVAT");
    place.city += amountAt(part, "totalCityTax");
    // Last, so that every message about this part has its own position, counted from 0.
    ++place.number;
}

}  // namespace

std::optional<Hundredths> readAmount(const Json& value) {
    // Whole numbers skip the text: 5 becomes 500 hundredths.
    if (value.is_number_integer()) return Hundredths(value.get<qint64>() * 100);
    if (!value.is_number() && !value.is_string()) return {};
    // A fraction is read from its JSON text and not by arithmetic, so 12.5 stays exact, while
    // 0.30000000000000004 has too many decimals and is refused.
    QString text = value.is_string() ? value.get<QString>().trimmed() : QString::fromStdString(value.dump());
    // Sixteen digits and two decimals stay below 10^18, which 64 bits hold with room to spare.
    static const QRegularExpression form(u"(-?)([0-9]{1,16})(?:\\.([0-9]{1,2}))?"_s);
    if (!matchesWhole(form, text)) return {};
    auto match = form.match(text);
    qint64 amount =
        match.captured(2).toLongLong() * 100 + match.captured(3).leftJustified(2, u'0').toLongLong();
    // The sign is put on at the end, because "-0.05" has a whole part of 0 that couldn't carry it.
    // It gives -5.
    return Hundredths(match.captured(1).isEmpty() ? amount : -amount);
}

std::optional<QString> receiptProblem(const Json& receipt, const std::vector<QString>& merchants) {
    Place place{.receipt = receipt, .merchants = merchants};
    try {
        // Comes first, as the rest relies on it. A receipt that isn't an object already fails
        // here, since its type reads as null.
        run(Level::receipt, place);
        for (const Json& part : at(receipt, "receipts"))
            walkPart(place, part);
        // Compares the receipt's totals with the sums of all parts, and proves that payments, if
        // given, are a list before the loop goes through them.
        run(Level::total, place);
        for (const Json& payment : at(receipt, "payments")) {
            place.entry = &payment;
            run(Level::payment, place);
            // Every payment that passes counts towards the sum, whatever its status.
            place.paid += wholeAt(payment, "paidAmount");
        }
        // An absent or empty list of payments passes; otherwise their sum must equal the receipt's
        // total.
        run(Level::paid, place);
    } catch (const Problem& problem) {
        return problem.text;
    }
    return {};
}

}  // namespace zeq::sample

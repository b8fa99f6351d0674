/*
 * Turns request bodies into records of the book. feedFields flattens a body into the names and
 * shapes of the feed; createRecord and changeRecord store the result through keepRecord.
 * seenRecord stands before changes and removals and refuses a sender whose version is out of date.
 * Nothing is kept here between calls: what lasts is in the book behind the Ask.
 */
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

struct Renamed {
    const char* body;
    const char* feed;
    // Stores null in place of an empty text.
    bool emptyIsNull = false;
};

constexpr Renamed renamed[] = {
    {"excise_stamp", "excise_stamp_required"},
    {"merchant_tin", "fiscal_merchant_tin"},
    {"branch_no", "fiscal_branch_no"},
    {"district_code", "fiscal_district_code"},
    {"classification_code", "classification_code", true},
    {"tax_product_code", "tax_product_code", true},
    {"city_tax_category_id", "city_tax_category_id", true},
};

// Amounts are taken over unscaled. A "credit_limit" of {"amount": 50000, "currency": "MNT"}
// becomes credit_limit_minor 50000 and currency "MNT"; several such amounts in one body share that
// one currency field.
void addMoney(Json& fields, const std::string& key, const Json& money) {
    if (key == "price") {
        fields["price_amount"] = money.value("amount", 0);
        fields["price_currency"] = money.value("currency", "MNT");
        fields["price_exponent"] = money.value("exponent", 0);
    } else if (key == "cost") {
        fields["cost_amount"] = money.value("amount", 0);
    } else {
        fields[key + "_minor"] = money.value("amount", 0);
        fields["currency"] = money.value("currency", "MNT");
    }
}

// A location that is null still writes its three fields, as nulls. Left out, they would survive
// the merge in changeRecord and the old place would stay.
void addPlace(Json& fields, const Json& place) {
    fields["location_latitude"] = place.is_object() ? place.value("latitude", Json()) : Json();
    fields["location_longitude"] = place.is_object() ? place.value("longitude", Json()) : Json();
    fields["location_accuracy_m"] = place.is_object() ? place.value("accuracy_m", Json()) : Json();
}

void addAddress(Json& fields, const Json& address) {
    // "line1" becomes "address_line1", while a key such as "city" keeps its name.
    for (const auto& [key, value] : address.items())
        fields[key.starts_with("line") ? "address_" + key : key] = value;
}

}  // namespace

Json feedFields(const Json& body) {
    Json fields = Json::object();
    for (const auto& [key, value] : body.items()) {
        // The id is the key in the book, and the version serves the check in seenRecord.
        if (key == "id" || key == "version" || key == "barcodes") continue;
        if (key == "location")
            addPlace(fields, value);
        else if (key == "address" && value.is_object())
            addAddress(fields, value);
        else if (value.is_object() && value.contains("currency"))
            addMoney(fields, key, value);
        else if (key == "cost")
            fields["cost_amount"] = value;
        else
            fields[key] = value;
    }
    for (const Renamed& entry : renamed) {
        if (!fields.contains(entry.body)) continue;
        // Copied before the erase, because some entries have the same name on both sides and
        // differ just in turning empty text into null.
        Json value = fields[entry.body];
        fields.erase(entry.body);
        fields[entry.feed] = entry.emptyIsNull && value == "" ? Json() : value;
    }
    return fields;
}

Json seenRecord(Ask& ask, const char* kind) {
    Json record = needed(ask, kind, ask.parts.value(0));
    if (ask.ifMatch.isEmpty() && !ask.body.contains("version"))
        throw Refused{428, QLatin1StringView(kind) + u".version_required"_s, ask.parts.value(0)};
    // The header wins over the body's version. An If-Match of "4" with its quotes compares as 4,
    // and a record without a version counts as 1.
    QString seen = ask.ifMatch.isEmpty() ? QString::number(integerOf(ask.body, "version"))
                                         : QString(ask.ifMatch).remove(u'"');
    if (seen != QString::number(record.value("version", 1)))
        throw Refused{412, QLatin1StringView(kind) + u".version_conflict"_s,
                      u"%1 against %2"_s.arg(seen).arg(record.value("version", 1))};
    return record;
}

Json keepRecord(Ask& ask, const char* kind, const QString& id, Json record) {
    ask.book().put(QLatin1StringView(kind), id, std::move(record));
    // The version is read back from the stored record, as one fresh from feedFields brings none.
    return {{"id", id}, {"version", ask.book().find(QLatin1StringView(kind), id)->at("version")}};
}

Json createRecord(Ask& ask, const char* kind) {
    // A sender may choose the id itself; one that is taken is refused with 409 and nothing is
    // overwritten.
    QString id = ask.text("id").isEmpty() ? newId() : ask.text("id");
    if (ask.book().find(QLatin1StringView(kind), id))
        throw Refused{409, QLatin1StringView(kind) + u".exists"_s, id};
    return keepRecord(ask, kind, id, feedFields(ask.body));
}

Json changeRecord(Ask& ask, const char* kind) {
    Json record = seenRecord(ask, kind);
    // Merges at the top level: fields not sent stay, and a null that was sent is stored as null.
    record.update(feedFields(ask.body));
    return keepRecord(ask, kind, ask.parts[0], record);
}

Json removeRecord(Ask& ask, const char* kind) {
    seenRecord(ask, kind);
    ask.book().remove(QLatin1StringView(kind), ask.parts[0]);
    return Json::object();
}

Json listRecords(Ask& ask, const char* kind) {
    Json list = Json::array();
    for (const auto& [id, record] : ask.book().rows(QLatin1StringView(kind)))
        list.push_back(record);
    return list;
}

}  // namespace zeq::shop

#include "app/core/text.h"
#include "app/sample/sample_catalog.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"
#include "tests/shop/tax_data.h"

namespace zeq::shop {

namespace {

Json readSettings(Ask& ask, const char*) {
    const Json* own = ask.book().find(u".settings"_s, u"fiscal"_s);
    Json settings =
        own ? *own : Json{{"filing", "till"}, {"outage_policy", "block"}, {"credit_sale", "not_filed"}};
    const Json& branch = needed(ask, "branch", ask.branchId());
    settings["branch_id"] = branch["id"];
    settings["identity"] = fiscalIdentity(branch);
    return settings;
}

struct LibraryRow {
    QString barcode;
    QString name;
    QString shelf;
    QString code;
};

/// What is scanned anywhere: the café's goods and others.
std::vector<LibraryRow> library(const Ask& ask) {
    std::vector<LibraryRow> rows;
    for (const auto& [id, barcode] : ask.book().rows(u"barcode"_s)) {
        const Json* product = ask.book().find(u"product"_s, textOf(barcode, "product_id"));
        const Json* category =
            product ? ask.book().find(u"product_category"_s, textOf(*product, "category_id")) : nullptr;
        if (category)
            rows.push_back({textOf(barcode, "code"), textOf(*product, "name"), textOf(*category, "name"),
                            classificationOf(*category)});
    }
    int number = 0;
    for (const LibraryProduct& product : libraryProducts())
        rows.push_back({sampleBarcode(90, number++), QString::fromUtf8(product.name),
                        QString::fromUtf8(product.shelf), QString::fromUtf8(product.code)});
    return rows;
}

constexpr int libraryPage = 50;
const QString libraryVersion = u"2026-12"_s;

Json readLibrary(Ask& ask, const char*) {
    return {{"version", libraryVersion}, {"pages", (library(ask).size() + libraryPage - 1) / libraryPage}};
}

Json readLibraryPage(Ask& ask, const char*) {
    std::vector<LibraryRow> all = library(ask);
    size_t from = (ask.parts[0].toULongLong() - 1) * libraryPage;
    if (from >= all.size()) throw Refused{404, u"product_library.page"_s};
    Json rows = Json::array();
    for (size_t i = from; i < std::min(all.size(), from + libraryPage); ++i)
        rows.push_back({all[i].barcode, all[i].name, all[i].shelf, all[i].code});
    return {{"version", libraryVersion}, {"rows", rows}};
}

Json classifyBarcodes(Ask& ask, const char*) {
    const Json barcodes = ask.body.value("barcodes", Json::array());
    if (barcodes.size() > 200) throw Refused{400, u"fiscal.too_many_barcodes"_s};
    Json found = Json::array();
    for (const LibraryRow& row : library(ask))
        if (!row.code.isEmpty() && std::ranges::any_of(barcodes, [&](const Json& code) {
                return code.get<QString>() == row.barcode;
            }))
            found.push_back({{"barcode", row.barcode}, {"classification_code", row.code}});
    return {{"classifications", found}};
}

Json searchClassifications(Ask& ask, const char*) {
    QStringList words = ask.query[u"q"_s].toLower().split(u' ', Qt::SkipEmptyParts);
    Json found = Json::array();
    for (const NamedCode& entry : classifications()) {
        QString name = QString::fromUtf8(entry.name).toLower();
        QString code = QLatin1StringView(entry.code);
        if (std::ranges::all_of(
                words, [&](const QString& word) { return name.contains(word) || code.startsWith(word); }))
            found.push_back({{"code", entry.code}, {"name", entry.name}});
    }
    return {{"classifications", found}};
}

Json listDistricts(Ask&, const char*) {
    static const Json districts = {
        {{"code", "2301"}, {"branch", "Хан-Уул"}, {"sub_branch", "1-р хороо"}},
        {{"code", "2311"}, {"branch", "Хан-Уул"}, {"sub_branch", "11-р хороо"}},
        {{"code", "2401"}, {"branch", "Баянзүрх"}, {"sub_branch", "1-р хороо"}},
        {{"code", "2501"}, {"branch", "Сүхбаатар дүүрэг"}, {"sub_branch", "1-р хороо"}},
        {{"code", "2502"}, {"branch", "Сүхбаатар дүүрэг"}, {"sub_branch", "2-р хороо"}},
        {{"code", "2601"}, {"branch", "Баянгол"}, {"sub_branch", "1-р хороо"}},
        {{"code", "2701"}, {"branch", "Чингэлтэй"}, {"sub_branch", "1-р хороо"}},
    };
    return {{"districts", districts}};
}

const char* taxpayerName(const QString& number) {
    for (const NamedCode& entry : taxpayers())
        if (number == QLatin1StringView(entry.code)) return entry.name;
    return nullptr;
}

Json lookupTaxpayer(Ask& ask, const char*) {
    const char* name = taxpayerName(ask.text("registration_number"));
    return {{"lookup", {{"status", name ? "verified" : "failed"}, {"name", name ? Json(name) : Json()}}}};
}

Json lookupMerchant(Ask& ask, const char*) {
    static const QRegularExpression form(u"[0-9]{7,14}"_s);
    if (!matchesWhole(form, ask.text("merchant_tin")))
        throw Refused{400, u"fiscal.merchant_tin"_s, u"Татвар төлөгчийн дугаар буруу байна."_s};
    const char* name = taxpayerName(ask.text("merchant_tin"));
    return {{"lookup",
             {{"found", name != nullptr},
              {"name", name ? Json(name) : Json()},
              {"reason", name ? "" : "unknown"}}}};
}

constexpr Endpoint endpoints[] = {
    {"GET", "/fiscal-terminal/settings", "", readSettings},
    {"POST", "/fiscal-terminal/barcode-classifications", "", classifyBarcodes},
    {"POST", "/fiscal-terminal/taxpayer-lookups", "", lookupTaxpayer},
    {"POST", "/fiscal/merchant-lookups", "", lookupMerchant},
    {"GET", "/ebarimt/classifications", "", searchClassifications},
    {"GET", "/ebarimt-terminal/districts", "", listDistricts},
    {"GET", "/product-library", "", readLibrary},
    {"GET", "/product-library/pages/*", "", readLibraryPage},
};

}  // namespace

std::span<const Endpoint> fiscalEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop

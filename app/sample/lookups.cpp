/*
 * Answers a till's lookups out of the sample data. lookUp() goes through a table of methods and
 * paths, packs the query, body and trailing path part into a Question and hands it to the function
 * found there. That function returns the JSON answer or throws Refused, which errorOf() can turn
 * into an error body. The library and the names of the classifications are built on first use and
 * then kept, so repeated calls see the same rows in the same order.
 */
#include "app/sample/lookups.h"

#include <QUuid>

#include "app/core/text.h"
#include "app/sample/members_of.h"
#include "app/sample/reference_data.h"
#include "app/sample/sample_business.h"
#include "app/sample/sample_catalog.h"

namespace zeq::sample {

namespace {

// Holds references to the arguments of lookUp(), so it is good only during that call.
struct Question {
    const std::map<QString, QString>& query;
    const Json& body;
    /// What follows the path's last "/", where it stands for something.
    QString part;
};

struct LibraryRow {
    QString barcode;
    QString name;
    QString shelf;
    // May be empty; classifyBarcodes() passes over such a row.
    QString code;
};

/// What is scanned anywhere: the sample businesses' goods and others.
const std::vector<LibraryRow>& library() {
    static const std::vector<LibraryRow> rows = [] {
        std::vector<LibraryRow> rows;
        for (const auto* catalog : {&sampleCatalog(), &salonCatalog()}) {
            for (size_t i = 0; i < catalog->size(); ++i) {
                const SampleCategory& category = (*catalog)[i];
                // The index still counts the categories skipped here, so the barcodes of the
                // others don't depend on which ones are left out.
                if (category.sort != SampleSort::goods || category.unit != "pcs"_ba) continue;
                const QString code = classificationOf(
                    {{"name", category.name}, {"classification_code", category.classification}});
                for (size_t k = 0; k < category.products.size(); ++k)
                    rows.push_back({sampleBarcode(int(i), int(k)),
                                    QString::fromUtf8(category.products[k].name),
                                    QString::fromUtf8(category.name), code});
            }
        }
        // Runs through all library products, with 90 standing where the catalogues' rows have
        // their category's index.
        int number = 0;
        for (const LibraryProduct& product : libraryProducts())
            rows.push_back({sampleBarcode(90, number++), QString::fromUtf8(product.name),
                            QString::fromUtf8(product.shelf), QString::fromUtf8(product.code)});
        return rows;
    }();
    return rows;
}

constexpr size_t libraryPage = 50;
// Goes out with the page count and with each page alike.
const QString libraryVersion = u"2026-12"_s;

Json readLibrary(const Question&) {
    // Rounded up: 120 rows make (120 + 49) / 50 = 3 pages.
    return {{"version", libraryVersion}, {"pages", (library().size() + libraryPage - 1) / libraryPage}};
}

Json readLibraryPage(const Question& question) {
    // Pages count from 1, so page 2 starts at row 50. For "0", an empty part or something that is
    // no number the subtraction wraps round to a huge row, which the next line refuses.
    const size_t from = (question.part.toULongLong() - 1) * libraryPage;
    if (from >= library().size()) throw Refused{404, u"product_library.page"_s};
    Json rows = Json::array();
    for (size_t i = from; i < std::min(library().size(), from + libraryPage); ++i) {
        const auto& [barcode, name, shelf, code] = library()[i];
        // A row goes out as a plain array, so the order barcode, name, shelf, code is all that
        // tells the values apart.
        rows.push_back({barcode, name, shelf, code});
    }
    return {{"version", libraryVersion}, {"rows", rows}};
}

Json classifyBarcodes(const Question& question) {
    // A missing list counts as an empty one and gets an empty answer.
    const Json barcodes = question.body.value("barcodes", Json::array());
    if (barcodes.size() > 200) throw Refused{400, u"fiscal.too_many_barcodes"_s};
    Json found = Json::array();
    // Going through the library rather than the question puts the answer in library order. A
    // barcode asked twice adds no second entry, and an unknown one is simply left out.
    for (const LibraryRow& row : library()) {
        if (!row.code.isEmpty() && std::ranges::find(barcodes, Json(row.barcode)) != barcodes.end())
            found.push_back({{"barcode", row.barcode}, {"classification_code", row.code}});
    }
    return {{"classifications", found}};
}

/// Each code once.
const std::map<QString, QString>& classificationNames() {
    // emplace() keeps the first name that a code gets, so the classifications must come before the
    // starter sets, which only fill in codes still missing. The map also keeps the codes sorted,
    // and searches answer in that order.
    static const std::map<QString, QString> names = [] {
        std::map<QString, QString> names;
        for (const NamedCode& entry : classifications())
            names.emplace(QLatin1StringView(entry.code), QString::fromUtf8(entry.name));
        for (const StarterSet& set : starterSets()) {
            for (const StarterCategory& category : set.categories)
                names.emplace(
                    QLatin1StringView(category.code),
                    QString::fromUtf8(category.officialName ? category.officialName : category.name));
        }
        return names;
    }();
    return names;
}

Json searchClassifications(const Question& question) {
    const auto wanted = question.query.find(u"q"_s);
    // Without a query there are no words, and all_of() over none is true: the whole list comes
    // back.
    const QStringList words = wanted == question.query.end()
                                  ? QStringList()
                                  : wanted->second.toLower().split(u' ', Qt::SkipEmptyParts);
    Json found = Json::array();
    for (const auto& [code, name] : classificationNames()) {
        const auto isIn = [&](const QString& word) {
            // A word may stand anywhere in the name, but only at the start of the code. Each word
            // must match one or the other, so "milk 22" finds names with "milk" whose code begins
            // with 22, or names that hold both.
            return name.toLower().contains(word) || code.startsWith(word);
        };
        if (std::ranges::all_of(words, isIn)) found.push_back({{"code", code}, {"name", name}});
    }
    return {{"classifications", found}};
}

Json listDistricts(const Question&) {
    Json all = Json::array();
    for (const District& district : districts())
        all.push_back(
            {{"code", district.code}, {"branch", district.branch}, {"sub_branch", district.subBranch}});
    return {{"districts", all}};
}

// Null for a number that isn't listed; both lookups below build their negative answer on that.
const char* taxpayerName(const QString& number) {
    for (const NamedCode& entry : taxpayers())
        if (number == QLatin1StringView(entry.code)) return entry.name;
    return nullptr;
}

Json lookUpTaxpayer(const Question& question) {
    const char* name = taxpayerName(textOf(question.body, "registration_number"));
    // An absent or malformed number isn't refused here: it ends as "failed" with a null name, like
    // an unknown one.
    return {{"lookup", {{"status", name ? "verified" : "failed"}, {"name", name ? Json(name) : Json()}}}};
}

Json lookUpMerchant(const Question& question) {
    static const QRegularExpression form(u"[0-9]{7,14}"_s);
    const QString number = textOf(question.body, "merchant_tin");
    // The form is checked first, so a malformed number is a 400, while a well-formed one that
    // nobody has is an ordinary answer with "found" false.
    if (!matchesWhole(form, number))
        throw Refused{400, u"fiscal.merchant_tin"_s, u"Татвар төлөгчийн дугаар буруу байна."_s};
    const char* name = taxpayerName(number);
    return {{"lookup",
             {{"found", name != nullptr},
              {"name", name ? Json(name) : Json()},
              {"reason", name ? "" : "unknown"}}}};
}

Json listStarterSets(const Question&) {
    Json sets = Json::array();
    for (const StarterSet& set : starterSets()) {
        Json categories = Json::array();
        // A category without an official name gives its own name in both places.
        for (const auto& [name, code, officialName] : set.categories)
            categories.push_back({{"name", name},
                                  {"classification_code", code},
                                  {"official_name", officialName ? officialName : name}});
        sets.push_back({{"code", set.code},
                        {"name_mn", set.name},
                        {"name_en", set.englishName},
                        {"categories", categories}});
    }
    return {{"starter_sets", sets}};
}

struct Lookup {
    const char* method;
    /// One that ends in "/" takes a part behind it.
    const char* path;
    Json (*answer)(const Question& question);
};
// The first match wins. "/product-library" is compared whole, so it doesn't catch the paths of the
// pages.
constexpr Lookup lookups[] = {
    {"GET", "/ebarimt/classifications", searchClassifications},
    {"GET", "/ebarimt-terminal/districts", listDistricts},
    {"POST", "/fiscal-terminal/barcode-classifications", classifyBarcodes},
    {"POST", "/fiscal-terminal/taxpayer-lookups", lookUpTaxpayer},
    {"POST", "/fiscal/merchant-lookups", lookUpMerchant},
    {"GET", "/product-library", readLibrary},
    {"GET", "/product-library/pages/", readLibraryPage},
    {"GET", "/catalog/starter-sets", listStarterSets},
};

}  // namespace

Json errorOf(const Refused& refused) {
    return {{"error",
             {{"code", refused.code},
              {"message", refused.message},
              {"fields", Json::array()},
              {"retryable", refused.status >= 500 || refused.status == 429},
              {"request_id", QUuid::createUuid().toString(QUuid::WithoutBraces)}}}};
}

std::optional<Json> lookUp(const QString& method, const QString& path,
                           const std::map<QString, QString>& query, const Json& body) {
    for (const Lookup& lookup : lookups) {
        const QLatin1StringView form(lookup.path);
        // The closing "/" in the table decides how a path is compared: "/product-library/pages/3"
        // matches by its beginning and passes "3" on.
        const bool hasPart = form.endsWith(u'/');
        if (method != QLatin1StringView(lookup.method)) continue;
        if (hasPart ? path.startsWith(form) : path == form)
            return lookup.answer({query, body, hasPart ? path.mid(form.size()) : QString()});
    }
    // Also reached when the path is known but the method is another.
    return {};
}

}  // namespace zeq::sample

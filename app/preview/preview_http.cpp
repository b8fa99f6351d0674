#include "app/preview/preview_http.h"

#include <QUrlQuery>
#include <ranges>

#include "app/core/literals.h"
#include "app/preview/preview_guests.h"
#include "app/sample/lookups.h"
#include "app/sample/members_of.h"
#include "app/sample/reference_data.h"

namespace zeq {

namespace {

using namespace sample;

const QString visitorsCompany = u"Туршилтын байгууллага"_s;
const QString classificationsPath = u"/ebarimt/classifications"_s;

/// The sample's list is short: what has none of all the words has one of them, or a kind of goods will do.
Json searchCodes(const QString& words) {
    QStringList tries{words};
    for (const QString& wanted : tries << words.split(u' ', Qt::SkipEmptyParts)) {
        Json found = lookUp(u"GET"_s, classificationsPath, {{u"q"_s, wanted}}, {}).value();
        if (!found["classifications"].empty()) return found;
    }
    Json kinds = Json::array();
    // Food comes first in the authority's order, and its names are found.
    for (const NamedCode& kind : classifications() | std::views::reverse)
        kinds.push_back({{"code", kind.code}, {"name", kind.name}});
    return {{"classifications", kinds}};
}

}  // namespace

/// None: only a server would know. `address`: with its path under "/v1".
std::optional<Json> PreviewHttp::lookUpAt(const QString& method, const QUrl& address, const Json& body) {
    const QString path = address.path();
    // Who signed in by PIN reads through the till.
    if (path == u"/sync/read") return lookUpAt(u"GET"_s, QUrl(textOf(body, "path")), {});
    const QUrlQuery asked(address);
    if (auto guests = lookUpGuests(host_, database_, path, asked)) return guests;
    std::map<QString, QString> query;
    for (const auto& [key, value] : asked.queryItems(QUrl::FullyDecoded))
        query[key] = value;
    if (path == classificationsPath) return searchCodes(query[u"q"_s]);
    auto found = lookUp(method, path, query, body);
    if (!found || !found->contains("lookup")) return found;
    Json& taxpayer = (*found)["lookup"];
    if (taxpayer["name"].is_null())
        taxpayer = {{"status", "verified"}, {"found", true}, {"name", visitorsCompany}};
    const QString merchant = textOf(body, "merchant_tin");
    addTaxpayer(merchant.isEmpty() ? textOf(body, "registration_number") : merchant);
    return found;
}

/// Whoever was found may file receipts: a branch may be given another number.
void PreviewHttp::addTaxpayer(const QString& number) {
    if (std::ranges::find(taxes_.merchants, number, &TaxService::Merchant::tin) == taxes_.merchants.end())
        taxes_.merchants.push_back({number, visitorsCompany});
}

Task<HttpAnswer> PreviewHttp::send(HttpCall request, HttpLimits) {
    const QString path = request.url.path(), method = QString::fromLatin1(request.method);
    if (path.startsWith(u"/rest/")) {
        const auto answer = taxes_.answer(method, path, request.body);
        co_return HttpAnswer{answer.status, {}, answer.body};
    }
    const QString version = u"/v1"_s;
    if (path.startsWith(version)) {
        QUrl address = request.url;
        address.setPath(path.mid(version.size()));
        try {
            const auto found = lookUpAt(method, address, parseJson(request.body).value_or(Json()));
            if (found) co_return HttpAnswer{200, {}, jsonBytes(*found)};
        } catch (const Refused& refused) {
            co_return HttpAnswer{refused.status, {}, jsonBytes(errorOf(refused))};
        }
    }
    throw HttpFailure(u"socket"_s, u"a preview has no network"_s, false);
}

}  // namespace zeq

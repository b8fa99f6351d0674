/*
 * Answers the fiscal settings of the branch that asks: the stored ones or built-in defaults, with
 * the branch's own id and identity laid over them each time.
 */
#include "app/sample/reference_data.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

Json readSettings(Ask& ask, const char*) {
    // The settings are a copy, so what is added below goes into the answer and not into the book.
    const Json* own = ask.book().find(u".settings"_s, u"fiscal"_s);
    Json settings =
        own ? *own : Json{{"filing", "till"}, {"outage_policy", "block"}, {"credit_sale", "not_filed"}};
    const Json& branch = needed(ask, "branch", ask.branchId());
    settings["branch_id"] = branch["id"];
    settings["identity"] = fiscalIdentity(branch);
    // A branch without a taxpayer of its own files for the business.
    if (textOf(branch, "fiscal_merchant_tin").isEmpty())
        settings["identity"]["merchant_tin"] = taxpayers()[0].code;
    return settings;
}

constexpr Endpoint endpoints[] = {
    {"GET", "/fiscal-terminal/settings", "", readSettings},
};

}  // namespace

std::span<const Endpoint> fiscalEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop

/*
 * Keeps the fixed table of feature ids with their needs and API paths, and merges built features
 * into a fresh copy of it. The merge looks up each built feature by id and appends its handlers
 * and pages to the row found, so the order comes from the table and not from the caller.
 */
#include "app/core/till_modules.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

std::vector<TillModule> tillModules() {
    return {
        {u"sell"_s, {}, {{u"/v1/tables"_s}}},
        {u"orders"_s},
        {u"catalog"_s, {}, {{u"/v1/catalog"_s, u"/v1/product-library"_s}}},
        {u"stock"_s,
         {},
         {{u"/v1/counts"_s, u"/v1/inventory"_s, u"/v1/locations/storages"_s, u"/v1/catalog/suppliers"_s}}},
        {u"customers"_s, {}, {{u"/v1/customers"_s, u"/v1/customer-terminal"_s}}},
        {u"drawer"_s},
        {u"reports"_s},
        {u"settings"_s},
        {u"customer_display"_s},
        {u"hardware"_s},
        {u"policies"_s},
        {u"branches"_s, {}, {{u"/v1/locations"_s}}},
        {u"staff"_s},
        {u"tax"_s},
        {u"payments"_s},
        {u"fiscal"_s,
         {},
         {{u"/v1/fiscal"_s, u"/v1/fiscal-terminal"_s, u"/v1/ebarimt"_s, u"/v1/ebarimt-terminal"_s}}},
        {u"tenants"_s},
        {u"kitchen"_s},
        {u"ordernumbers"_s},
        {u"booking"_s},
        {u"audit"_s},
        {u"printing"_s, {u"settings"_s}},
        {u"releases"_s, {}, {{u"/v1/terminal-release"_s}}},
        {u"auth"_s},
        {u"devices"_s},
        {u"sync"_s},
    };
}

// Takes the list by value because its handlers and pages are moved out. Only those two are used:
// needs or paths set in a built feature have no effect here.
std::vector<TillModule> tillModules(std::vector<TillModule> built) {
    std::vector<TillModule> all = tillModules();
    for (TillModule& feature : built) {
        const auto frame =
            std::find_if(all.begin(), all.end(), [&](const auto& module) { return module.id == feature.id; });
        // An id without a row ends the whole merge, so a new feature needs its row in the table
        // first.
        if (frame == all.end())
            throw Failure(FailureKind::host, {}, u"no module of the till: "_s + feature.id);
        std::move(feature.handlers.begin(), feature.handlers.end(), std::back_inserter(frame->handlers));
        std::move(feature.pages.begin(), feature.pages.end(), std::back_inserter(frame->pages));
    }
    return all;
}

}  // namespace zeq

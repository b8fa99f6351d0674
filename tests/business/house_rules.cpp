#include "tests/business/house_rules.h"

#include "app/core/literals.h"
#include "app/core/text.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

void setAll(PlayedBusiness& business, const char* kind, const Json& values) {
    const QString name = QString::fromUtf8(kind);
    for (const auto& [id, record] : shop::Book::Rows(business.book().rows(name))) {
        Json changed = record;
        changed.update(values);
        business.book().put(name, id, changed);
    }
}

void takeNoVat(PlayedBusiness& business) {
    for (const auto& till : business.tills())
        for (auto& merchant : till->taxService().merchants)
            merchant.vatPayer = false;
    setAll(business, "product",
           {{"tax_category_id", shop::sampleId(u"tax-free"_s)},
            {"city_tax_category_id", nullptr},
            {"tax_product_code", "401"}});
}

void fileNoReceipts(PlayedBusiness& business) {
    business.book().put(u".settings"_s, u"fiscal"_s,
                        {{"filing", "none"}, {"outage_policy", "block"}, {"credit_sale", "not_filed"}});
}

void chargeForService(PlayedBusiness& business) {
    const auto& products = business.book().rows(u"product"_s);
    const auto service =
        std::ranges::find_if(products, [](const auto& row) { return row.second["kind"] == "service"; });
    setAll(business, "operational_policy",
           {{"service_charge_basis_points", 1000}, {"service_charge_product_id", service->first}});
}

void sellNothingBelowZero(PlayedBusiness& business) {
    setAll(business, "operational_policy", {{"stock_policy", "block"}});
    setAll(business, "stock", {{"quantity", "0"}});
    setAll(business, "product", {{"track_stock", true}});
}

void forgetStations(PlayedBusiness& business) {
    for (const auto& [id, route] : shop::Book::Rows(business.book().rows(u"kitchen_route"_s)))
        business.book().remove(u"kitchen_route"_s, id);
}

void sellPrinters(PlayedBusiness& business) {
    for (const auto& till : business.tills())
        for (const PrinterConfig& printer : std::vector(*till->till().host().answer(PrintersQuery{})))
            till->till().devices().hardware().removePrinter(printer.id);
}

void offerDishesOfTheDay(PlayedBusiness& business) {
    Json rule = business.book().rows(u"discount_rule"_s).begin()->second;
    rule.update({{"name", "Өдрийн хоол 20%"},
                 {"kind", "percent"},
                 {"percent_bp", 2000},
                 {"amount_minor", nullptr},
                 {"target_type", "all"},
                 {"target_ids", Json::array()},
                 {"precedence", 1},
                 {"starts_on", dayText(today())},
                 {"ends_on", dayText(today())}});
    business.book().put(u"discount_rule"_s, shop::sampleId(u"rule-today"_s), rule);
}

struct Entry {
    HouseRule rule;
    const char* name;
    void (*set)(PlayedBusiness& business) = nullptr;
};

constexpr Entry entries[] = {
    {HouseRule::taxesOnTop, "taxesOnTop",
     [](auto& all) {
         setAll(all, "tax_rule", {{"inclusive", false}});
     }},
    {HouseRule::noVat, "noVat", takeNoVat},
    {HouseRule::noReceipts, "noReceipts", fileNoReceipts},
    {HouseRule::serviceCharge, "serviceCharge", chargeForService},
    {HouseRule::nothingBelowZero, "nothingBelowZero", sellNothingBelowZero},
    {HouseRule::noDiscount, "noDiscount",
     [](auto& all) {
         setAll(all, "operational_policy", {{"max_manual_discount_basis_points", 0}});
     }},
    {HouseRule::voidsWithoutReason, "voidsWithoutReason",
     [](auto& all) {
         setAll(all, "operational_policy", {{"void_needs_reason", false}});
     }},
    {HouseRule::noStations, "noStations", forgetStations},
    {HouseRule::noKitchenPrinters, "noKitchenPrinters", sellPrinters},
    {HouseRule::tablesOnly, "tablesOnly",
     [](auto& all) {
         setAll(all, "branch", {{"sales_channels", {"table"}}});
     }},
    {HouseRule::noCredit, "noCredit",
     [](auto& all) {
         setAll(all, "customer_loan_balance", {{"loan_enabled", false}});
     }},
    {HouseRule::dishesOfTheDay, "dishesOfTheDay", offerDishesOfTheDay},
    {HouseRule::strictRoles, "strictRoles",
     [](auto& all) {
         const QString cashier = shop::sampleId(u"role-cashier"_s);
         Json role = *all.book().find(u"roles"_s, cashier);
         role["permissions"] = {"catalog.read", "customers.read", "orders.create"};
         all.book().put(u"roles"_s, cashier, role);
     }},
    {HouseRule::pastMidnight, "pastMidnight"},
    {HouseRule::badLines, "badLines"},
    {HouseRule::twoTills, "twoTills"},
};

}  // namespace

HouseRules drawHouseRules(QRandomGenerator& random) {
    HouseRules rules;
    const QStringList wanted = qEnvironmentVariable("ZEQ_HOUSE_RULES").split(u',', Qt::SkipEmptyParts);
    for (const Entry& entry : entries) {
        const bool isDrawn = random.bounded(100) < 35;
        if (wanted.isEmpty() ? isDrawn : wanted.contains(QString::fromUtf8(entry.name)))
            rules.insert(entry.rule);
    }
    return rules;
}

std::string namesOf(const HouseRules& rules) {
    std::string names;
    for (const Entry& entry : entries)
        if (rules.contains(entry.rule)) names += (names.empty() ? "" : ",") + std::string(entry.name);
    return names.empty() ? "-" : names;
}

void setHouseRules(PlayedBusiness& business, const HouseRules& rules) {
    for (const Entry& entry : entries)
        if (rules.contains(entry.rule) && entry.set) entry.set(business);
    business.synchronise();
}

}  // namespace zeq

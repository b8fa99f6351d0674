/*
 * Holds a table that ties each rule to a name and, where it has one, to a function that rewrites
 * rows in the server's book or things at the tills. One function draws a set of rules, another
 * applies it in the table's order and then synchronises, so that the tills hear of it. HouseOffice
 * later turns single rules on and off: it copies the rows before and after a change, and keeps an
 * undo made of the two.
 */
#include "tests/business/house_rules.h"

#include "app/core/literals.h"
#include "app/core/text.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing.h"

namespace zeq {

namespace {

// Merges the values into each record of the kind and leaves its other fields. The loop runs over a
// copy of the rows, since put writes into the very rows it would walk.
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

// 1000 basis points are 10 percent: on 20000 the charge is 2000. The book must have a product of
// the kind "service", whose id the policy takes.
void chargeForService(PlayedBusiness& business) {
    const auto& products = business.book().rows(u"product"_s);
    const auto service =
        std::ranges::find_if(products, [](const auto& row) { return row.second["kind"] == "service"; });
    setAll(business, "operational_policy",
           {{"service_charge_basis_points", 1000}, {"service_charge_product_id", service->first}});
}

// Levels that exist drop to zero, then each pair of storage and product without a level gets one
// at zero. With 2 storages, 3 products and 4 levels, 2 are added.
void sellNothingBelowZero(PlayedBusiness& business) {
    setAll(business, "operational_policy", {{"stock_policy", "block"}});
    setAll(business, "product", {{"track_stock", true}});
    shop::Book& book = business.book();
    setAll(business, "stock", {{"quantity", "0"}});
    std::set<std::pair<QString, QString>> known;
    for (const auto& [id, level] : book.rows(u"stock"_s))
        known.emplace(shop::textOf(level, "storage_id"), shop::textOf(level, "product_id"));
    for (const auto& [storage, place] : book.rows(u"storage"_s))
        for (const auto& [product, record] : book.rows(u"product"_s))
            if (!known.contains({storage, product}))
                book.put(u"stock"_s, shop::derivedId(storage + product),
                         {{"storage_id", storage}, {"product_id", product}, {"quantity", "0"}});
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

// Takes the first discount rule as a pattern, so there must be one, and stores the result under an
// id of its own; takeBack can then remove it whole. 2000 basis points are 20 percent: 10000
// becomes 8000.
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

// The order counts: turnOne compares with >=, so what may turn always is also on offer when all
// hear.
enum class Turn {
    never,
    /// The server judges earlier sales by it, too.
    whenAllHear,
    always,
};

// Without a function a rule is a mere name in the set. setHouseRules skips it, but turnOne calls
// the function straight away, so an entry that may turn needs one.
struct Entry {
    HouseRule rule;
    const char* name;
    void (*set)(PlayedBusiness& business) = nullptr;
    /// Whether somebody may think of it while guests sit there.
    Turn turn = Turn::never;
};

// drawHouseRules takes one random number for each entry, so a new or moved entry changes what the
// same seed draws.
constexpr Entry entries[] = {
    {HouseRule::taxesOnTop, "taxesOnTop",
     [](auto& all) {
         setAll(all, "tax_rule", {{"inclusive", false}});
     },
     Turn::whenAllHear},
    {HouseRule::noVat, "noVat", takeNoVat},
    {HouseRule::noReceipts, "noReceipts", fileNoReceipts, Turn::always},
    {HouseRule::serviceCharge, "serviceCharge", chargeForService, Turn::whenAllHear},
    {HouseRule::nothingBelowZero, "nothingBelowZero", sellNothingBelowZero},
    {HouseRule::noDiscount, "noDiscount",
     [](auto& all) {
         setAll(all, "operational_policy", {{"max_manual_discount_basis_points", 0}});
     },
     Turn::always},
    {HouseRule::voidsWithoutReason, "voidsWithoutReason",
     [](auto& all) {
         setAll(all, "operational_policy", {{"void_needs_reason", false}});
     },
     Turn::always},
    {HouseRule::noStations, "noStations", forgetStations},
    {HouseRule::noKitchenPrinters, "noKitchenPrinters", sellPrinters},
    {HouseRule::tablesOnly, "tablesOnly",
     [](auto& all) {
         setAll(all, "branch", {{"sales_channels", {"table"}}});
     },
     Turn::always},
    {HouseRule::noCredit, "noCredit",
     [](auto& all) {
         setAll(all, "customer_loan_balance", {{"loan_enabled", false}});
     },
     Turn::whenAllHear},
    {HouseRule::dishesOfTheDay, "dishesOfTheDay", offerDishesOfTheDay, Turn::always},
    {HouseRule::strictRoles, "strictRoles",
     [](auto& all) {
         const QString cashier = shop::sampleId(u"role-cashier"_s);
         Json role = *all.book().find(u"roles"_s, cashier);
         role["permissions"] = {"catalog.read", "customers.read", "orders.create"};
         all.book().put(u"roles"_s, cashier, role);
     },
     Turn::always},
    {HouseRule::barAlone, "barAlone",
     [](auto& all) {
         // Only routes that exist get the new station. noStations stands earlier in the table, so
         // with both there is none left to change.
         setAll(all, "kitchen_route", {{"station", "Бар"}});
     },
     Turn::always},
    {HouseRule::pastMidnight, "pastMidnight"},
    {HouseRule::badLines, "badLines"},
    {HouseRule::twoTills, "twoTills"},
};

// Must name each kind that a rule with a turn writes to; takeBack sees no others.
constexpr const char* ruleKinds[] = {
    "tax_rule", "operational_policy", "branch",   "customer_loan_balance", "discount_rule",
    "roles",    "kitchen_route",      ".settings"};

std::map<QString, shop::Book::Rows> rowsOfRules(const shop::Book& book) {
    std::map<QString, shop::Book::Rows> rows;
    for (const char* kind : ruleKinds)
        rows[QString::fromUtf8(kind)] = book.rows(QString::fromUtf8(kind));
    return rows;
}

/// What the rule has changed becomes as it was; everything else stays.
void takeBack(shop::Book& book, const std::map<QString, shop::Book::Rows>& before,
              const std::map<QString, shop::Book::Rows>& after) {
    for (const auto& [kind, rows] : after) {
        for (const auto& [id, set] : rows) {
            const auto old = before.at(kind).find(id);
            if (old == before.at(kind).end()) {
                book.remove(kind, id);
                continue;
            }
            const Json* present = book.find(kind, id);
            if (!present) continue;
            // Starts from the record as it is now, so other fields that have changed since are
            // kept.
            Json record = *present;
            bool isChanged = false;
            for (const auto& [key, value] : set.items()) {
                // Only fields that the rule changed go back. With a largest discount of 500 before
                // and 0 after, just that one is rewritten. A field that wasn't there before
                // becomes null.
                if (key == "version" || key == "updated_at" || old->second.value(key, Json()) == value)
                    continue;
                record[key] = old->second.value(key, Json());
                isChanged = true;
            }
            if (isChanged) book.put(kind, id, record);
        }
    }
}

}  // namespace

HouseRules drawHouseRules(QRandomGenerator& random) {
    HouseRules rules;
    const QStringList wanted = qEnvironmentVariable("ZEQ_HOUSE_RULES").split(u',', Qt::SkipEmptyParts);
    for (const Entry& entry : entries) {
        // Drawn even when the environment names the rules, so the generator goes on from the same
        // place either way. Of the numbers 0 to 99, the 35 below 35 mean yes.
        const bool isDrawn = random.bounded(100) < 35;
        if (wanted.isEmpty() ? isDrawn : wanted.contains(QString::fromUtf8(entry.name)))
            rules.insert(entry.rule);
    }
    return rules;
}

// The dash for an empty set can be given back as ZEQ_HOUSE_RULES: it matches no name, so nothing
// is chosen.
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

void HouseOffice::turnOne(QRandomGenerator& random, HouseRules& rules, bool allHear) {
    std::vector<const Entry*> choice;
    // A rule is on offer if it is off, or if this office has turned it on; those set from the
    // beginning have no undo and stay.
    for (const Entry& entry : entries)
        if (entry.turn >= (allHear ? Turn::whenAllHear : Turn::always) &&
            (!rules.contains(entry.rule) || undo_.contains(entry.rule)))
            choice.push_back(&entry);
    const Entry& entry = *choice[size_t(random.bounded(int(choice.size())))];
    if (const auto undo = undo_.extract(entry.rule)) {
        undo.mapped()();
        rules.erase(entry.rule);
        return;
    }
    shop::Book& book = business_.book();
    const auto before = rowsOfRules(book);
    entry.set(business_);
    // The second copy is taken after the rule is set. As the undo touches only the difference,
    // noDiscount and voidsWithoutReason, which share a record, may end in any order.
    undo_[entry.rule] = [&book, before, after = rowsOfRules(book)] { takeBack(book, before, after); };
    rules.insert(entry.rule);
}

}  // namespace zeq

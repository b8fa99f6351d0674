/*
 * Plays days of trade in three branches with six tills, mixing sales with changes by the office,
 * and compares the server's books with the test's own. The constructor spreads the tills over the
 * branches and takes the opening figures, liveADay draws random steps, and check compares at the
 * end. Sales go through noteSale, which keeps sold_, stock_ and debts_ up to date. Meanwhile
 * stations_ and workplaces_ hold where tills and people should be, and checkPlace and signIn hold
 * the tills to that.
 */
#include "tests/business/chain.h"

#include <gtest/gtest.h>

#include "app/admin/branch_office.h"
#include "app/admin/sale_modes.h"
#include "app/admin/staff_office.h"
#include "app/core/literals.h"
#include "app/core/text.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/branch_setup.h"
#include "app/inventory/storage.h"
#include "app/members/member.h"
#include "app/reports/reports_module.h"
#include "app/sale/order_edits.h"
#include "app/sample/members_of.h"
#include "app/sample/reference_data.h"
#include "app/server/staff_access.h"
#include "app/server/till_access.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"

namespace zeq {

namespace {

const QString cafe = sampleId(u"branch-peace"_s), shopBranch = sampleId(u"branch-zaisan"_s);

// The owner stays last: movePerson draws from the first four only, so signInOwner can count on
// somebody whose workplace does not change.
constexpr std::pair<const char16_t*, const char16_t*> people[] = {
    {u"staff-cashier", u"4444"}, {u"staff-barista", u"7777"}, {u"staff-manager", u"2222"},
    {u"staff-partner", u"5555"}, {u"staff-owner", u"1111"},
};

// The book keeps a quantity as decimal text. It becomes whole thousandths, the unit noteSale
// subtracts in, so "2.5" gives 2500. Text that is no number may not come here, as the parsed value
// is taken unasked.
qint64 stockOf(const Json& row) {
    return toThousandths(*parseDecimalMillionths(row["quantity"].get<QString>())).value;
}

}  // namespace

// One seed drives both the draws made here and the played business. The clock starts at 8:00, an
// hour before liveADay opens the first day.
Chain::Chain(quint32 seed)
    : random_(seed), business_(startOfDay(QDate(2026, 5, 1)) + 8h, 6, seed), branches_{cafe, shopBranch} {
    // A missing branch_id counts like a null one: that person works everywhere.
    for (const auto& [id, row] : business_.book().rows(u"staff"_s))
        workplaces_[id] = row.value("branch_id", Json()).is_null()
                              ? std::nullopt
                              : std::optional(row["branch_id"].get<QString>());
    for (size_t i = 0; i < business_.tills().size(); ++i)
        stations_.push_back({cafe, cafe});
    // Two companies own them.
    const auto& other = sample::taxpayers()[1];
    for (const auto& till : business_.tills())
        till->taxService().merchants.push_back(
            {QLatin1StringView(other.code), QString::fromUtf8(other.name)});
    // Must come before the loop below, which needs a third branch for the last two tills.
    addSalon();
    // Two tills in each.
    for (size_t i = 0; i < stations_.size(); ++i) {
        // Tills 1 and 2 go to the café, 3 and 4 to the shop, 5 and 6 to the salon. Index i is till
        // number i + 1, as in stationOf.
        stations_[i].given = branches_[i / 2];
        Json device = *business_.server().access().book().find(
            u".device"_s, business_.tills()[i]->till().access().terminal()->deviceId);
        device["branch_id"] = stations_[i].given;
        business_.server().access().book().put(u".device"_s, device["device_id"].get<QString>(), device);
        // No day has been opened here yet, so the till need not close one first: home follows at
        // once, unlike after giveTill.
        stations_[i].home = stations_[i].given;
    }
    business_.pass(2min);
    business_.synchronise();
    // The opening figures are read after the synchronisation and before the first sale. From here
    // on noteSale only books differences, so orders completed earlier do not upset check.
    for (const auto& [id, row] : business_.book().rows(u"stock"_s))
        stock_[{row["storage_id"].get<QString>(), row["product_id"].get<QString>()}] = stockOf(row);
    sold_ = soldOnServer();
    for (const auto& [id, row] : business_.book().rows(u"customer_loan_balance"_s))
        debts_[id] = row["balance_minor"].get<qint64>();
}

// As an owner opens a third branch: it sells from the first minute on.
void Chain::addSalon() {
    PlayedTill& till = *business_.tills()[0];
    signInOwner(till);
    ASSERT_FALSE(till->branches().save(
        {.name = u"Салон"_s, .timezone = u"Asia/Ulaanbaatar"_s, .saleModes = {SaleMode::registerSale}}));
    QString salon;
    for (const Branch& branch : *till->host().answer(BranchListQuery{}))
        if (branch.name == u"Салон") salon = branch.id;
    // This has to be the third entry, since anyBranch draws an index from 0 to 2.
    branches_.push_back(salon);
    EXPECT_EQ(freeBranchNo(till->host()), u"003"_s);
    const auto own = till->host().answer(MerchantSettingsQuery{{}, cafe});
    // The salon takes over the café's fiscal settings, all but the branch number, which must be
    // its own.
    MerchantFiscalSettings settings = own;
    settings.branchNo = freeBranchNo(till->host());
    till->host().write(SaveBranchFiscalChange{{}, salon, settings});
    business_.synchronise();
}

// Before it picks anybody, it holds the offered list against workplaces_: a person must be offered
// exactly when they work everywhere or in the till's home branch. Somebody tied to the shop must
// be missing at a café till, even if that till is already given to the shop.
void Chain::signIn(PlayedTill& till) {
    const auto& offered = *till->access().staffOffered();
    const QString home = stationOf(till).home;
    std::vector<size_t> here;
    for (size_t i = 0; i < std::size(people); ++i) {
        const QString id = sampleId(QString::fromUtf16(people[i].first));
        const auto& workplace = workplaces_[id];
        const bool isOffered = std::ranges::find(offered, id, &MirrorStaffRow::id) != offered.end();
        EXPECT_EQ(isOffered, !workplace || *workplace == home)
            << QString::fromUtf16(people[i].first).toStdString() << " at till " << till.number();
        if (isOffered) here.push_back(i);
    }
    // With nobody to choose from, the draw below would run up to -1 and index past the list.
    ASSERT_FALSE(here.empty());
    const auto& [person, pin] = people[here[size_t(upTo(int(here.size()) - 1))]];
    till.signIn(sampleId(QString::fromUtf16(person)), QString::fromUtf16(pin));
    ASSERT_TRUE(*till->access().signedIn());
}

// Locks out whoever was there. The steps of the day lock the till again afterwards and call
// signIn, so that the next sales are not all the owner's.
void Chain::signInOwner(PlayedTill& till) {
    till->lock();
    till.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    ASSERT_TRUE(*till->access().signedIn());
}

void Chain::openDay(PlayedTill& till) {
    signIn(till);
    checkPlace(till);
    till->drawer().openDay(Tugriks(50'000));
}

void Chain::closeDay(PlayedTill& till) {
    DayCloseForm& form = till->drawer().closeForm();
    form.reason = CashGapReason::miscount;
    const DrawerDayClose close = till->drawer().closeOf(form);
    Station& station = stationOf(till);
    // The closed day belongs to the branch it was worked in, also when the till is given
    // elsewhere, so this is compared before home may change.
    EXPECT_EQ(close.day.branchId, station.home);
    const auto refusal = till->drawer().closeDay(close);
    if (refusal) ADD_FAILURE() << refusal->text.toStdString();
    // The move waits for the last guest. A café till given to the shop with one table unpaid stays
    // at the café for another day, and checkPlace still expects the shop as its next branch.
    if (till->tables().open().state()->orders.empty()) station.home = station.given;
    checkPlace(till);
}

void Chain::checkPlace(PlayedTill& till) {
    const Station& station = stationOf(till);
    const CurrentBranch& branch = *till->host().answer(CurrentBranchQuery{});
    EXPECT_EQ(branch.id, station.home) << "till " << till.number();
    EXPECT_EQ(branch.nextId, station.given == station.home ? QString() : station.given);
}

void Chain::sell(PlayedTill& till) {
    // Without this the goods could land on a table's order that is still open on the screen.
    till->tables().open().leave();
    static const char16_t* const goods[] = {u"product-Круассан", u"product-Багет", u"product-Бохь"};
    const Product product = till.product(sampleId(QString::fromUtf16(goods[upTo(2)])));
    ASSERT_FALSE(editOrder(till.order(), addProductsToOrder, product, 1 + upTo(2)));
    pay(till, inHundred(15));
}

void Chain::serve(PlayedTill& till) {
    if (stationOf(till).home != cafe) return sell(till);
    // A refusal ends the step without a failure: switchTables may have taken the tables away from
    // the café at any time.
    if (till->tables().open().open(sampleId(u"table-%1"_s.arg(1 + upTo(13))), 2)) return;
    const Product product = till.product(sampleId(u"product-Цуйван"_s));
    ASSERT_FALSE(editOrder(till.order(), addProductsToOrder, product, 1 + upTo(2)));
    // The order stays unpaid on its table until payTable picks it up, perhaps on the next day.
    till->tables().open().leave();
}

void Chain::payTable(PlayedTill& till) {
    // A copy, since opening and paying an order changes the state it comes from.
    const auto orders = till->tables().open().state()->orders;
    if (orders.empty()) return;
    // switchTables may drop table mode while guests are seated. The till must keep it until they
    // have paid.
    EXPECT_TRUE(till->host().answer(SaleModeSetupQuery{})->has(SaleMode::table)) << "guests without a floor";
    ASSERT_FALSE(till->tables().open().open(orders.begin()->first)) << "an order that nobody can pay";
    pay(till, false);
}

// A credit sale needs a member to owe the money, so one is set before selling. If credit is
// refused, the same order is sold again without it, and only a refusal of the last attempt fails
// the test.
void Chain::pay(PlayedTill& till, bool onCredit) {
    if (onCredit) editOrder(till.order(), setOrderMember, std::optional(sampleId(u"member-2"_s)));
    SaleOutcome outcome = till.sell(onCredit);
    // Who owes too much pays at once.
    if (onCredit && std::holds_alternative<SaleRefusal>(outcome)) outcome = till.sell();
    if (const auto* refusal = std::get_if<SaleRefusal>(&outcome)) FAIL() << refusal->text.toStdString();
    noteSale(till, std::get<LocalReceipt>(outcome));
}

// Books a sale the way the server should: the full amount due to the home branch, credit or not,
// and the goods out of the storage named on the receipt. Two pieces take 2000 off stock_, and
// products without tracked stock take nothing.
void Chain::noteSale(PlayedTill& till, const LocalReceipt& receipt) {
    const QString home = stationOf(till).home;
    EXPECT_EQ(receipt.branchId, home);
    EXPECT_EQ(business_.book().find(u"storage"_s, receipt.storageId)->at("branch_id").get<QString>(), home);
    sold_[home] += receipt.totals.due.value;
    for (const SaleLineTotals& line : receipt.totals.lines)
        if (line.line.product.trackStock)
            stock_[{receipt.storageId, line.line.product.id}] -= line.line.quantity.value;
    // Only the part on credit becomes debt. The checks below are left out then, as they take the
    // last filed receipt for this sale's.
    if (receipt.credit > Tugriks()) {
        debts_[*receipt.customerId] += receipt.credit.value;
        return;
    }
    const Json& filed = till.taxService().receipts().back();
    const Json& branch = *business_.book().find(u"branch"_s, home);
    EXPECT_EQ(filed["branchNo"], branch["fiscal_branch_no"]);
    // A branch without a taxpayer of its own files for the business, the first of the sample
    // taxpayers.
    const QString own = sample::textOf(branch, "fiscal_merchant_tin");
    EXPECT_EQ(sample::textOf(filed, "merchantTin"),
              own.isEmpty() ? QLatin1StringView(sample::taxpayers()[0].code) : own);
    EXPECT_EQ(filed["districtCode"], branch["fiscal_district_code"]);
}

void Chain::giveTill() {
    const size_t place = size_t(upTo(int(stations_.size()) - 1));
    Station& station = stations_[place];
    PlayedTill& till = *business_.tills()[place];
    // Only given changes; home waits for closeDay. The draw may hit the branch where the till
    // already is, which calls off an earlier move.
    station.given = anyBranch();
    shop::Book& devices = business_.server().access().book();
    Json device = *devices.find(u".device"_s, till->access().terminal()->deviceId);
    device["branch_id"] = station.given;
    device["version"] = device.value("version", 1) + 1;
    devices.put(u".device"_s, device["device_id"].get<QString>(), device);
}

void Chain::movePerson(PlayedTill& till) {
    signInOwner(till);
    const QString id = sampleId(QString::fromUtf16(people[upTo(3)].first));
    const auto& staff = *till->staff().staff();
    StaffMember member = *std::ranges::find(staff, id, &StaffMember::id);
    member.phone = QString::number(99000000 + upTo(999999));
    // Half of the time somebody corrects the number alone.
    if (inHundred(50)) {
        // Workplace and model change together, so the next signIn at each till expects the new
        // list. When only the phone number is corrected, the workplace must survive the save.
        member.branchId = inHundred(40) ? std::nullopt : std::optional(anyBranch());
        workplaces_[id] = member.branchId;
    }
    EXPECT_EQ(business_.finish(till->staff().save({.member = member})), std::nullopt);
    // Has to come before signIn, which already expects the new workplace in the offered list.
    business_.synchronise();
    till->lock();
    signIn(till);
}

void Chain::correctTaxpayer() {
    const QString id = anyBranch();
    Json branch = *business_.book().find(u"branch"_s, id);
    // None: it files for the business. A till on its way elsewhere would hear of that in its next branch
    // only.
    const bool isLeft = std::ranges::any_of(
        stations_, [&](const Station& each) { return each.home == id && each.given != id; });
    // Draws 0 or 1 for one of two taxpayers, and 2 for none. The 2 is left out while a till is
    // about to leave this branch.
    const int owner = upTo(isLeft ? 1 : 2);
    branch["fiscal_merchant_tin"] =
        owner < 2 ? Json(QString(QLatin1StringView(sample::taxpayers()[size_t(owner)].code))) : Json();
    branch["fiscal_district_code"] = inHundred(50) ? "2501" : "2301";
    business_.book().amend(u"branch"_s, id, branch);
}

// The page was opened before the office corrected the taxpayer.
void Chain::showPlace(PlayedTill& till) {
    signInOwner(till);
    const QString id = anyBranch();
    const auto seen = till->host().answer(MerchantSettingsQuery{{}, id});
    correctTaxpayer();
    business_.synchronise();
    // A copy of the row as the office left it, to compare with after the till's write.
    const Json office = *business_.book().find(u"branch"_s, id);
    // Starts from the outdated page, so the old taxpayer is still in it. Passing what was seen
    // along with the write lets the location change alone, and the office's correction must
    // survive. The correction may also fall on another branch.
    MerchantFiscalSettings settings = seen;
    settings.location = MerchantLocation{u"47.9"_s, u"106.9%1"_s.arg(upTo(99)), 0};
    till->host().write(SaveBranchFiscalChange{{}, id, settings, seen});
    business_.synchronise();
    const Json& branch = *business_.book().find(u"branch"_s, id);
    EXPECT_EQ(sample::textOf(branch, "fiscal_merchant_tin"), sample::textOf(office, "fiscal_merchant_tin"));
    till->lock();
    signIn(till);
}

void Chain::switchTables(PlayedTill& till) {
    signInOwner(till);
    // Selling at the register stays in either case; only the tables come and go.
    std::vector<SaleMode> modes{SaleMode::registerSale};
    if (inHundred(50)) modes.push_back(SaleMode::table);
    till->branches().setSaleModes(cafe, modes);
    till->lock();
    signIn(till);
}

void Chain::liveADay(int steps) {
    // The counter moves on after use: the first call lives 1 May and skips the night, the second
    // closes until 9:00 on 2 May.
    const Instant morning = startOfDay(QDate(2026, 5, 1).addDays(day_++)) + 9h;
    if (day_ > 1) business_.closeUntil(morning);
    business_.pass(2min);
    for (const auto& till : business_.tills())
        openDay(*till);
    for (int step = 0; step < steps; ++step) {
        PlayedTill& till = *business_.tills()[size_t(upTo(5))];
        // Out of 100 draws about 55 sell, 15 serve, 10 take payment at a table, and the last 20
        // are changes by the office.
        const int what = upTo(99);
        if (what < 55)
            sell(till);
        else if (what < 70)
            serve(till);
        else if (what < 80)
            payTable(till);
        else if (what < 86)
            giveTill();
        else if (what < 91)
            movePerson(till);
        else if (what < 94)
            correctTaxpayer();
        else if (what < 97)
            showPlace(till);
        else
            switchTables(till);
        // Every till has heard of it.
        if (what >= 80) business_.synchronise();
        business_.pass(2min);
        checkPlace(till);
        // A failed ASSERT leaves only the helper it stands in, so the day has to be stopped here.
        if (testing::Test::HasFatalFailure()) return;
    }
    // Some guests pay on the next day.
    for (const auto& till : business_.tills()) {
        // Before each table there is a chance of one in ten that the rest stay unpaid overnight,
        // which puts closeDay to work with open orders.
        while (!till->till().tables().open().state()->orders.empty() && !inHundred(10))
            payTable(*till);
        closeDay(*till);
    }
    // Sends what the closings left behind, as check wants nothing pending.
    business_.synchronise();
}

// Counts completed orders only, so tables still unpaid are in neither this sum nor sold_.
std::map<QString, qint64> Chain::soldOnServer() {
    std::map<QString, qint64> sold;
    for (const auto& [id, order] : business_.book().rows(u".order"_s))
        if (order["state"] == "completed")
            sold[order["branch_id"].get<QString>()] += order["total"].get<qint64>();
    return sold;
}

void Chain::check() {
    for (const auto& [branch, amount] : soldOnServer())
        EXPECT_EQ(amount, sold_[branch]) << branch.toStdString();
    for (const auto& [id, row] : business_.book().rows(u"stock"_s)) {
        const std::pair key{row["storage_id"].get<QString>(), row["product_id"].get<QString>()};
        EXPECT_EQ(stockOf(row), stock_[key]) << key.first.toStdString() << ' ' << key.second.toStdString();
    }
    for (const auto& [id, row] : business_.book().rows(u"customer_loan_balance"_s))
        EXPECT_EQ(row["balance_minor"].get<qint64>(), debts_[id]);
    for (const auto& till : business_.tills()) {
        // Equal sums are not enough: no till may have anything left to send, and each operation
        // the server refused is reported with its reason and payload.
        EXPECT_EQ(till->till().sync().summary()->pending, 0);
        for (const RefusedOperation& refused : readRefusals(till->database()))
            ADD_FAILURE() << refused.record.operationType.toStdString() << ' '
                          << refused.record.reasonCode.value_or(QString()).toStdString() << ' '
                          << refused.record.payload.toStdString();
    }
}

}  // namespace zeq

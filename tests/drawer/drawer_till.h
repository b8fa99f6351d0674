/*
 * Builds a till in memory around a real drawer and admin module, with the other features played by
 * one module. A test sets a public member such as printer, staff or unsold, and the played
 * handlers give it to whoever asks the host. In the other direction, papers, drawer kicks, left
 * tables and the wanted page are noted in members for the test to read.
 */
#pragma once

#include "app/admin/admin_module.h"
#include "app/bookings/bookings.h"
#include "app/checkout/checkout.h"
#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/sync.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/merchant.h"
#include "app/members/member.h"
#include "app/printing/printing.h"
#include "app/sale/sale.h"
#include "app/server/terminal_device.h"
#include "app/tables/tables.h"
#include "tests/support/flow.h"

namespace zeq {

/// A drawer beside the features that it asks; its printer is played.
class DrawerTill {
  public:
    // The registration, branch and cash method are stored before the host starts, so the modules
    // find an approved till from the beginning. The tenant "tenant" is the one that test sales
    // must carry as their registration.
    DrawerTill() {
        database.put(DeviceRegistrationRow{.phase = u"approved"_s, .tenantId = u"tenant"_s});
        database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"branch"_s});
        database.put(MirrorBranchRow{.id = u"branch"_s, .name = u"Төв салбар"_s, .active = true});
        database.put(MirrorPaymentMethodRow{.id = u"cash"_s,
                                            .code = u"CASH"_s,
                                            .kind = u"cash"_s,
                                            .displayName = u"Бэлэн"_s,
                                            .enabled = true});
        std::vector<TillModule> modules = admin.modules();
        modules.push_back(played());
        modules.push_back(drawer.module());
        host.start(std::move(modules));
    }

    // This is a reference, so a test that compares before and after has to copy what it needs.
    const DrawerState& state() const { return *drawer.state(); }
    bool isOpen() const { return *host.answer(DayOpenQuery{}); }
    /// Counts so much of each note and closes.
    DrawerDayClose close(NoteCounts counts) {
        // The figures are taken by closeOf and then handed to closeDay, whose refusal is dropped
        // here. A test that cares whether the day was refused calls the two itself.
        const DrawerDayClose close = drawer.closeOf({.counts = std::move(counts)});
        drawer.closeDay(close);
        return close;
    }

    // The order matters: the drawer and the admin module are built from the members above them,
    // and C++ destroys members in reverse, so both go before the database.
    ManualClock clock{*parseIso(u"2026-03-14T01:05:00Z"_s)};
    Database database{u":memory:"_s};
    Host host;
    AdminModule admin{database};
    Observable<QString> shopName;
    Observable<std::optional<StaffAccess>> staff{
        StaffAccess{.staffId = u"saraa"_s, .displayName = u"Сараа"_s, .permissions = {u"shifts.manage"_s}}};
    Observable<TerminalDevice> terminal{TerminalDevice{.deviceId = u"till"_s, .displayName = u"Касс 1"_s}};
    Observable<std::optional<PrinterConfig>> printer;
    Live<FiscalTerminalSettings> filing{database, loadFiscalTerminalSettings};
    Observable<LastSaleStatus> lastSale;
    UnpaidTables unpaidTables;
    QStringList unpaidVisits;
    SaleOrderController order;
    // Cash or card taken for orders that aren't sold yet. A kind that is missing here answers with
    // zero. Closing a day doesn't empty it; the test does that when the order is sold or the money
    // goes back.
    std::map<PaymentKind, Tugriks> unsold;
    Observable<Members> members;
    Observable<std::optional<SaleMode>> chosenMode;
    // When false, printing and opening the cash drawer both answer that the printer is away.
    bool prints = true;
    std::vector<Paper> printed;
    DrawerModule drawer{database, host, shopName};

  private:
    Task<PrintAnswer> print(PrintCommand command) {
        if (!*printer) co_return PrintProblem::noPrinter;
        // The paper is noted before the answer is chosen, so printed also holds papers that ended
        // in away, but none that found no printer.
        printed.push_back(command.paper({}));
        co_return prints ? PrintAnswer() : PrintProblem::away;
    }
    // Handlers that return auto& hand out the member itself, so that a later set reaches those who
    // hold it; the others give a copy of the moment. They capture this, so the till has to stay
    // where it was built.
    TillModule played() {
        return {
            .id = u"printing"_s,
            .handlers = {
                answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                answers<OpenMenuRefusalQuery>([](auto&) { return QString(); }),
                answers<ThisTerminalQuery>([this](auto&) -> auto& { return terminal; }),
                answers<UnpaidTablesQuery>([this](auto&) { return unpaidTables; }),
                answers<UnpaidVisitsQuery>([this](auto&) { return unpaidVisits; }),
                answers<ReceiptPrinterQuery>([this](auto&) -> auto& { return printer; }),
                answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return filing; }),
                answers<LastSaleState>([this](auto&) -> auto& { return lastSale; }),
                answers<CurrentOrderState>([this](auto&) -> auto& { return order; }),
                answers<MembersQuery>([this](auto&) -> auto& { return members; }),
                answers<GivenForUnsoldQuery>([this](auto& query) { return unsold[query.kind]; }),
                carriesOut<PrintCommand>([this](PrintCommand command) { return print(std::move(command)); }),
                answers<ChosenSaleModeState>([this](auto&) -> auto& { return chosenMode; }),
                writes<LeaveTableChange>([this](auto&) { ++tablesLeft; }),
                writes<OpenMenuChange>([this](auto& change) { wantedPage = change.id; }),
                carriesOut<OpenCashDrawerCommand>([this](OpenCashDrawerCommand) { return kick(); }),
            }};
    }
    Task<PrintAnswer> kick() {
        // Counted whether or not the printer answers.
        ++kicks;
        co_return prints ? PrintAnswer() : PrintProblem::away;
    }

  public:
    std::vector<ClosedDaySummary> closedDays() {
        // The range is wide enough for tests that set the clock a year ahead.
        return host.answer(ClosedDaysQuery{{}, {QDate(2000, 1, 1), QDate(3000, 1, 1)}});
    }

    int kicks = 0;
    QString wantedPage;
    int tablesLeft = 0;
};

}  // namespace zeq

/*
 * Runs the server and its tills on one clock that moves only by hand. Time passes in steps, and
 * after each the worker threads and the event queue get their turn before the clock moves on. A
 * till's constructor starts it, adds printers, joins it to the business and waits for its first
 * full pull. Calls that need an answer go through finish, which lets time pass until the task is
 * over.
 */
#include "tests/business/played_business.h"

#include <QAbstractEventDispatcher>
#include <QDir>

#include "app/admin/payment_method.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/device_settings.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/counts/counts_module.h"
#include "app/database/outbox.h"
#include "app/printing/hardware_module.h"
#include "app/sale/pricing.h"
#include "app/sale/sale.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/shop/secrets.h"

namespace zeq {

// The PINs come first, so the tills' first pull already brings the cheap hashes. Adding the number
// to the seed gives each line its own run of luck.
PlayedBusiness::PlayedBusiness(Instant opening, int tills, quint32 seed) : clock_(opening) {
    givePins();
    for (int number = 1; number <= tills; ++number)
        tills_.push_back(std::make_unique<PlayedTill>(*this, number, seed + quint32(number)));
}

// Members go in reverse order: the tills end while the server and the clock they use still exist.
PlayedBusiness::~PlayedBusiness() = default;

// People sign in a thousand times a year: the usual hashes would take more time than all their work.
void PlayedBusiness::givePins() {
    shop::Business& cafe = server_.cafe();
    cafe.pinCost = shop::passwordCost;
    for (const shop::SampleStaff& person : shop::sampleStaff()) {
        const QString id = shop::sampleId(QString::fromUtf8(person.id));
        Json record = *cafe.book.find(u"staff"_s, id);
        record["pin_hash"] = shop::hashSecret(QString::fromUtf8(person.pin), cafe.pinCost);
        cafe.book.amend(u"staff"_s, id, record);
    }
}

/// Most steps find nothing to do.
static void settleQuickly() {
    // A limit, since events may post new ones without end.
    int turns = 20;
    do
        QCoreApplication::sendPostedEvents();
    while (QAbstractEventDispatcher::instance()->processEvents(QEventLoop::AllEvents) && --turns > 0);
}

// The pool's threads don't know the played clock: it waits for them.
void PlayedBusiness::pass(milliseconds time) {
    // Nothing that takes long hangs on a tenth of a second.
    passIn(time, time > 30s ? 10s : 100ms);
}

void PlayedBusiness::sleepUntil(Instant moment) {
    if (moment > now()) passIn(moment - now(), 10min);
}

// The clock jumps instead of stepping, so the tills do nothing in the hours between. A till that
// was off before is on afterwards, too.
void PlayedBusiness::closeUntil(Instant moment) {
    for (const auto& till : tills_)
        till->switchOff();
    clock_.set(moment);
    for (const auto& till : tills_)
        till->switchOn();
}

void PlayedBusiness::passIn(milliseconds time, milliseconds longest) {
    while (time > 0ms) {
        // A time of 250 ms with steps of 100 passes as 100, 100 and 50.
        const milliseconds step = std::min(time, longest);
        clock_.advance(step);
        // What one has done may bring work for the next.
        do {
            // Threads first, then events: a finished job may deliver its result as an event, and
            // that may start another job.
            workers().waitForDone();
            deviceThreads().waitForDone();
            settleQuickly();
        } while (workers().activeThreadCount() + deviceThreads().activeThreadCount() > 0);
        time -= step;
    }
}

void PlayedBusiness::synchronise() {
    for (const auto& till : tills_) {
        till->line().state = PlayedLine::up;
        // Slowness, nonsense, the firewall and the tax service's breaks stay as they are, and what
        // is cleared here isn't put back afterwards.
        till->line().breaks = till->line().serverFails = 0;
    }
    // What one till tells the others have to hear, and may have to answer.
    for (int round = 0; round < 2; ++round) {
        // All push before any pulls, so the first round's pulls can bring what every other till
        // did; the second round carries the answers.
        for (const auto& till : tills_) {
            if (!till->isOn()) continue;
            finish(till->till().host().carryOut(PushNowCommand()));
            finish(till->till().host().carryOut(PushNowCommand()));
        }
        for (const auto& till : tills_)
            if (till->isOn()) finish(till->till().host().carryOut(SyncPullCommand()));
    }
}

PlayedTill::PlayedTill(PlayedBusiness& business, int number, quint32 seed)
    : business_(business),
      number_(number),
      taxService_(QString::number(10004217 + number)),
      line_(business.server(), taxService_, seed) {
    taxService_.lastSent = now();
    switchOn();
    addPrinters();
    DeviceSignIn& membership = till_->access().signIn();
    while (membership.state()->isBusy())
        business_.pass(100ms);
    business_.finish(membership.sendJoinRequest(u"ZEQ-101"_s));
    business_.finish(membership.checkJoinStatus());
    while (!till_->sync().summary()->caughtUpAt)
        business_.pass(100ms);
}

// Each start builds a new till over the same folder, so what the last one stored there is found
// again. The pointer to the line owns nothing, and so deletes nothing. prepare runs between
// building and starting.
void PlayedTill::switchOn(const std::function<void(Till&)>& prepare) {
    Till::Place place{folder_.path(), {}, PlayedLine::serverUrl()};
    place.printerFolder = folder_.filePath(u"printers"_s);
    place.taxService.address = PlayedLine::taxServiceUrl();
    // The line outlives the till.
    place.http = std::shared_ptr<HttpClient>(std::shared_ptr<void>(), &line_);
    till_.emplace(place, windows_);
    if (prepare) prepare(*till_);
    till_->start();
}

void PlayedTill::restart(const std::function<void(Till&)>& prepare) {
    switchOff();
    switchOn(prepare);
}

void PlayedTill::addPrinters() {
    for (const char16_t* station : {u"Гал тогоо", u"Бар", u"Тавиур"}) {
        const QString name = QString::fromUtf16(station);
        QDir(folder_.path()).mkpath(u"printers/"_s + name);
        till_->devices().hardware().putPrinter(
            {.id = name, .name = name, .role = PrinterRole::kitchen, .connection = SystemPrinter{name}});
    }
}

// Moves the printer's folder away and back, with all that was printed in it. Asking for the state
// that already holds moves nothing, as the rename finds no source.
void PlayedTill::setPaper(bool isThere) {
    const QString printer = folder_.filePath(u"printers/Гал тогоо"_s), away = folder_.filePath(u"no paper"_s);
    isThere ? QDir().rename(away, printer) : QDir().rename(printer, away);
}

void PlayedTill::signIn(const QString& staffId, const QString& pin) {
    PinSignIn& signIn = till_->access().pinSignIn();
    signIn.choosePinPerson(staffId);
    signIn.setPinDigits(pin);
    business_.finish(signIn.submitPinSignIn());
}

void PlayedTill::helpCounting(StockCount count) {
    // The parameter is a copy, so the caller's count keeps its own id.
    count.counterId = newUuidV7();
    business_.finish(
        HostedCountStore(till_->settings().folder()).save(std::make_shared<const StockCount>(count)));
    till_->counts().resume();
}

const Product& PlayedTill::product(const QString& id) {
    return *till_->host().answer(CatalogProductsQuery{})->find(id);
}

SaleOutcome PlayedTill::sell(bool onCredit) {
    return business_.finish(selling(onCredit));
}

// The order is priced at the call, and the caller can do other things while the sale is under way.
Task<SaleOutcome> PlayedTill::selling(bool onCredit) {
    return till_->host().carryOut(charge(onCredit));
}

CompleteSaleCommand PlayedTill::charge(bool onCredit) {
    const SaleTotals totals = priceOrder(*order(), priceRules(till_->host()));
    CompleteSaleCommand sale{{}, *order(), totals, {}};
    if (onCredit) {
        sale.payment.credit = totals.due;
    } else {
        // The last cash method wins, since each assignment replaces the list; without one there is
        // no tender. A due sum of 15000 is tendered as exactly 15000.
        for (const PaymentMethod& method : *till_->host().answer(PaymentMethodsQuery{}))
            if (method.kind == PaymentKind::cash)
                sale.payment.tenders = {{.methodId = method.id,
                                         .methodName = method.name,
                                         .kind = method.kind,
                                         .amount = totals.due}};
    }
    return sale;
}

}  // namespace zeq

#pragma once

#include <QTemporaryDir>

#include "app/checkout/checkout.h"
#include "app/counts/stock_count.h"
#include "app/database/database.h"
#include "app/sale/sale.h"
#include "app/sample/sample_business.h"
#include "app/shell/till.h"
#include "app/shell/window_channel.h"
#include "tests/business/played_line.h"
#include "tests/support/flow.h"

namespace zeq {

class PlayedTill;

/// The café with its server, the tax service and some tills, in quick motion: the clock stands still but for
/// `pass`, and what is on its way meanwhile takes its time on that clock.
class PlayedBusiness {
  public:
    /// All tills have joined; their days are open.
    PlayedBusiness(Instant opening, int tills, quint32 seed);
    ~PlayedBusiness();

    shop::ShopServer& server() { return server_; }
    shop::Book& book() { return server_.cafe().book; }
    const std::vector<std::unique_ptr<PlayedTill>>& tills() const { return tills_; }

    void pass(milliseconds time);
    /// The same for hours in which nobody is there.
    void sleepUntil(Instant moment);
    /// With the PCs switched off.
    void closeUntil(Instant moment);
    /// Lets time pass until the work is done.
    template <class T>
    T finish(Task<T> task) {
        return waitFor(std::move(task), [this](const auto& isOver) {
            while (!isOver())
                pass(20ms);
        });
    }
    void finish(Task<> task) { finish(detail::doneAfter(std::move(task))); }
    /// Every line holds until the server knows what each till did, and each till knows it, too. Those that
    /// are switched off hear nothing.
    void synchronise();

  private:
    void givePins();
    void passIn(milliseconds time, milliseconds longest);

    ManualClock clock_;
    shop::ShopServer server_;
    std::vector<std::unique_ptr<PlayedTill>> tills_;
};

/// One of its tills: the real one, on a PC of its own, whose printers are folders.
class PlayedTill {
  public:
    PlayedTill(PlayedBusiness& business, int number, quint32 seed);

    /// As after a power cut. `prepare`: before it starts, such as adding its screens.
    void restart(const std::function<void(Till&)>& prepare = {});
    void switchOff() { till_.reset(); }
    bool isOn() const { return till_.has_value(); }
    void switchOn(const std::function<void(Till&)>& prepare = {});
    Database& database() { return till_->database(); }
    /// The same file from another program's side.
    QString databaseFile() const { return folder_.filePath(QStringLiteral("zeq_terminal.sqlite")); }
    void signIn(const QString& staffId, const QString& pin);
    /// Counts what another till has begun to count, under a name of its own.
    void helpCounting(StockCount count);

    Till* operator->() { return &*till_; }
    Till& till() { return *till_; }
    PlayedLine& line() { return line_; }
    shop::PosApi& taxService() { return taxService_; }
    int number() const { return number_; }

    SaleOrderController& order() { return till_->host().answer(CurrentOrderState{}); }
    const Product& product(const QString& id);
    /// Its kitchen's printer takes nothing while it is out of paper.
    void setPaper(bool isThere);

    /// Cash, or what the member will owe.
    SaleOutcome sell(bool onCredit = false);
    Task<SaleOutcome> selling(bool onCredit = false);
    /// As the payment opens with it.
    CompleteSaleCommand charge(bool onCredit = false);

  private:
    void addPrinters();

    PlayedBusiness& business_;
    int number_;
    QTemporaryDir folder_;
    shop::PosApi taxService_;
    PlayedLine line_;
    WindowChannel windows_;
    std::optional<Till> till_;
};

}  // namespace zeq

#pragma once

#include "app/core/host.h"
#include "app/core/shared_run.h"
#include "app/counts/hosted_count_store.h"
#include "app/counts/stock_count_service.h"
#include "app/inventory/storage.h"

namespace zeq {

/// What the count's screen shows.
struct StockCountScreenState {
    /// Null: nothing is counted.
    std::shared_ptr<const StockCount> count;
    /// Null: nobody has told it yet.
    std::shared_ptr<const StockCountSheet> sheet;
    /// The sheet is this till's own, made from its books until the server tells one: nothing of the others is
    /// in it.
    bool isOwnSheet = false;
    bool serverUnreachable = false;
    /// Why the server didn't take what this till sent last; empty: it did.
    QString refusal;
    /// False: this PC can't write it down.
    bool isKept = true;
    bool operator==(const StockCountScreenState&) const = default;
};

/// The stock count of this till: it keeps what is typed here, sends it, and asks the server from time to time
/// what others have counted.
class CountsModule {
  public:
    /// The host tells who is signed in. `folder`: of the device files.
    CountsModule(Database& database, const Host& host, const ModuleApiClient& api, const QString& folder);

    /// Goes on with the count that was under way when the till ended.
    void resume();

    const Observable<StockCountScreenState>& state() const { return state_; }
    /// There is no server: the till counts alone, and corrects its stock itself.
    bool isPreview() const { return isPreview_; }

    // Without a right to correct stock, or without a person, these throw and change nothing.
    void start(const QString& name, QDate periodFrom, const Storage& storage);
    /// None takes back what this till counted of the product.
    void recordEntry(const StockCountLine& line, std::optional<Thousandths> quantity);
    void finish(StockCountMode mode);
    void cancel();
    /// Puts a closed count away, so that a new one can begin.
    void clear();

  private:
    /// While nobody looks, the server isn't asked: the sheet of a large shop is no small thing.
    struct ShownState : Observable<StockCountScreenState> {
        std::function<void()> looked;
        void firstWatcherCame() const override { looked(); }
    };

    void setCount(StockCount count);
    template <class Value>
    void set(Value StockCountScreenState::*member, std::type_identity_t<Value> value);
    Task<Done> save();

    void pushTillLines();
    Task<> pushLater();
    Task<> sendNow();

    void restartPolling();
    void poll();
    Task<Done> refresh();
    void followWrites();
    Task<std::optional<std::shared_ptr<const StockCountSheet>>> askForSheet() const;
    void makeOwnSheet();
    void bookOwnCount();
    void takeSheet(std::shared_ptr<const StockCountSheet> sheet, bool mayReopen);

    Database& database_;
    const Host& host_;
    const bool isPreview_;
    const HostedCountStore store_;
    const StockCountService service_;
    ShownState state_;
    /// What the file holds.
    std::shared_ptr<const StockCount> kept_;
    Alarm entryTimer_, pollTimer_, pollNow_;
    int ticks_ = 0, failures_ = 0;
    SharedRun<Done> saving_, refreshing_;
    Flows flows_;
};

}  // namespace zeq

#pragma once

#include "app/kit/painted_parts.h"
#include "tests/bench/bench.h"
#include "tests/bench/market.h"

namespace zeq::bench {

/// A market after years, as it stands in the shop: goods in every storage, members, kept sales, an open day,
/// and a window in which everything moves.
class LargeMarket : public Market {
  public:
    explicit LargeMarket(int sales);
    ~LargeMarket() override;

    using JoinedTill::folder;
    using JoinedTill::order;
    using JoinedTill::server;
    using JoinedTill::tender;
    using JoinedTill::till;

    int sales() const { return sales_; }
    /// As somebody does who begins to work; the program is started anew.
    void beginDay();
    /// How long the program takes over this market's data; the till is open again afterwards.
    void reportStart();
    void openPage(const QString& page);
    void openDay();
    void closeDay();
    bool shows(const QString& key) { return bool(findSpot(&window(), key)); }
    void press(const QString& key);
    /// In the payment window that is opening: all that is left to do is to confirm it.
    void giveCash();
    template <class Widget>
    Widget* find(const QString& name) {
        return window().findChild<Widget*>(name);
    }
    void scan();
    /// Goods that the server knows, too, each time others.
    const Product& nextProduct() { return goods_[size_t(++taken_) % goods_.size()]; }
    /// Until nothing moves any more.
    static void rest();
    /// The longest work in one piece while this goes on, and what follows from it, in milliseconds.
    static double holdOf(const std::function<void()>& work);
    void measure(const QString& what, double aim, const std::function<void()>& work);

  private:
    void fillMembers();

    int sales_;
    std::vector<Product> goods_;
    int taken_ = 0;
};

/// The one market that the topics measure, with half a million kept sales, or as many as ZEQ_BENCH_SALES
/// says. The first topic that asks waits for it some minutes.
LargeMarket& largeMarket();

}  // namespace zeq::bench

#pragma once

#include "app/shell/ui/till_window.h"
#include "tests/bench/feed.h"
#include "tests/checkout/joined_till.h"

namespace zeq::bench {

/// A market's till with its window, beside a server and a tax service.
class Market : public JoinedTill {
  public:
    Market();
    ~Market() override { window_.reset(); }

    void TestBody() override {}
    void addPages() override;

    /// Takes the server's place in what is pulled and pushed while it is open.
    const std::shared_ptr<Feed> feed = std::make_shared<Feed>();

    /// The products that the server's feed would bring.
    void fillCatalogue();
    void reopen();
    void signInOwner();
    /// Goods of the feed, each time others.
    std::vector<Product> unsoldGoods(int count);
    /// Ten lines of these.
    void sell() { sell(unsoldGoods(10)); }
    /// Paid in cash.
    void sell(const std::vector<Product>& goods);

  protected:
    TillWindow& window() { return *window_; }
    void closeWindow() { window_.reset(); }

  private:
    void openWindow();

    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> window_;
    int sold_ = 0;
};

}  // namespace zeq::bench

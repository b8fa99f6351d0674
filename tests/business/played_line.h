#pragma once

#include <QRandomGenerator>

#include "app/server/http.h"
#include "tests/shop/pos_api.h"
#include "tests/shop/shop_server.h"

namespace zeq {

/// A till's way to the business's server, and to the tax service on its own PC. It takes the clock's time and
/// no sockets, so that the same evening passes in seconds, and passes alike each time.
class PlayedLine : public HttpClient {
  public:
    enum State {
        up,
        /// Nothing arrives, and nobody is told.
        hanging,
        down,
    };

    PlayedLine(shop::ShopServer& server, shop::PosApi& taxService, quint32 seed)
        : server_(server), taxService_(taxService), random_(seed) {}

    static QString serverUrl() { return QStringLiteral("http://localhost:8480"); }
    static QString taxServiceUrl() { return QStringLiteral("http://localhost:7080"); }

    State state = up;
    /// Each way takes so many times as long: a telephone's line on a bad evening.
    int slowness = 1;
    /// Of a hundred requests so many break off, half of them after the server has carried them out.
    int breaks = 0;
    /// Of a hundred of its answers so many say that the server fails, half of them although it has carried
    /// out what was asked.
    int serverFails = 0;
    /// The same as `breaks` on the way to the tax service.
    int taxBreaks = 0;
    /// Of a hundred answers, from either, so many are a stranger's page.
    int nonsense = 0;

    /// So far the tills' clocks are ahead of the server's.
    static inline milliseconds clocksAhead{};

    /// What stands before the server may answer in its place, or throw. A status of 0: it says nothing.
    std::function<std::optional<HttpAnswer>(const HttpCall&)> firewall;

    Task<HttpAnswer> send(HttpCall call, HttpLimits limits) override;

  private:
    Task<> travel();
    bool inHundred(int chance) { return random_.bounded(100) < chance; }

    shop::ShopServer& server_;
    shop::PosApi& taxService_;
    QRandomGenerator random_;
};

}  // namespace zeq

#pragma once

#include "app/server/http.h"

namespace zeq::bench {

/// A server that has a large shop's products ready and takes every operation. Its own work is done on another
/// thread: it mustn't count as the till's.
class Feed : public HttpClient {
  public:
    static constexpr int products = 50'000, pageSize = 1'000;
    static QString productId(int number);

    /// Else a till meets the server at its address, as it does for all but pulls and pushes.
    bool isOpen = true;

    /// The products behind the first `since` ones, at most a thousand, each time at other prices.
    QByteArray page(int since);

    Task<HttpAnswer> send(HttpCall call, HttpLimits limits) override;

  private:
    qint64 price_ = 12'500;
};

}  // namespace zeq::bench

#pragma once

#include "app/core/json.h"
#include "app/server/http.h"

namespace zeq::bench {

/// A server that has a large shop's products ready and takes every operation. Its own work is done on another
/// thread: it mustn't count as the till's.
class Feed : public HttpClient {
  public:
    static constexpr int products = 50'000, members = 20'000, pageSize = 1'000;
    /// Products, their barcodes and stock, and the members' credit.
    static constexpr int everything = 3 * products + members;
    static QString productId(int number);
    /// Their ids are like those of the products.
    static Json member(int number);

    /// Else a till meets the server at its address, as it does for all but pulls and pushes.
    bool isOpen = true;
    /// How much of `everything` it brings.
    int end = products;
    /// Each so manieth operation is refused; 0: none.
    int refusedOf = 0;

    /// What comes behind the first `since` records, at most a thousand, each time at other prices.
    QByteArray page(int since);

    Task<HttpAnswer> send(HttpCall call, HttpLimits limits) override;

  private:
    HttpAnswer answer(const HttpCall& call);
    QByteArray answerToPush(const QByteArray& body) const;

    qint64 price_ = 12'500;
};

}  // namespace zeq::bench

#pragma once

#include <QNetworkRequest>
#include <functional>

#include "app/core/task.h"

namespace zeq {

/// May throw to end the exchange. `continued`: the answer begins where the request's "Range" does.
using TakeBody = std::function<void(const QByteArray& part, bool continued)>;

/// For the whole exchange, or for each time without a byte.
struct HttpLimit {
    milliseconds time;
    bool ofSilence = false;
};

/// One GET. `take` gets the body of a 200 or 206 answer as it comes; the status line of any other answer is
/// returned ("404 Not Found"), empty for these two.
Task<QString> httpGet(const QNetworkRequest& request, HttpLimit limit, const TakeBody& take);

}  // namespace zeq

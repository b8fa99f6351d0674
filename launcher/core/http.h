#pragma once

#include <QNetworkRequest>
#include <functional>

#include "app/core/task.h"

namespace zeq {

/// May throw to end the exchange.
using TakeBody = std::function<void(const QByteArray& part)>;

/// One GET. `take` gets the body of a 200 answer as it comes; the status line of any other answer is returned
/// ("404 Not Found"), empty for 200. The limit counts for the whole exchange.
Task<QString> httpGet(const QNetworkRequest& request, milliseconds limit, const TakeBody& take);

}  // namespace zeq

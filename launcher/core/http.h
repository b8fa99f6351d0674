#pragma once

#include <QNetworkRequest>
#include <functional>

#include "app/core/task.h"

namespace zeq {

/// One GET. `take` gets the body of a 200 answer piece by piece and may throw to end the exchange; the status
/// line of any other answer is returned ("404 Not Found"), empty for 200. The limit counts for the whole
/// exchange.
using TakeBody = std::function<void(const QByteArray& piece)>;
Task<QString> httpGet(const QNetworkRequest& request, milliseconds limit, const TakeBody& take);

}  // namespace zeq

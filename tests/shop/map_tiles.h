#pragma once

#include "tests/shop/http_peer.h"

namespace zeq::shop {

/// A drawn picture of a street map for "/map/16/52213/22930.png"; none: the request is for something else.
std::optional<HttpReply> mapTile(const HttpRequest& request);

}  // namespace zeq::shop

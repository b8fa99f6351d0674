#pragma once

class QWidget;

namespace zeq {

class Host;

/// For the head of the till: money that somebody has to send back by hand, or to look for on the shop's
/// phone. It shows while there is any. A press asks about it, by way of a list where there is more than one.
QWidget* refundPill(const Host& host);

}  // namespace zeq

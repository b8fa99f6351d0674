#pragma once

class QWidget;

namespace zeq {

class Host;

/// For the head of the till: money that somebody has to send back by hand. It shows while any waits, and a
/// press asks about the oldest.
QWidget* refundPill(const Host& host);

}  // namespace zeq

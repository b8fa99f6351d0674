#pragma once

class QWidget;

namespace zeq {

class Host;

/// Keeps hands off the window while a paid sale is filed and kept. It stays when the screen that took the
/// payment goes: whoever signs in meanwhile would put goods into an order that ends with the sale. What is
/// scanned is the next customer's.
void coverWhileKept(const QWidget* screen, Host& host);

}  // namespace zeq

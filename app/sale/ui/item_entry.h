#pragma once

#include "app/catalog/product.h"
#include "app/kit/input/action.h"

namespace zeq {

class Host;
class SellSearch;

/// Puts goods into the register's order, however they were found. What the catalogue lacks may have been
/// entered at another till a moment ago; else it is looked up in the library of common goods.
class ItemEntry {
  public:
    ItemEntry(QWidget* screen, Host& host, SellSearch& search);

    /// `earlier`: pieces that were scanned before.
    void add(const Product& product, int earlier = 0);
    void addById(const QString& productId);
    void lookUp(const QString& code);

  private:
    Task<> take(Product product, int count);
    /// Codes that were scanned meanwhile are asked for after it.
    Task<> askForUnknown();
    /// True: it is in the order now.
    bool takeIfKnown(const QString& code, int pieces);
    Task<> offerFromLibrary(QString code, int pieces);

    QWidget* screen_;
    Host& host_;
    SellSearch& search_;
    /// Each piece of what no product has; those of which the server is being asked.
    QStringList unknown_, asked_;
    Action action_;
    /// Beside a look-up that takes its time.
    Action taking_;
};

}  // namespace zeq

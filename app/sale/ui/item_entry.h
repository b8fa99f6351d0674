#pragma once

#include "app/catalog/product.h"
#include "app/kit/input/action.h"

namespace zeq {

class Host;
class SellSearch;

/// Puts goods into the register's order, however they were found, and looks codes that the catalogue lacks up
/// in the library of common goods.
class ItemEntry {
  public:
    ItemEntry(QWidget* screen, Host& host, SellSearch& search);

    void add(const Product& product);
    void addById(const QString& productId);
    void lookUp(const QString& code);

  private:
    Task<> take(Product product, int count);
    Task<> offerFromLibrary(QString code);

    QWidget* screen_;
    Host& host_;
    SellSearch& search_;
    Action action_;
    /// Beside a look-up that takes its time.
    Action taking_;
};

}  // namespace zeq

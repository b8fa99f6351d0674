#pragma once

#include "app/catalog/product.h"
#include "app/kit/action.h"

namespace zeq {

class Host;
class SellSearch;

/// Puts goods into the order, however they were found: asks for a weight where there is no scale, and looks
/// codes that the catalogue lacks up in the library of common goods.
class ItemEntry {
  public:
    ItemEntry(QWidget* screen, Host& host, SellSearch& search);

    void add(const Product& product);
    void addById(const QString& productId);
    void addByCode(const QString& code);
    void lookUp(const QString& code);
    /// Asks for the weight that a line still waits for: nobody pays for a kilogram that was never weighed.
    /// False: it waits on.
    Task<bool> completeWeight();

  private:
    /// False: no weight was typed that the line could take.
    Task<bool> typeWeight(Product product);
    Task<> askWeight(Product product, std::optional<Thousandths> before);
    Task<> offerFromLibrary(QString code);

    QWidget* screen_;
    Host& host_;
    SellSearch& search_;
    Action action_;
};

}  // namespace zeq

#pragma once

#include <QStringList>

#include "app/catalog/product_list.h"

namespace zeq {

/// The codes that a shop gives its own goods: "20", a number and the check digit. Each call gives the lowest
/// free one of this till.
class InternalBarcodes {
  public:
    /// `first`: where the till's own numbers begin. `taken`: besides those of the products.
    InternalBarcodes(qint64 first, ProductList products, QStringList taken = {})
        : products_(std::move(products)), taken_(std::move(taken)), number_(first) {}
    QString next();

  private:
    ProductList products_;
    QStringList taken_;
    qint64 number_;
};

}  // namespace zeq

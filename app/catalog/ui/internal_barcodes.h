#pragma once

#include <QStringList>

#include "app/catalog/product_list.h"

namespace zeq {

/// The codes that a shop gives its own goods: "20", a number and the check digit. Each call gives the lowest
/// free one.
class InternalBarcodes {
  public:
    /// `taken`: besides those of the products.
    explicit InternalBarcodes(ProductList products, QStringList taken = {})
        : products_(std::move(products)), taken_(std::move(taken)) {}
    QString next();

  private:
    ProductList products_;
    QStringList taken_;
    qint64 number_ = 0;
};

}  // namespace zeq

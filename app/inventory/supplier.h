#pragma once

#include <QString>
#include <vector>

#include "app/catalog/catalog.h"

namespace zeq {

/// A business that the shop buys goods from.
struct Supplier {
    /// Empty: not saved yet.
    QString id;
    QString name;
    QString phone;
    QString email;
    /// The products that name it, by name.
    std::vector<SupplierProduct> products;
    bool active = true;
    bool operator==(const Supplier&) const = default;
};

/// By name, those out of use too.
struct SuppliersQuery : HostQuery<const Live<std::vector<Supplier>>&> {};

}  // namespace zeq

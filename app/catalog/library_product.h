#pragma once

#include <QString>
#include <optional>

#include "app/core/host.h"

namespace zeq {

/// A product that many shops sell.
struct LibraryProduct {
    QString barcode;
    /// Its classification code.
    QString code;
    QString name;
    /// The kind of goods: "Ундаа, ус".
    QString shelf;
    bool operator==(const LibraryProduct&) const = default;
};
struct LibraryProductQuery : HostQuery<std::optional<LibraryProduct>> {
    QString barcode;
};

}  // namespace zeq

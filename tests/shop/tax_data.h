#pragma once

#include "app/sample/taxpayers.h"

namespace zeq::shop {

using sample::NamedCode;

/// A part of the tax service's list of goods and services.
std::span<const NamedCode> classifications();

struct LibraryProduct {
    const char* name;
    const char* shelf;
    const char* code;
};

/// Goods that the shops' common library knows and the café doesn't sell.
std::span<const LibraryProduct> libraryProducts();

}  // namespace zeq::shop

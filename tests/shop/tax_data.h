#pragma once

#include <span>

namespace zeq::shop {

struct NamedCode {
    const char* code;
    const char* name;
};

/// A part of the tax service's list of goods and services.
std::span<const NamedCode> classifications();
/// Organisations by their number; the first is who the sample businesses are.
std::span<const NamedCode> taxpayers();

struct LibraryProduct {
    const char* name;
    const char* shelf;
    const char* code;
};

/// Goods that the shops' common library knows and the café doesn't sell.
std::span<const LibraryProduct> libraryProducts();

}  // namespace zeq::shop

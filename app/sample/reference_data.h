#pragma once

#include <span>

namespace zeq::sample {

// Lists that a shop doesn't make itself; each is a small part of the real one.

struct NamedCode {
    const char* code;
    const char* name;
};

/// Organisations by their number; the first is who the sample businesses are.
std::span<const NamedCode> taxpayers();
/// Kinds of goods and services, as the tax service names them. Those of `starterSets` belong to them.
std::span<const NamedCode> classifications();

struct District {
    const char* code;
    const char* branch;
    const char* subBranch;
};
std::span<const District> districts();

struct LibraryProduct {
    const char* name;
    const char* shelf;
    const char* code;
};
/// Goods that the shops' common library knows and the sample businesses don't sell.
std::span<const LibraryProduct> libraryProducts();

struct StarterCategory {
    const char* name;
    const char* code;
    /// Null: the same name.
    const char* officialName = nullptr;
};
/// What a kind of shop begins with.
struct StarterSet {
    const char* code;
    const char* name;
    const char* englishName;
    std::span<const StarterCategory> categories;
};
std::span<const StarterSet> starterSets();

}  // namespace zeq::sample

#pragma once

#include <span>

namespace zeq::sample {

struct NamedCode {
    const char* code;
    const char* name;
};

/// Organisations by their number; the first is who the sample businesses are.
std::span<const NamedCode> taxpayers();

}  // namespace zeq::sample

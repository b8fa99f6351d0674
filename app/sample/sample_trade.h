/*
 * Declares the suppliers and tags of both sample businesses, which point to categories and
 * products by their names as text, not by id.
 */
#pragma once

#include <vector>

namespace zeq::sample {

struct Supplier {
    const char* name;
    const char* contact;
    const char* phone;
    /// Whose goods it delivers.
    std::vector<const char*> categories;
};
struct Tag {
    const char* name;
    std::vector<const char*> products;
};

const std::vector<Supplier>& sampleSuppliers();
const std::vector<Supplier>& salonSuppliers();
const std::vector<Tag>& sampleTags();
const std::vector<Tag>& salonTags();

}  // namespace zeq::sample

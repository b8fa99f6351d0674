#pragma once

#include <vector>

#include "app/core/json.h"

namespace zeq::sample {

/// served: made to order, without stock or barcode. goods: kept in stock and scanned.
enum class SampleSort { served, goods, service };
enum class SampleTax { vat, vatAndCity, free };

struct SampleProduct {
    const char* name;
    int price;
    /// A service's length.
    int minutes = 0;
};

struct SampleCategory {
    const char* name;
    SampleSort sort;
    /// The tax service's seven digits; empty: the till asks for them by barcode.
    const char* classification;
    /// Where the kitchen's tickets go; empty: nowhere.
    const char* station;
    std::vector<SampleProduct> products;
    const char* unit = "pcs";
    SampleTax tax = SampleTax::vat;
    bool exciseStamp = false;
};

/// What the café makes, sells and offers.
const std::vector<SampleCategory>& sampleCatalog();
const std::vector<SampleCategory>& salonCatalog();

/// Of a category's record: its own code, or the one that the shops' common library has for its goods.
QString classificationOf(const Json& category);

}  // namespace zeq::sample

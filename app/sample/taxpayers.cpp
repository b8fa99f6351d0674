/*
 * Holds one table whose order matters: TaxService takes the first entry as its merchant and the
 * next two as customers.
 */
#include "app/sample/taxpayers.h"

namespace zeq::sample {

// clang-format off
std::span<const NamedCode> taxpayers() {
    static constexpr NamedCode organisations[] = {
        {"37900846788", "Алтан гадас ХХК"}, {"22100345671", "Хөх толбо ХХК"}, {"22100456782", "Цагаан суварга трейд ХХК"},
        {"6112233", "Туулын хөндий ХХК"}, {"5098765", "Богд уул сургууль ТББ"}};
    return organisations;
}
// clang-format on

}  // namespace zeq::sample

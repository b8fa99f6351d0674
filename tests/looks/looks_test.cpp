/*
 * Hands each window that `EveryWindow` walks through to the album, once for every size and half.
 */
#include "tests/looks/album.h"
#include "tests/looks/every_window.h"

namespace zeq {
namespace {

class Looks : public EveryWindow {
  public:
    explicit Looks(QSize size) : EveryWindow(size, 1.5) {}

  private:
    void look(const QString& name) override { album_.look(name, *window_); }

    // The album sets the text scale through the preferences of the test's own till.
    Album album_{theme_, [this](double scale) { preferences_.set({scale, true}); }};
};

class Look : public testing::TestWithParam<std::tuple<QSize, int>> {};

TEST_P(Look, EverythingCanBeRead) {
    const auto [size, half] = GetParam();
    Looks(size).lookAtHalf(half);
}

INSTANTIATE_TEST_SUITE_P(, Look, testing::Combine(testing::ValuesIn(sizesToLookAt()), testing::Values(0, 1)),
                         [](const auto& look) {
                             // Half 0 ends in `_a` and half 1 in `_b`, which keeps the names of
                             // the tests apart.
                             return nameOf(std::get<0>(look.param)) + (std::get<1>(look.param) ? "_b" : "_a");
                         });

}  // namespace
}  // namespace zeq

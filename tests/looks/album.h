#pragma once

#include "app/kit/look/theme.h"
#include "tests/looks/judge.h"

namespace zeq {

/// A window's size, and how large its texts are.
struct Shape {
    QSize size;
    double textScale;
};
/// Those that have shown most faults; with pictures, all of them.
std::vector<Shape> shapesToLookAt();
std::string nameOf(const Shape& shape);

/// Judges windows of one shape. Where ZEQ_PICTURES names a folder, it keeps them there in both themes.
class Album {
  public:
    Album(const Shape& shape, Theme& theme) : shape_(shape), theme_(theme) {}
    void look(QString name, QWidget& window);

  private:
    Shape shape_;
    Theme& theme_;
    Judge judge_;
};

}  // namespace zeq

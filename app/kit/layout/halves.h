#pragma once

#include <QWidget>

namespace zeq {

class Box;

/// Parts of a page beside each other, or one below the other on tall windows and where large texts need the
/// whole width.
class Halves : public QWidget {
    Q_OBJECT
  public:
    /// `leastWidth`: what each needs beside the others, in units.
    explicit Halves(const std::vector<QWidget*>& parts, double leastWidth = 380, QWidget* parent = nullptr);

  private:
    void arrange();

    Box* parts_;
    double leastWidth_;
};

}  // namespace zeq

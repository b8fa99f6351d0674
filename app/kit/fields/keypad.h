#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

/// The side of one key of a pad of 3 by 4.
double keypadKeySize(double width, double height = 1e5, double most = 112);

/// Digits, "Арилгах" and a key that takes the last digit back. It fills its place with square keys. Keys of
/// the keys: "keypad-1", "keypad-clear", "keypad-erase", "number-pad-point".
class Keypad : public PartsControl {
    Q_OBJECT
  public:
    explicit Keypad(const QString& key = {}, QWidget* parent = nullptr);

    void whenTyped(std::function<void(const QString&)> call) { typed_ = std::move(call); }
    void whenErased(std::function<void()> call) { erased_ = std::move(call); }
    void whenCleared(std::function<void()> call) { cleared_ = std::move(call); }
    /// A fifth row with a decimal point, for weights.
    void setPoint(bool hasPoint);
    void setPointEnabled(bool enabled);
    /// The most that a key takes.
    void setMostKey(double side);

    int partCount() const override { return hasPoint_ ? 13 : 12; }
    Part part(int index) const override;
    void pressPart(int index) override;
    std::vector<Cast> partShadows() const override;
    /// The whole column's height when its keys are this high.
    double heightOfKeys(double key) const;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;

  private:
    int rows() const { return hasPoint_ ? 5 : 4; }
    double keySide() const;
    QRectF keyBox(int index) const;
    void paintKey(Canvas& canvas, int index) const;

    std::function<void(const QString&)> typed_;
    std::function<void()> erased_;
    std::function<void()> cleared_;
    bool hasPoint_ = false;
    bool pointEnabled_ = true;
    double mostKey_ = 112;
};

}  // namespace zeq

#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

/// Minus, a value, plus. It reports the wishes; an absent action is a bound that was reached. Its parts' keys
/// end in "-less", "-value" and "-more".
class KitStepper : public PartsControl {
    Q_OBJECT
  public:
    explicit KitStepper(const QString& key, bool compact = false, QWidget* parent = nullptr);

    struct Steps {
        std::function<void()> less = {};
        std::function<void()> more = {};
        /// A press on the value, to type it.
        std::function<void()> value = {};
    };
    void set(const QString& value, Steps steps);
    void setNames(const QString& less, const QString& more);

    int partCount() const override { return 3; }
    Part part(int index) const override;
    /// A finger may come beside a button, and above or below where a row gives the stepper its whole height.
    int partAt(QPointF place) const override;
    void pressPart(int index) override;
    QString accessibleValue() const override { return value_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    void keyPressEvent(QKeyEvent* event) override;
    QRectF surfaceBox() const override;
    double radius() const override { return 14; }

  private:
    double side() const { return compact_ ? 28 : 32; }
    const std::function<void()>& step(int index) const;

    bool compact_;
    QString value_;
    QString less_ = QStringLiteral("Хасах");
    QString more_ = QStringLiteral("Нэмэх");
    Steps steps_;
};

}  // namespace zeq

#pragma once

#include <QLayout>
#include <memory>

namespace zeq {

/// Members side by side that go on below when their row is full. The gap is units, in both directions.
class Wrap : public QLayout {
    Q_OBJECT
  public:
    explicit Wrap(double gap = 8, Qt::Alignment alignment = Qt::AlignLeft, QWidget* parent = nullptr);
    ~Wrap() override;
    Wrap& add(QWidget* widget);

    void addItem(QLayoutItem* item) override;
    int count() const override { return static_cast<int>(items_.size()); }
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    Qt::Orientations expandingDirections() const override { return {}; }
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override { return place({0, 0, width, 0}, false); }
    QSize sizeHint() const override;
    QSize minimumSize() const override;
    void setGeometry(const QRect& box) override;

  private:
    int gap() const;
    /// Gives the height that the members take in the box's width.
    int place(const QRect& box, bool moves) const;

    std::vector<QLayoutItem*> items_;
    double gap_;
    Qt::Alignment alignment_;
};

}  // namespace zeq

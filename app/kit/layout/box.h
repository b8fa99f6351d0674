#pragma once

#include <QBoxLayout>
#include <QWidget>

namespace zeq {

/// A row or column whose gaps and insets are units: it follows the scale of the window that it stands in. Use
/// it in place of QHBoxLayout and QVBoxLayout everywhere.
class Box : public QBoxLayout {
    Q_OBJECT
  public:
    explicit Box(Direction direction, QWidget* parent = nullptr);

    Box& gap(double units);
    Box& insets(double all) { return insets(all, all, all, all); }
    Box& insets(double horizontal, double vertical) {
        return insets(horizontal, vertical, horizontal, vertical);
    }
    Box& insets(double left, double top, double right, double bottom);
    /// A gap of its own between two children.
    Box& space(double units);
    Box& add(QWidget* widget, int stretch = 0, Qt::Alignment alignment = {});
    Box& add(QLayout* layout, int stretch = 0);
    Box& stretch(int factor = 1);

    QSize sizeHint() const override;
    QSize minimumSize() const override;
    int heightForWidth(int width) const override;
    int minimumHeightForWidth(int width) const override;
    bool hasHeightForWidth() const override;
    void setGeometry(const QRect& box) override;

  private:
    void adopt() const;

    double gap_ = 0;
    QMarginsF insets_;
    std::vector<std::pair<QSpacerItem*, double>> spaces_;
    mutable double scale_ = 0;
    mutable double textScale_ = 0;
};

/// Like `setVisible`, and harmless for a widget that doesn't stand in a window yet.
void setShown(QWidget* widget, bool shown);

inline Box* row(QWidget* parent = nullptr) {
    return new Box(QBoxLayout::LeftToRight, parent);
}
inline Box* column(QWidget* parent = nullptr) {
    return new Box(QBoxLayout::TopToBottom, parent);
}

/// A plain widget that only carries a layout.
inline QWidget* holder(QLayout* layout) {
    auto* widget = new QWidget;
    widget->setLayout(layout);
    return widget;
}

}  // namespace zeq

#pragma once

#include <QLayout>
#include <vector>

namespace zeq {

/// The base of layouts whose height follows from their width: it holds the members, its heirs place them.
class UnitLayout : public QLayout {
    Q_OBJECT
  public:
    explicit UnitLayout(QWidget* parent);
    ~UnitLayout() override;

    void addItem(QLayoutItem* item) override;
    int count() const override { return static_cast<int>(items_.size()); }
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    QSize minimumSize() const override;
    void setGeometry(const QRect& box) override;

  protected:
    /// Gives the height that the members take in the box's width; `moves`: and puts them there.
    virtual int place(const QRect& box, bool moves) const = 0;
    /// Those that aren't hidden.
    std::vector<QLayoutItem*> shownItems() const;

  private:
    void adopt() const;

    std::vector<QLayoutItem*> items_;
    mutable double scale_ = 0;
    mutable double textScale_ = 0;
};

}  // namespace zeq

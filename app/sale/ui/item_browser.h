#pragma once

#include "app/catalog/product_list.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/core/task.h"
#include "app/sale/item_shelves.h"

class QScrollArea;

namespace zeq {

class ItemGrid;
class KitSegmentedChoice;
class Label;

/// Everything that is sold, by category, for fingers: a tap takes one.
class ItemBrowser : public QWidget {
    Q_OBJECT
  public:
    ItemBrowser(const Host& host, std::function<void(const Product&)> take, QWidget* parent = nullptr);

    /// What is taken flies there. Null: it doesn't.
    void setCart(QWidget* cart) { cart_ = cart; }

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void refresh();
    Task<> renew();
    void showCategories();
    void showCategory(bool plays);
    void showItems(std::vector<const Product*> items, bool plays);
    void choose(int place);
    void take(int place);
    void arrange();

    const Host& host_;
    std::function<void(const Product&)> take_;
    QPointer<QWidget> cart_;
    ItemShelves shelves_;
    /// Empty: everything.
    QString category_;
    KitSegmentedChoice* categories_;
    ItemGrid* grid_;
    QScrollArea* scroll_;
    Label* empty_;
    /// Something changed since the worker began with the goods.
    bool isOld_ = false;
    Refresh refresh_;
    Flows flows_;
};

}  // namespace zeq

#pragma once

#include "app/catalog/product_list.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/sale/item_shelves.h"

class QScrollArea;

namespace zeq {

class Box;
class DishGrid;
class ItemSearchBox;
class Label;
class RowTile;
class TypedCount;

/// The categories that hold dishes, one below the other. Its keys begin with the prefix:
/// "counter-categories", "counter-category-ID".
class DishCategoryList : public QWidget {
    Q_OBJECT
  public:
    /// `header` stands above the list; null: nothing.
    DishCategoryList(const QString& prefix, const Host& host, QWidget* header = nullptr,
                     QWidget* parent = nullptr);

    void whenChosen(std::function<void(const QString& id)> call) { chosen_ = std::move(call); }
    /// The first category shows as chosen while none has this id. Give the menu the same one.
    void setCategory(const QString& id);

  private:
    void refresh();

    QString prefix_;
    const Host& host_;
    std::function<void(const QString&)> chosen_;
    QString category_;
    Box* rows_;
    std::vector<RowTile*> tiles_;
    Refresh refresh_;
};

/// The dishes of a category below a search; a tap takes one. A long press or a right click marks a dish as
/// sold out, or as sold again. Its keys begin with the prefix: "counter-menu", "counter-dish-ID".
class DishMenu : public QWidget {
    Q_OBJECT
  public:
    DishMenu(const QString& prefix, Host& host, std::function<void(const Product&, int count)> take,
             QWidget* parent = nullptr);

    void setCategory(const QString& id);
    ItemSearchBox* search() const { return search_; }
    /// What was typed isn't the next order's.
    void beginAnew();

  private:
    void arrangeTiles();
    void refresh();
    void take(const QString& id);
    Task<> askForNew(QString code);
    void clearSearch();
    /// Names a dish that is looked for in vain; empty: none was meant.
    QString soldOutText(const QString& text) const;
    Task<> openMenu(int place);

    QString prefix_;
    Host& host_;
    std::function<void(const Product&, int)> take_;
    QString category_;
    ItemShelves shelves_;
    ItemSearchBox* search_;
    TypedCount* count_;
    DishGrid* grid_;
    QScrollArea* scroll_;
    Label* empty_;
    Action menu_{this};
    Action asking_{this};
    /// The code that the server is being asked for, and how many more of it were scanned since.
    QString asked_;
    int more_ = 0;
    Refresh refresh_;
};

}  // namespace zeq

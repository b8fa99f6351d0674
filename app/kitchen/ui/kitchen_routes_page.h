#pragma once

#include "app/catalog/product_list.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/routes_form.h"

namespace zeq {

class ItemSearchBox;
class KitMessageBanner;
class Label;
class SettingsForm;
class StationRow;

/// Which station makes what in this branch: by category, and for single products. Everything is saved at
/// once.
class KitchenRoutesPage : public QWidget {
    Q_OBJECT
  public:
    KitchenRoutesPage(KitchenModule& kitchen, const Host& host, QWidget* parent = nullptr);

  private:
    QWidget* makeCategories();
    QWidget* makeProducts();
    void refresh();
    void refreshCategories();
    void refreshProducts();
    void save();

    /// Those that are stored, with what the person changed.
    std::vector<KitchenRoute> routes() const;
    void put(const KitchenRoute& route);
    void addProduct(const QString& id);

    KitchenModule& kitchen_;
    const Host& host_;
    /// What the person changed.
    std::vector<KitchenRoute> edited_;
    std::vector<StationChoice> stations_;
    bool mayEdit_ = false;

    KitMessageBanner* noPrinters_;
    /// Categories at the top whose dishes go nowhere yet, and one choice for all of them.
    QStringList lacking_;
    StationRow* all_;
    std::unique_ptr<KeyedRows<StationRow>> categories_;
    Label* noCategories_;
    ItemSearchBox* search_;
    Label* noStations_;
    std::unique_ptr<KeyedRows<StationRow>> products_;
    Label* noProducts_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

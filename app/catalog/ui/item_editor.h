#pragma once

#include "app/catalog/library_product.h"
#include "app/catalog/ui/item_edit.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

class InspectorFooter;
class ItemBasics;
class ItemLabels;
class ItemComponents;
class ItemPrices;
class KitButton;
class Label;

enum class ItemEditorFocus { name, price, barcode };

struct ItemEditorStart {
    ItemEditorFocus focus = ItemEditorFocus::name;
    /// For a new item.
    QString code = {};
};

/// Adds an item to the catalogue, or changes or archives one.
class ItemEditor : public QWidget {
    Q_OBJECT
  public:
    /// Null: a new item.
    ItemEditor(const CatalogDesk& desk, const Product* product, const ItemEditorStart& start,
               std::function<void()> close);

    /// The buttons, which stand below the window's content.
    InspectorFooter* footer() const { return footer_; }
    /// From which a new item is filled in; null for others. It stands above the content.
    QWidget* strip() const { return strip_; }

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeStrip();
    void makeFooter();
    void refresh();
    /// Fills a new item in from what many shops sell, with the price left to type.
    void fillFrom(const LibraryProduct& product);
    void takeCode(const QString& code);
    Task<> leave();
    Task<> save();
    Task<> archive();
    void focusProblem();

    ItemEdit item_;
    ItemEditorFocus focus_;
    std::function<void()> close_;
    Refresh refresh_;
    QWidget* strip_ = nullptr;
    Label* filled_ = nullptr;
    Label* blocked_;
    ItemBasics* basics_;
    ItemPrices* prices_;
    ItemComponents* components_;
    Label* labelsTitle_;
    ItemLabels* labels_;
    Label* noLabels_;
    Box* parts_;
    InspectorFooter* footer_;
    KitButton* archive_;
    bool wasShown_ = false;
};

/// Opens the editor of a product, or of a new one when it is null, until it is closed.
Task<> editItem(const QWidget* from, CatalogDesk desk, const Product* product, ItemEditorStart start = {});

}  // namespace zeq

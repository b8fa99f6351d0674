#pragma once

#include "app/catalog/item_draft.h"
#include "app/catalog/library_product.h"
#include "app/catalog/ui/catalog_desk.h"
#include "app/catalog/ui/item_figures.h"
#include "app/kit/forms/record_form.h"

namespace zeq {

class ItemBasics;
class ItemComponents;
class ItemLabels;
class ItemPrices;

enum class ItemFormFocus { name, price, barcode };

struct ItemFormStart {
    ItemFormFocus focus = ItemFormFocus::name;
    /// For a new item: what was scanned, or its name.
    QString code = {};
    ItemKind kind = ItemKind::good;
    QString price = {};
    /// Receipts name it by itself: it isn't made without its classification code.
    bool needsTaxCode = false;
};

/// Adds an item to the catalogue, or changes or archives one. Its parts show the draft and report what a
/// person wishes.
class ItemForm : public FormOf<ItemDraft> {
  public:
    /// Null: a new item.
    ItemForm(const CatalogDesk& desk, const Product* product, const ItemFormStart& start,
             std::function<void()> close);

    // For its parts.
    using FormOf::addToFields;
    using FormOf::bound;
    using FormOf::codeField;
    using FormOf::edited;
    using FormOf::record;
    using FormOf::saveFirst;
    using FormOf::set;
    using FormOf::show;
    using FormOf::textField;
    using FormOf::toggle;
    const CatalogDesk& desk() const { return desk_; }
    /// As it is stored now; null: a new item.
    const Product* stored() const;
    const std::optional<Refusal>& problem() const { return problem_; }
    ItemTaxes taxes() const { return desk_.taxesOf(record().taxCategoryIds); }
    const ItemFigures& figures() const { return figures_; }
    /// What the buyer pays; none: the price can't be read.
    std::optional<Tugriks> tillPrice() const;
    /// Types the price, the cost or the margin, which the others follow.
    void type(void (ItemFigures::*figure)(const QString&, const ItemTaxes&), const QString& text);
    void setKind(ItemKind kind);
    /// What a bundle is made of, which its cost follows.
    void setComponents(std::vector<ItemDraft::Component> components);
    /// What its labels carry from now on.
    void chooseLabelCode(const QString& code);
    void focusPrice();

  protected:
    void refresh() override;
    void problemChanged(const std::optional<Refusal>& problem) override;
    void showEvent(QShowEvent* event) override;

  private:
    ItemDraft present() const;
    void makeParts();
    void makeArchiving();
    QWidget* makeStrip();
    /// Fills a new item in from what many shops sell, with the price left to type.
    void fillFrom(const LibraryProduct& product);
    void takeCode(const QString& code);
    QString costOfParts(const ItemDraft& draft) const;
    void followFigures();
    Task<std::optional<Refusal>> save();
    std::optional<Refusal> archive();

    CatalogDesk desk_;
    ItemFormFocus focus_;
    bool needsTaxCode_;
    /// Empty: a new item.
    QString id_;
    /// A new item as the form opens, and one that is gone meanwhile as it was.
    ItemDraft blank_;
    Product known_;
    ItemFigures figures_;
    /// What 10 000 ₮ are at the till: it tells when the taxes have changed.
    Tugriks taxed_;
    std::optional<Refusal> problem_;
    Label* filled_ = nullptr;
    Label* blocked_;
    ItemBasics* basics_ = nullptr;
    ItemPrices* prices_ = nullptr;
    ItemComponents* components_ = nullptr;
    Label* labelsTitle_ = nullptr;
    ItemLabels* labels_ = nullptr;
    Label* noLabels_ = nullptr;
    KitButton* archive_ = nullptr;
    QWidget* library_ = nullptr;
    bool wasShown_ = false;
};

/// The draft with what many shops sell under this code.
ItemDraft filledFrom(const LibraryProduct& product, ItemDraft draft,
                     const std::vector<ProductCategory>& categories);

/// For whoever is asked for the code of goods without VAT.
inline const QString taxProductCodeSource = QStringLiteral(
    "Код нь татварын албаны НӨАТ-гүй бараа, үйлчилгээний жагсаалтад бий; нягтлан бодогч мэднэ.");
QString itemErrorText(ItemValidationError error);

/// Opens the form of a product, or of a new one when it is null, until it is closed. The id of the one that
/// was made; empty: none was.
Task<QString> editItem(const QWidget* from, CatalogDesk desk, const Product* product,
                       ItemFormStart start = {});

}  // namespace zeq

#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/catalog/ui/item_form.h"

namespace zeq {

/// The item that an editor works on: what is typed, what is wrong with it, and how it is stored. The editor's
/// parts watch it and report what a person wishes.
class ItemEdit : public Watchable {
  public:
    /// Null: a new item.
    ItemEdit(const CatalogDesk& desk, const Product* product, const QString& code);

    const CatalogDesk& desk() const { return desk_; }
    const ItemForm& form() const { return form_; }
    const ItemDraft& draft() const { return form_.draft; }
    ItemTaxes taxes() const { return desk_.taxesOf(form_.draft.taxCategoryIds); }
    /// A new item gets the usual tax, also when the taxes come after the editor was opened.
    void takeDefaultTax();
    /// What another till has changed meanwhile shows, with what was typed here over it.
    void followStored();
    /// What the buyer pays; none: the price can't be read.
    std::optional<Tugriks> tillPrice() const;
    /// The storage that shows for the opening stock; null: there is none.
    const Storage* openingStorage() const;

    /// Changes what a person changed, and forgets what was wrong.
    void change(const std::function<void(ItemForm&)>& change);
    /// Changes what belongs to the editor and not to the item, such as the number of labels.
    void choose(const std::function<void(ItemForm&)>& change);
    /// `change` for what a bundle is made of, which its cost follows.
    void changeComponents(const std::function<void(std::vector<ItemDraft::Component>&)>& change);
    /// `change` for the taxes, which the margin follows.
    void changeTaxes(const std::function<void(QStringList&)>& change);

    /// Whether the stored item lacks something that stands here.
    bool isChanged() const { return isChanged_ || !form_.saved; }
    /// Whether a person changed something that isn't stored yet.
    bool hasEdits() const { return isChanged_; }
    const std::optional<ItemValidationError>& error() const { return error_; }
    bool isOpeningQuantityWrong() const { return isOpeningQuantityWrong_; }
    bool isSaving() const { return isSaving_; }

    struct Outcome {
        bool isSaved = false;
        /// False: something that belongs to it, such as its first stock, wasn't kept.
        bool isComplete = false;
        /// For the person; empty: the fields tell it.
        QString text = {};
    };
    Task<Outcome> save();
    /// Why it can't be archived; empty: it was.
    QString archive();

  private:
    Outcome refuse(const QString& text);
    /// Why the first stock wasn't kept; empty: it was.
    Task<QString> keepOpeningStock(QString storageId, Thousandths quantity);

    CatalogDesk desk_;
    ItemForm form_;
    std::optional<ItemValidationError> error_;
    bool isOpeningQuantityWrong_ = false;
    bool isChanged_ = false;
    bool awaitsTaxes_ = true;
    bool isSaving_ = false;
};

QString itemErrorText(ItemValidationError error);

}  // namespace zeq

#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/box.h"

namespace zeq {

class InspectorFooter;
class KitButton;
class KitIconButton;
class KitTextArea;
class KitTextField;
class Label;
class OptionField;
class RowTile;

/// Adds a category, or changes, moves or archives one.
class CategoryEditor : public QWidget {
    Q_OBJECT
  public:
    /// Null: a new category.
    CategoryEditor(const CatalogDesk& desk, const ProductCategory* category, std::function<void()> close);
    QWidget* footer() const;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    void makeFields();
    void makeFooter();
    void edit(const std::function<void(ProductCategory&)>& change);
    void refresh();
    void refreshParent();
    void refreshOrder(const QString& refusal);
    void refreshFooter(const QString& refusal);

    void save();
    Task<> archive();
    /// Tells what came of an attempt. False: nothing was done.
    bool tell(const std::function<std::optional<CategoryProblem>()>& attempt, const QString& success);

    CatalogDesk desk_;
    ProductCategory category_;
    std::function<void()> close_;
    std::optional<CategoryProblem> problem_;
    Refresh refresh_;
    Label* blocked_;
    KitTextField* name_;
    KitTextArea* description_;
    OptionField* parent_;
    KitTextField* order_;
    KitIconButton* up_;
    KitIconButton* down_;
    RowTile* active_;
    InspectorFooter* footer_;
    KitButton* archive_;
};

Task<> editCategory(const QWidget* from, CatalogDesk desk, const ProductCategory* category);

/// The question before something goes for good.
QString deleteQuestion(const QString& name);

}  // namespace zeq

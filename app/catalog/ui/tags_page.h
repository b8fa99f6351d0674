#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"

namespace zeq {

class KitEmptyState;
class KitIconButton;
class KitListHero;
class KitSearchField;
class RowTile;

/// The words that products are marked with, as tiles, and what carries the chosen one.
class TagsPage : public QWidget {
    Q_OBJECT
  public:
    explicit TagsPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeHead();
    RowTile* makeTile();
    /// Those that the search finds.
    std::vector<Tag> shownTags() const;
    /// Null: none, as on tall layouts.
    const Tag* chosen(const std::vector<Tag>& shown) const;
    void refresh();
    void refreshSide(const Tag* tag, int shown);
    void press(const QString& id);
    /// Null: a new one.
    Task<> edit(std::optional<Tag> tag);

    CatalogDesk desk_;
    KitSearchField* search_;
    KitIconButton* new_;
    QLayout* tiles_;
    QWidget* grid_;
    KitEmptyState* empty_;
    std::vector<RowTile*> shown_;
    QWidget* side_;
    KitIconButton* edit_;
    KitListHero* hero_;
    QString chosen_;
    /// Of each tag's products.
    QHash<QString, int> counts_;
    bool wasShown_ = false;
    Refresh refresh_;
    Action action_;
};

}  // namespace zeq

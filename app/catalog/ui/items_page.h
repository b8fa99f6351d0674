#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

class BatchCard;
class KitButton;
class KitMessageBanner;
struct ItemRow;

/// Everything that the shop sells. Items are found, looked at and edited here, one by one or several at once.
class ItemsPage : public QWidget {
    Q_OBJECT
  public:
    explicit ItemsPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    RecordList makeList();
    void refreshRows();
    void refreshRights();
    void refreshSelection();
    void showTicks();
    void tick(const QString& id);
    /// `code`: with which the new item begins.
    bool makesServices(const QString& code) const;
    Task<> open(const ItemRow* row);
    Task<> editTicked();
    /// For a code that was scanned elsewhere.
    void takeNewItemCode();

    CatalogDesk desk_;
    KitMessageBanner* refusal_;
    QWidget* refusalPlace_;
    KitButton* emptyNew_;
    RecordListPage* list_;
    BatchCard* batch_;
    QSet<QString> ticked_;
    QString newCode_;
    bool mayWrite_ = false;
    Refresh rows_;
    Refresh rights_;
    Refresh details_;
};

}  // namespace zeq

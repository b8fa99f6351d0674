#pragma once

#include "app/kit/layout/surface.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

class Box;
class Label;

struct SideListItem {
    /// Ends the row's key; the list keeps its rows by it.
    QString id;
    QString name;
    QString subtitle = {};
    QString value = {};
    /// The name's first letter, when it isn't given.
    RowMark mark = {};
    Work open = {};
};

/// The titled list of related records beside a record's details. Where it is low, it scrolls and fades at its
/// lower edge.
class KitSideList : public Surface {
    Q_OBJECT
  public:
    /// `bare`: without a card around it.
    KitSideList(const QString& key, const QString& title, const QString& empty = {}, bool bare = false,
                QWidget* parent = nullptr);

    /// `count` replaces the number of items; "" hides it.
    void setItems(const std::vector<SideListItem>& items, std::optional<QString> count = {});
    /// A button beside the title.
    void setAction(QWidget* action);

  private:
    Box* head_;
    Label* count_;
    Label* empty_;
    QBoxLayout* rows_;
    std::vector<RowTile*> tiles_;
};

}  // namespace zeq

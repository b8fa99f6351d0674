#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/kit/input/action.h"

namespace zeq {

class ItemSearchBox;
class KitIconButton;
class RowTile;
class TypedCount;

/// Where goods come into a sale by code or name. A code that nothing has stays in sight until something else
/// is typed, and is named from then on.
class SellSearch : public QWidget {
    Q_OBJECT
  public:
    struct Hooks {
        std::function<void(const QString& productId)> chosen;
        std::function<void(const QString& code)> unknown;
        /// Shows or hides the items.
        Work toggleItems;
        /// Makes a new item of the unknown code.
        Work addItem;
    };
    SellSearch(const Host& host, Hooks work, QWidget* parent = nullptr);

    void focusField();
    /// For another product: what was typed is given up.
    void focusAnew();
    /// Keys that came elsewhere. False: it's no text.
    bool typeOn(const QKeyEvent& event);
    /// After something was taken: gives the count that was typed before it, and is ready for the next.
    int take();
    /// Somebody has gone on, by keys or by finger: a code that stands here is named.
    void leaveUnknown();
    /// Puts it back.
    void keepUnknown(const QString& code);
    /// Whether the person may put a new item into the catalogue here.
    bool mayAddItem() const;
    QString unknownCode() const;
    void setItemsShown(bool shown);

  private:
    void showUnknown();

    const Host& host_;
    ItemSearchBox* field_;
    TypedCount* count_;
    KitIconButton* toggle_;
    KitIconButton* addItem_;
    RowTile* unknown_;
    Refresh prices_;
};

}  // namespace zeq

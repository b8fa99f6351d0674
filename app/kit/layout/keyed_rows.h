#pragma once

#include <QStringList>
#include <map>

#include "app/kit/layout/box.h"

namespace zeq {

/// The widgets of a column or row, one for each key. They stay while their keys do, and with them focus,
/// caret and motions.
template <class Widget>
class KeyedRows {
  public:
    /// They stand first in the box; what else it holds stays behind them.
    explicit KeyedRows(Box* box) : box_(box) {}

    /// Brings the box to these keys in this order.
    template <class Make>
    void set(const QStringList& keys, Make make) {
        std::map<QString, Widget*> shown;
        int place = 0;
        for (const QString& key : keys) {
            const auto known = widgets_.extract(key);
            Widget* widget = known ? known.mapped() : make(key);
            if (box_->indexOf(widget) != place) {
                box_->removeWidget(widget);
                box_->insertWidget(place, widget);
            }
            shown[key] = widget;
            ++place;
        }
        for (const auto& [key, widget] : widgets_) {
            box_->removeWidget(widget);
            widget->hide();
            widget->deleteLater();
        }
        widgets_ = std::move(shown);
    }
    Widget* at(const QString& key) const { return widgets_.at(key); }
    bool isEmpty() const { return widgets_.empty(); }

  private:
    Box* box_;
    std::map<QString, Widget*> widgets_;
};

}  // namespace zeq

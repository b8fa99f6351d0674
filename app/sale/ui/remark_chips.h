#pragma once

#include "app/kit/input/action.h"
#include "app/sale/sale.h"

namespace zeq {

class KitButton;
class KitToggleChip;

/// What guests ask for most, for one line of the order: a press holds for one piece, the next one for two.
/// The keys begin with the prefix: "table-note-0".
class RemarkChips : public QWidget {
    Q_OBJECT
  public:
    /// `line`: the one that is meant; null: none. `edit` offers to write anything else. `first` stands before
    /// them, if there is one.
    RemarkChips(const QString& prefix, const QStringList& remarks, SaleOrderController& order,
                std::function<const OrderLine*()> line, bool edit, QWidget* first = nullptr);

  private:
    void refresh();
    void press(const QString& remark);
    Task<> write();

    SaleOrderController& order_;
    std::function<const OrderLine*()> line_;
    std::vector<std::pair<KitToggleChip*, QString>> chips_;
    KitButton* edit_ = nullptr;
    Refresh refresh_;
};

}  // namespace zeq

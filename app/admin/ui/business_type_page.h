#pragma once

#include <QWidget>
#include <map>
#include <set>

#include "app/admin/branch_office.h"

namespace zeq {

class RowTile;
class SettingsForm;

/// The ways in which this till's branch sells; the sale screen offers them.
class BusinessTypePage : public QWidget {
    Q_OBJECT
  public:
    BusinessTypePage(BranchOffice& office, const Host& host, QWidget* parent = nullptr);

  private:
    std::set<SaleMode> stored() const;
    std::set<SaleMode> shown() const;
    /// Why the mode can't be switched; empty: it can.
    QString barrierOf(SaleMode mode) const;
    void toggle(SaleMode mode, bool on);
    void refresh();
    void save();

    BranchOffice& office_;
    const Host& host_;
    /// What was switched here, over what is stored: a colleague may change the others meanwhile.
    std::map<SaleMode, bool> switched_;
    std::map<SaleMode, RowTile*> tiles_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

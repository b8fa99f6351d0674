#pragma once

#include <QWidget>
#include <map>
#include <set>

#include "app/admin/branch_office.h"
#include "app/kit/forms/record_edits.h"

namespace zeq {

class RowTile;
class SettingsForm;

/// The ways in which this till's branch sells; the sale screen offers them.
class BusinessTypePage : public QWidget {
    Q_OBJECT
  public:
    /// `saved`: called behind each save, for what the new ways need elsewhere.
    BusinessTypePage(BranchOffice& office, const Host& host,
                     std::function<void(const QWidget* from)> saved = {}, QWidget* parent = nullptr);

  private:
    struct Form {
        std::set<SaleMode> modes;
    };
    std::set<SaleMode> stored() const;
    /// Why the mode can't be switched; empty: it can.
    QString barrierOf(SaleMode mode) const;
    void toggle(SaleMode mode, bool on);
    void refresh();
    void save();

    BranchOffice& office_;
    const Host& host_;
    std::function<void(const QWidget*)> saved_;
    RecordEdits<Form> edits_{[this] { return Form{stored()}; }};
    std::map<SaleMode, RowTile*> tiles_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

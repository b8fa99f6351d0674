#pragma once

#include <QWidget>

#include "app/admin/branch_office.h"
#include "app/kit/forms/record_edits.h"

namespace zeq {

class KitTextField;
class RowTile;
class SettingsForm;

/// The rules that all tills of the branch sell by.
class PoliciesPage : public QWidget {
    Q_OBJECT
  public:
    PoliciesPage(BranchOffice& office, const Host& host, QWidget* parent = nullptr);

  private:
    const BranchPolicies& stored() const;
    void refresh();
    void edited();
    void save();

    BranchOffice& office_;
    const Host& host_;
    RecordEdits<BranchPolicies> policies_;
    /// As typed; none: the person left it as it is.
    std::optional<QString> discountText_;
    RowTile* stockRows_[2];
    KitTextField* discount_;
    RowTile* reason_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

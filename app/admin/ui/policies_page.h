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
    /// As they stand on the page.
    struct Form {
        StockPolicy stock;
        QString discount;
        bool voidNeedsReason;
    };
    const BranchPolicies& stored() const;
    template <class Value>
    void edit(Value Form::*member, std::type_identity_t<Value> value);
    void refresh();
    void save();

    BranchOffice& office_;
    const Host& host_;
    RecordEdits<Form> edits_;
    RowTile* stockRows_[2];
    KitTextField* discount_;
    RowTile* reason_;
    QWidget* voids_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

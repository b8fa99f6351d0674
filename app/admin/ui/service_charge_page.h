#pragma once

#include <QWidget>

#include "app/admin/branch_office.h"

namespace zeq {

class KitDropdownField;
class KitTextField;
class Label;
class RowTile;
class SettingsForm;

/// What the branch adds to the bills of its tables, and the service that stands for it on e-receipts.
class ServiceChargePage : public QWidget {
    Q_OBJECT
  public:
    ServiceChargePage(BranchOffice& office, const Host& host, QWidget* parent = nullptr);

  private:
    const BranchPolicies& stored() const;
    void refresh();
    void refreshItems();
    void edited();
    void save();
    bool isOn() const { return wantedOn_.value_or(stored().serviceCharge > BasisPoints()); }
    QString itemId() const {
        return wantedItem_.value_or(stored().serviceChargeProductId.value_or(QString()));
    }
    bool isChanged() const;
    /// None: what was typed can't be charged.
    std::optional<BasisPoints> charge() const;

    BranchOffice& office_;
    const Host& host_;
    /// What the person changed; none: it stays as it is.
    std::optional<bool> wantedOn_;
    std::optional<QString> percentText_;
    std::optional<QString> wantedItem_;
    QStringList itemIds_;
    RowTile* off_;
    RowTile* on_;
    KitTextField* percent_;
    KitDropdownField* item_;
    Label* itemNote_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

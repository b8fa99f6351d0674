#pragma once

#include <QWidget>

#include "app/admin/branch_office.h"
#include "app/kit/forms/record_edits.h"

namespace zeq {

class KitButton;
class KitDropdownField;
class KitTextField;
class Label;
class RowTile;
class SettingsForm;
struct Product;

/// The catalogue's way to the services that can stand for the charge.
struct ServiceGoods {
    /// Opens the form of a service, or of a new one when `id` is empty. The id of the one that was made;
    /// empty: none was.
    std::function<Task<QString>(const QWidget* from, QString id)> open;
    /// Why no receipt that names it can be filed; none: they can.
    std::function<std::optional<QString>(const Product& service)> filingProblem;
};

/// What the branch adds to the bills of its tables, and the service that stands for it on e-receipts.
class ServiceChargePage : public QWidget {
    Q_OBJECT
  public:
    ServiceChargePage(BranchOffice& office, const Host& host, ServiceGoods goods, QWidget* parent = nullptr);

  private:
    /// As it stands on the page.
    struct Form {
        bool isOn;
        QString percent;
        QString itemId;
    };
    const BranchPolicies& stored() const;
    template <class Value>
    void edit(Value Form::*member, std::type_identity_t<Value> value);
    void refresh();
    void refreshItems(const QString& chosenId);
    Task<> openItem();
    void save();
    bool isChanged() const;

    BranchOffice& office_;
    const Host& host_;
    ServiceGoods goods_;
    RecordEdits<Form> edits_;
    QStringList itemIds_;
    RowTile* off_;
    RowTile* on_;
    KitTextField* percent_;
    KitDropdownField* item_;
    Label* itemNote_;
    /// Makes a service, or leads to what the chosen one lacks.
    KitButton* openItem_;
    QString problem_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq

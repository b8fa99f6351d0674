#pragma once

#include "app/kit/forms/inspector_form.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/tables/list_column.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class DataTableView;
class FactList;
class KitDropdownField;
class KitMessageBanner;
class KitSegmentedChoice;
class KitTextField;

/// What points one member has, every entry, and the way to correct them by hand.
class MemberPoints : public InspectorSection {
    Q_OBJECT
  public:
    MemberPoints(const MembersDesk& desk, const QString& memberId);

  private:
    QWidget* makeForm();
    std::vector<ListColumn> columns();
    bool canReverse(const PointsEntry& entry) const;
    void openForm(bool isOpen);
    void refresh();
    void record();
    void show(LoyaltyFailure failure);

    MembersDesk desk_;
    QString memberId_;
    std::vector<PointsEntry> entries_;
    bool isOpen_ = false;
    /// 1: more, -1: fewer, 0: not said yet.
    int direction_ = 0;
    /// A place in the programme's reasons; -1: none.
    int reason_ = -1;
    FactList* balance_;
    KitButton* adjust_;
    KitMessageBanner* notice_;
    KitSegmentedChoice* way_;
    AmountField* points_;
    KitDropdownField* reasons_;
    KitTextField* note_;
    KitButton* record_;
    QWidget* form_;
    DataTableView* history_;
    Unsaved unsaved_{*this};
    Refresh refresh_;
};

}  // namespace zeq

#pragma once

#include "app/kit/forms/record_edits.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/layout/box.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class KitButton;
class Label;
class RowTile;

/// Whether one member may buy on credit, and up to which debt. A level fixes it for its members.
class CreditTerms : public QWidget {
    Q_OBJECT
  public:
    CreditTerms(const MembersDesk& desk, const MemberProfile& member);

  private:
    QString lock(const MemberProfile& member) const;
    void refresh();
    Task<> save();

    MembersDesk desk_;
    QString id_;
    RecordEdits<MemberProfile> terms_;
    RowTile* enabled_;
    AmountField* limit_;
    KitButton* save_;
    Label* reason_;
    Unsaved unsaved_{*this};
    Refresh refresh_;
};

}  // namespace zeq

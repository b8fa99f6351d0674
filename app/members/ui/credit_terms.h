#pragma once

#include "app/kit/forms/record_edits.h"
#include "app/kit/layout/box.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class Label;
class RowTile;

/// Whether one member may buy on credit, and up to which debt. A level fixes it for its members. The member's
/// form saves it with what else stands there.
class CreditTerms : public QWidget {
    Q_OBJECT
  public:
    CreditTerms(const MembersDesk& desk, const MemberProfile& member);
    Task<std::optional<Refusal>> save();

  signals:
    void edited();

  private:
    void allow(bool mayOwe);
    QString lock(const MemberProfile& member) const;
    void refresh();

    MembersDesk desk_;
    QString id_;
    RecordEdits<MemberProfile> terms_;
    RowTile* enabled_;
    AmountField* limit_;
    Label* note_;
    Refresh refresh_;
};

}  // namespace zeq

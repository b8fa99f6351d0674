#pragma once

#include "app/kit/box.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class InspectorFooter;
class KitTextField;
class Label;
class RowTile;

/// Adds or changes a level of members.
class TierEditor : public QWidget {
    Q_OBJECT
  public:
    TierEditor(const MembersDesk& desk, const MemberTier& tier, std::function<void()> close);
    QWidget* footer() const;

  private:
    bool isNew() const { return tier_.id.isEmpty(); }
    RowTile* makeSwitch(const QString& key, const QString& title, const QString& text,
                        bool MemberTier::*flag);
    void refresh();
    void save();

    MembersDesk desk_;
    MemberTier tier_;
    std::function<void()> close_;
    std::optional<TierProblem> problem_;
    KitTextField* name_;
    Label* reason_;
    RowTile* points_;
    RowTile* loan_;
    AmountField* limit_;
    RowTile* active_;
    InspectorFooter* footer_;
    Refresh refresh_;
};

Task<> editTier(const QWidget* from, MembersDesk desk, MemberTier tier);

}  // namespace zeq

#pragma once

#include "app/kit/box.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class FactList;
class InspectorFooter;
class KitButton;
class KitDropdownField;
class KitMessageBanner;
class KitTextField;
class RowTile;

/// Adds a member, or changes or deletes one; below an existing one stands what the member owes.
class MemberEditor : public QWidget {
    Q_OBJECT
  public:
    /// Without an id: a new member.
    MemberEditor(const MembersDesk& desk, const MemberProfile& member, std::function<void()> close);
    QWidget* footer() const;

  private:
    bool isNew() const { return draft_.id.isEmpty(); }
    QWidget* makeBasics();
    QWidget* makeLevel();
    void makeFooter();
    void edit(const std::function<void(MemberDraft&)>& change);
    void refresh();
    void refreshTiers();
    void save(bool anyway);
    Task<> remove();

    MembersDesk desk_;
    MemberDraft draft_;
    std::function<void()> close_;
    bool hasConsent_ = false;
    bool owes_ = false;
    MemberSaveOutcome outcome_;
    std::vector<MemberTier> offered_;
    KitMessageBanner* banner_;
    KitTextField* name_;
    RowTile* consent_;
    KitDropdownField* tier_;
    FactList* tierFacts_;
    InspectorFooter* footer_;
    KitButton* delete_;
    Refresh refresh_;
};

Task<> editMember(const QWidget* from, MembersDesk desk, MemberProfile member);

}  // namespace zeq

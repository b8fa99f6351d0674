#pragma once

#include <QWidget>

#include "app/members/ui/members_desk.h"

namespace zeq {

class KitMessageBanner;
class RecordListPage;
struct RecordList;

/// The business's members: found by name, phone or level, looked at, and opened for editing.
class MembersPage : public QWidget {
    Q_OBJECT
  public:
    explicit MembersPage(const MembersDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    RecordList makeList();
    std::vector<QWidget*> details(const MemberProfile& member) const;
    void refresh();

    MembersDesk desk_;
    KitMessageBanner* problem_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

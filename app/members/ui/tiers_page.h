#pragma once

#include <QWidget>

#include "app/members/ui/members_desk.h"

namespace zeq {

class RecordListPage;
struct RecordList;

/// The levels of members, with what each gives and how many are on it.
class TiersPage : public QWidget {
    Q_OBJECT
  public:
    explicit TiersPage(const MembersDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    void refresh();

    MembersDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

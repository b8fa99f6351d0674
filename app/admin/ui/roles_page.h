#pragma once

#include "app/admin/ui/staff_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// What people may do here, by their part in the business.
class RolesPage : public QWidget {
    Q_OBJECT
  public:
    explicit RolesPage(StaffDesk desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    void refresh();

    StaffDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

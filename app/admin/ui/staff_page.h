/*
 * Shows the staff as a list read through desk_, which is declared first because list_ is built
 * from it during construction.
 */
#pragma once

#include "app/admin/ui/staff_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// Who works here.
class StaffPage : public QWidget {
    Q_OBJECT
  public:
    explicit StaffPage(StaffDesk desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<ListColumn> columns() const;
    void refresh();

    StaffDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

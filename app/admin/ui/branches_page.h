/*
 * Declares the branch table's widget, which keeps the office and the host by reference, so both
 * must outlive it.
 */
#pragma once

#include "app/admin/branch_office.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// The business's branches.
class BranchesPage : public QWidget {
    Q_OBJECT
  public:
    BranchesPage(BranchOffice& office, const Host& host, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    void refresh();

    BranchOffice& office_;
    const Host& host_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq

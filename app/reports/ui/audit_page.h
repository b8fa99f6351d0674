#pragma once

#include "app/kit/tables/record_list_page.h"
#include "app/reports/audit_log.h"

namespace zeq {

class KitMessageBanner;

/// Who changed settings, acted as an owner or was refused.
class AuditLogPage : public QWidget {
  public:
    AuditLogPage(AuditLog& log, const Host& host, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    RecordList makeList();
    void refresh();
    void retry();

    AuditLog& log_;
    const Host& host_;
    KitMessageBanner* notice_;
    KitMessageBanner* refusal_;
    RecordListPage* list_;
    Alarm again_;
    Refresh refresh_;
};

}  // namespace zeq

#pragma once

#include "app/core/observable.h"
#include "app/kit/marks/pill.h"
#include "app/sync/sync_view.h"

namespace zeq {

class Till;

/// All that is said of how the till stands with its server. `refusals`: for the details.
SyncView syncViewOf(Till& till, const std::vector<RefusedOperation>& refusals = {});
/// Refreshes whenever that changes.
void watchSync(Refresh& refresh, Till& till);

/// The header's words on how the till stands with its server, and the details that they open.
class SyncStatus : public QObject {
    Q_OBJECT
  public:
    explicit SyncStatus(Till& till, QObject* parent = nullptr);

    /// From the right end: how it stands, and what needs care. The second hides itself.
    std::vector<QWidget*> pills() const { return {status_, care_}; }

  private:
    void refresh();
    Task<> openDetails();

    Till& till_;
    Pill* status_;
    Pill* care_;
    Refresh refresh_;
};

}  // namespace zeq

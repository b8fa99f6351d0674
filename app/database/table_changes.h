#pragma once

#include "app/core/observable.h"
#include "app/database/database.h"

namespace zeq {

/// Tells of each commit that touched one of its tables: for whoever asks for a day, a page or one record of
/// what grows, and asks again then.
class TableChanges : public Watchable {
  public:
    TableChanges(Database& database, TableSet tables)
        : commits_(database.watchCommits([this, tables](TableSet changed) {
              if ((changed & tables).any()) tellChanged();
          })) {}

  private:
    Watch commits_;
};

}  // namespace zeq

#pragma once

#include <memory>

#include "app/core/device_file.h"
#include "app/core/task.h"
#include "app/counts/stock_count.h"

namespace zeq {

/// The count that this till shares, in a file of its own, so that it survives a restart. Only the file's
/// owner can read it: it holds the key to join.
class HostedCountStore {
  public:
    explicit HostedCountStore(const QString& folder);

    /// Null: there is none, or the file can't be read.
    std::shared_ptr<const StockCount> load() const;
    /// On another thread: ten thousand entries are two megabytes. Null: there is none any more.
    Task<> save(std::shared_ptr<const StockCount> count) const;

  private:
    DeviceFile file_;
};

}  // namespace zeq

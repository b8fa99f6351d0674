#include "app/counts/hosted_count_store.h"

#include "app/core/data_folder.h"
#include "app/core/literals.h"
#include "app/core/workers.h"

namespace zeq {

HostedCountStore::HostedCountStore(const QString& folder)
    : file_(folder + u"/zeq_hosted_count.json"_s, DeviceFile::Readers::owner) {}

std::shared_ptr<const StockCount> HostedCountStore::load() const {
    const auto json = file_.readJson();
    auto count = json ? StockCount::fromJson(*json) : std::nullopt;
    return count ? std::make_shared<const StockCount>(std::move(*count)) : nullptr;
}

Task<> HostedCountStore::save(std::shared_ptr<const StockCount> count) const {
    if (!count) co_return file_.remove();
    const auto write = [file = file_, count] {
        if (count->lines.empty())
            // A new count. What may be left of a damaged one is set aside.
            file.writeJson(count->toJson());
        else
            file.write(jsonBytes(count->toJson()));
    };
    // What stays in memory is the main thread's alone.
    if (isInMemory(file_.path())) co_return write();
    co_await onWorker(write);
}

}  // namespace zeq

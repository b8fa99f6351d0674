/*
 * Puts an exception into the outbox as an app_error operation, unless the recent reports speak
 * against it. Its type name becomes the code and its redacted, shortened description the message.
 * The look at earlier reports and the enqueueing share one transaction, so the decision and the
 * new row belong together.
 */
#include "app/database/error_reports.h"

#include <algorithm>

#include "app/core/error.h"
#include "app/core/redaction.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

constexpr size_t reportLimit = 10;
constexpr auto window = 10min;

// The limit counts app_error rows of the last ten minutes whatever their state, so sent ones
// count, too. Two reports are the same when code and message agree after redaction and cutting;
// another stack or severity makes no difference.
bool mayReport(Database& database, Instant time, const Json& report) {
    const auto earlier = database.all<OutboxRecordRow>(
        "WHERE operation_type = 'app_error' AND occurred_at > ?", time - window);
    if (earlier.size() >= reportLimit) return false;
    return std::none_of(earlier.begin(), earlier.end(), [&](const OutboxRecordRow& row) {
        const Json sent = Json::parse(row.payload.toStdString());
        return sent.at("code") == report.at("code") && sent.at("message") == report.at("message");
    });
}

}  // namespace

bool recordAppError(Database& database, std::exception_ptr error, const QString& stack,
                    const QString& severity) {
    try {
        const Instant time = now();
        const QString code = typeNameOf(error);
        const QString message = truncated(redacted(describe(error)), 2000);
        Json report;
        report["severity"] = severity;
        report["code"] = code;
        report["message"] = message.isEmpty() ? code : message;
        report["context"]["app_version"] = ZEQ_VERSION;
        if (!stack.isEmpty()) report["context"]["stack"] = truncated(redacted(stack), 4000);
        return database.transaction([&] {
            if (!mayReport(database, time, report)) return false;
            enqueueOutboxOperation(database, {u"app_error"_s, time, report});
            return true;
        });
    } catch (...) {
        // A report that fails must not become the next error to report.
        return false;
    }
}

}  // namespace zeq

/*
 * Writes the start and the end of each check to a small text log, and builds the failure for a
 * check that ran out of time. A start without an end shows which check was running when the
 * program stopped.
 */
#include "app/checkout/pay_steps.h"

#include <QFile>

#include "app/core/data_folder.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr qint64 longestLog = 65'536;

/// What the clock on the wall shows.
QString wallClockText() {
    return isoText(now() + 8h).chopped(1);
}

}  // namespace

PayStepTimeout::PayStepTimeout(QString check)
    : Failure(FailureKind::state, u"check before a payment"_s, u"no answer in time"_s),
      check_(std::move(check)) {}

PaySteps::PaySteps(const QString& dataFolder) : path_(dataFolder + u"/pay_steps.log"_s) {}

void PaySteps::append(const QString& text) const {
    if (isInMemory(path_)) return;
    QFile log(path_);
    // The size is looked at before writing, so the log may pass the limit by one entry before the
    // next one empties it.
    const auto mode = log.size() > longestLog ? QIODevice::Truncate : QIODevice::Append;
    if (log.open(QIODevice::WriteOnly | mode)) log.write((wallClockText() + u' ' + text + u'\n').toUtf8());
}

Instant PaySteps::startStep(const QString& name) const {
    append(name + u" start"_s);
    return now();
}

void PaySteps::endStep(const QString& name, Instant started, bool answered, std::exception_ptr error) const {
    const QString took = QString::number((now() - started).count()) + u"ms"_s;
    // An error goes before `answered`. The entry is written before PaySteps::run turns to a
    // fallback, so FAILED or TIMEOUT doesn't mean that the payment ended.
    if (error) {
        append(name + u" FAILED "_s + typeNameOf(error));
    } else {
        append(name + (answered ? u" ok "_s : u" TIMEOUT after "_s) + took);
    }
}

}  // namespace zeq

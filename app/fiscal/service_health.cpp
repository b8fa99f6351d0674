/*
 * Asks the local tax service how it stands, probes the hosts it sends to, and turns both into one
 * FiscalHealth. refreshInfo() publishes the service's answer in health_ and, when the last probe
 * is over 10 minutes old, starts refreshCheck() beside it, which judges the latest answer again
 * with the new probe. check_ is kept while the service is silent and goes into the next result.
 * Constructing a ServiceStatus asks nothing: the first refresh starts the rounds, and each round
 * sets the alarm for the next.
 */
#include "app/fiscal/service_health.h"

#include <QStorageInfo>
#include <QTcpSocket>

#include "app/core/elapsed.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr quint16 port = 443;
// One GiB, the unit in which freeSpaceText() counts: one byte less already shows there as 0.9.
constexpr qint64 leastDisk = 1'073'741'824;

Task<bool> answerOf(Pending<bool> answer) {
    co_return co_await answer;
}

Task<bool> canConnect(QString host) {
    const Pending<bool> answer;
    QTcpSocket socket;
    QObject::connect(&socket, &QTcpSocket::connected, &socket, [answer] { answer.give(true); });
    QObject::connect(&socket, &QTcpSocket::errorOccurred, &socket, [answer] { answer.give(false); });
    // Comes after both connects, so that neither outcome can be missed. The socket lives in this
    // coroutine and closes when it ends.
    socket.connectToHost(host, port);
    co_return co_await withLimit(answerOf(answer), 5s, false);
}

}  // namespace

Task<TaxServiceCheck> checkTaxService(QStringList hosts, QString folder) {
    std::vector<Task<bool>> attempts;
    for (const QString& host : hosts)
        attempts.push_back(canConnect(host));
    const std::vector<bool> answers = co_await together(std::move(attempts));
    TaxServiceCheck check;
    for (qsizetype i = 0; i < hosts.size(); ++i) {
        // Answers are matched to hosts by position, so the attempts must stay in the order of the
        // list.
        if (!answers[size_t(i)]) check.unreachableHosts << hosts[i];
    }
    const QString place = folder.trimmed();
    const QStorageInfo disk(place);
    if (!place.isEmpty() && disk.isValid() && disk.isReady()) check.freeDiskBytes = disk.bytesAvailable();
    co_return check;
}

FiscalHealth evaluateFiscalHealth(const PosApiInfo& info, const QString& merchantTin, Instant now,
                                  const std::optional<TaxServiceCheck>& check) {
    using enum FiscalWarning;
    FiscalHealth health{now, info, {}, {}, merchantTin, check};
    const auto warn = [&](FiscalWarning warning) { health.warnings.push_back(warning); };
    if (info.lastSentAt) {
        const auto silent = now - *info.lastSentAt;
        // The longest silence is tested first, so that one warning comes out: 50 hours give
        // sendDeadlineNear and not notSentForADay as well.
        if (silent >= 72h)
            warn(sendDeadlinePassed);
        else if (silent >= 48h)
            warn(sendDeadlineNear);
        else if (silent >= 24h)
            warn(notSentForADay);
    }
    // 0 left is exhausted, 99 is low, 100 is neither. A count that the service didn't tell gives
    // no warning.
    if (info.lotteriesLeft) {
        if (*info.lotteriesLeft < 1)
            warn(lotteriesExhausted);
        else if (*info.lotteriesLeft < 100)
            warn(lotteriesLow);
    }
    if (check) {
        if (!check->unreachableHosts.isEmpty()) warn(taxAuthorityUnreachable);
        if (check->freeDiskBytes && *check->freeDiskBytes < leastDisk) warn(diskLow);
    }
    if (!info.merchantByTin(merchantTin)) health.block = FiscalServiceBlock::merchantNotRegistered;
    return health;
}

ServiceStatus::ServiceStatus(PosApiClient& service, std::function<QString()> merchantTin,
                             const TaxServicePlace& place)
    : service_(service),
      merchantTin_(std::move(merchantTin)),
      hosts_(place.authorityHosts),
      start_(place.start) {}

Task<> ServiceStatus::refreshInfo() {
    // Set before the first way out, so that the rounds go on without a merchant number and after a
    // failure.
    next_.set(1min, [this] { refresh(); });
    const QString merchant = merchantTin_();
    if (merchant.isEmpty()) {
        health_.set({});
        co_return;
    }
    std::optional<FiscalServiceBlock> block;
    try {
        const PosApiInfo info = co_await service_.info();
        health_.set(evaluateFiscalHealth(info, merchant, now(), check_));
        if (!checkedAt_ || hasPassed(10min, *checkedAt_)) flows_.start(refreshCheck(info.workDirectory));
    } catch (const PosApiFailure& failure) {
        block = failure.reason() == PosApiFailureKind::notRunning ? FiscalServiceBlock::notRunning
                                                                  : FiscalServiceBlock::notActivated;
    }
    if (block) health_.set(FiscalHealth{now(), {}, block, {}, merchant, check_});
}

Task<> ServiceStatus::refreshCheck(QString folder) {
    // A second call during a running probe ends here; the first one clears the flag.
    if (std::exchange(isChecking_, true)) co_return;
    check_ = co_await checkTaxService(hosts_, std::move(folder));
    checkedAt_ = now();
    isChecking_ = false;
    // Read after the wait, because refreshInfo() may have replaced it. The time stays that of the
    // info, not of the probe.
    const auto& shown = *health_;
    if (shown && shown->info)
        health_.set(evaluateFiscalHealth(*shown->info, shown->merchantTin, shown->time, check_));
}

bool ServiceStatus::mayStart() const {
    return start_ && *health_ && (*health_)->block == FiscalServiceBlock::notRunning;
}

Task<> ServiceStatus::start() {
    start_();
    // Ten rounds of 2 seconds at most, plus the time of asking. mayStart() turns false as soon as
    // the service answers in some way, be it as not activated.
    for (int tries = 0; tries < 10 && mayStart(); ++tries) {
        co_await pause(2s);
        co_await refreshInfo();
    }
}

Task<ServiceStatus::SendingResult> ServiceStatus::sendDataNow() {
    if (merchantTin_().isEmpty()) {
        co_return SendingResult{Sending::nothingToDo, u"Илгээсэнгүй: дэлгүүрийн ТТД тохируулаагүй байна."_s};
    }
    SendingResult result{Sending::sent, {}};
    try {
        co_await service_.sendData();
    } catch (const PosApiFailure& failure) {
        const bool isRefusal = failure.reason() == PosApiFailureKind::rejected;
        result = {Sending::failed, isRefusal ? u"И-баримт програм илгээсэнгүй: "_s + failure.text()
                                             : fiscalFailureText(failure)};
    }
    // Asked after a failure too. It stands outside the handler because a catch block can't contain
    // co_await.
    co_await refreshInfo();
    co_return result;
}

}  // namespace zeq

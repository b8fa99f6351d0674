#pragma once

#include "app/fiscal/pos_api_client.h"

namespace zeq {

enum class FiscalWarning {
    sendDeadlinePassed,
    sendDeadlineNear,
    notSentForADay,
    lotteriesExhausted,
    lotteriesLow,
    taxAuthorityUnreachable,
    diskLow,
};
enum class FiscalServiceBlock { merchantNotRegistered, notActivated, notRunning };

/// What the PC itself can tell: whether the tax authority answers, and the room on the service's disk.
struct TaxServiceCheck {
    QStringList unreachableHosts;
    /// None: not readable.
    std::optional<qint64> freeDiskBytes;
    bool operator==(const TaxServiceCheck&) const = default;
};
/// Asks all hosts at once, 5 seconds at most. `folder`: where the service works; empty: unknown.
Task<TaxServiceCheck> checkTaxService(QStringList hosts, QString folder);

struct FiscalHealth {
    Instant time;
    /// None: the service gave no information.
    std::optional<PosApiInfo> info;
    std::optional<FiscalServiceBlock> block;
    std::vector<FiscalWarning> warnings;
    QString merchantTin;
    std::optional<TaxServiceCheck> check;
    bool operator==(const FiscalHealth&) const = default;
};
FiscalHealth evaluateFiscalHealth(const PosApiInfo& info, const QString& merchantTin, Instant now,
                                  const std::optional<TaxServiceCheck>& check);

/// Where the till finds the tax authority.
struct TaxServicePlace {
    /// Of the service on this PC.
    QString address = QStringLiteral("http://localhost:7080");
    /// The hosts that the service sends to; none: they aren't watched.
    QStringList authorityHosts = {};
    HttpLimits limits = {.head = 20s, .body = 20s};
    /// Starts the service; null: nobody here can.
    std::function<void()> start = {};
};

/// How the tax service stands: asked anew on request, after each filing, and each minute from then on.
class ServiceStatus {
  public:
    /// `merchantTin`: of the till's branch; empty: the till doesn't file.
    ServiceStatus(PosApiClient& service, std::function<QString()> merchantTin, const TaxServicePlace& place);

    const Observable<std::optional<FiscalHealth>>& health() const { return health_; }
    PosApiClient& service() { return service_; }
    const QStringList& authorityHosts() const { return hosts_; }
    void refresh() { flows_.start(refreshInfo(), QStringLiteral("ask the tax service")); }
    Task<> refreshInfo();

    enum class Sending { sent, nothingToDo, failed };
    struct SendingResult {
        Sending outcome;
        /// For the person, unless it was sent.
        QString text;
    };
    /// Has the service pass on what it keeps, now.
    Task<SendingResult> sendDataNow();

    /// Whether the service stands still and can be started from here.
    bool mayStart() const;
    /// Gives it some time to wake up. Throws when it can't be started.
    Task<> start();

  private:
    Task<> refreshCheck(QString folder);

    PosApiClient& service_;
    std::function<QString()> merchantTin_;
    QStringList hosts_;
    std::function<void()> start_;
    Observable<std::optional<FiscalHealth>> health_;
    std::optional<TaxServiceCheck> check_;
    std::optional<Instant> checkedAt_;
    bool isChecking_ = false;
    Alarm next_;
    Flows flows_;
};

}  // namespace zeq

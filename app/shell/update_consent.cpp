/*
 * Finds out which release the server offers, records the shop's agreement in a file and has the
 * launcher load and start the release. What the till's windows need to know goes through status_:
 * a step copies it, changes the copy and sets it whole, so watchers don't see half a change. An
 * immediate update runs in a fixed order: record, load, finish sale and paper, start the launcher,
 * exit.
 */
#include "app/shell/update_consent.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QProcess>

#include "app/core/device_file.h"
#include "app/core/literals.h"
#include "app/shell/before_end.h"

namespace zeq {

UpdateConsent::UpdateConsent(ModuleApiClient api, bool hasServer)
    : api_(std::move(api)),
      hasServer_(hasServer),
      requestFile_(QDir::fromNativeSeparators(qEnvironmentVariable("ZEQ_UPDATE_REQUEST_FILE").trimmed())) {
    // Blank counts as unset, and then the version built into the program is the current one.
    const QString installed = qEnvironmentVariable("ZEQ_INSTALLED_VERSION").trimmed();
    status_.set({.currentVersion = installed.isEmpty() ? QStringLiteral(ZEQ_VERSION) : installed});
}

// No server, a "not found" answer and an answer without a version all mean that there is no
// release. Other failures go on to checkNow(), which must tell them apart from that.
Task<std::optional<ReleaseInfo>> UpdateConsent::latestRelease() {
    if (!hasServer_) co_return std::nullopt;
    Json answer;
    try {
        answer = co_await api_.get(u"/v1/terminal-release"_s);
    } catch (const ApiFailure& failure) {
        // So a server says that it has published none.
        if (failure.kind != ApiFailureKind::notFound) throw;
        co_return std::nullopt;
    }
    const Fields fields(answer, {}, Fields::lenient);
    ReleaseInfo release;
    release.version = fields.optionalText("version").value_or(QString()).trimmed();
    if (release.version.isEmpty()) co_return std::nullopt;
    release.releasedAt = parseIso(fields.optionalText("released_at").value_or(QString()));
    release.notes = fields.optionalText("notes").value_or(QString()).trimmed();
    co_return release;
}

// Read from the file at each check, so an agreement from an earlier run counts again.
QString UpdateConsent::requestedVersion() const {
    if (requestFile_.isEmpty()) return {};
    const auto request = DeviceFile(requestFile_).readJson();
    if (!request) return {};
    return textAt(*request, "version").trimmed();
}

// checking is set before the first wait, so a second call returns at once instead of asking the
// server twice.
Task<> UpdateConsent::checkNow() {
    if (status_->checking) co_return;
    UpdateStatus before = *status_;
    before.checking = true;
    status_.set(before);
    std::optional<ReleaseInfo> latest;
    bool hasFailed = false;
    try {
        latest = co_await latestRelease();
    } catch (const Failure&) {
        hasFailed = true;
    }
    // Somebody may have agreed to the update meanwhile, or tried it.
    UpdateStatus status = *status_;
    status.latest = std::move(latest);
    status.checkFailed = hasFailed;
    status.requestedVersion = requestedVersion();
    // Clears only a block that was there when the check began. If it began with none and
    // updateNow() set couldNotRestart meanwhile, that reason stays.
    if (status.block == before.block)
        status.block = requestFile_.isEmpty() ? std::optional(UpdateBlock::noLauncher) : std::nullopt;
    status.checking = false;
    status_.set(status);
}

void UpdateConsent::block(UpdateBlock reason) {
    UpdateStatus status = *status_;
    status.block = reason;
    status_.set(status);
}

// Callers must have made sure that latest is there; canRequest() and canUpdateNow() both do. An
// agreement to 2.4 doesn't count once 2.5 is offered, so the file is written anew. The status
// changes only after the write has succeeded.
bool UpdateConsent::record() {
    UpdateStatus status = *status_;
    if (status.isRequested()) return true;
    Json request;
    request["version"] = status.latest->version;
    request["requested_at"] = isoText(now());
    try {
        QDir().mkpath(QFileInfo(requestFile_).path());
        DeviceFile(requestFile_).write(jsonBytes(request, true));
    } catch (const Failure&) {
        block(UpdateBlock::couldNotRecord);
        return false;
    }
    status.requestedVersion = status.latest->version;
    status_.set(status);
    return true;
}

// Detached, so the loading goes on when the till ends.
void UpdateConsent::request() {
    if (status_->canRequest() && record()) QProcess::startDetached(launcher(), {u"-load"_s});
}

// The file lies in the "state" folder of the place where everything is installed.
QString UpdateConsent::launcher() const {
    if (requestFile_.isEmpty()) return {};
    const QString root = QFileInfo(QFileInfo(requestFile_).path()).path();
    return root + u"/launcher/zeq-launcher.exe"_s;
}

// Loading comes before the wait for sale and paper, so a failed download stops nothing at the
// till. Leaving at any later step keeps the recorded agreement for the next start.
Task<> UpdateConsent::updateNow(const Host& host) {
    if (!status_->canUpdateNow() || !record()) co_return;
    if (!QFileInfo(launcher()).isFile()) co_return block(UpdateBlock::couldNotRestart);
    if (!co_await load()) co_return block(UpdateBlock::notLoaded);
    if (!co_await finishSaleAndPaper(host)) co_return;
    if (!QProcess::startDetached(launcher(), {})) co_return block(UpdateBlock::couldNotRestart);
    // Unlike quit(), this doesn't close the windows first, so TillWindow::closeEvent() can't ask
    // or refuse once the launcher runs.
    QCoreApplication::exit(0);
}

Task<bool> UpdateConsent::load() const {
    // Without an owner: whoever closes the till meanwhile doesn't end it.
    auto* loader = new QProcess;
    const Pending<bool> whole;
    QObject::connect(loader, &QProcess::finished, loader,
                     [whole, loader](int code, QProcess::ExitStatus how) {
                         whole.give(how == QProcess::NormalExit && code == 0);
                         loader->deleteLater();
                     });
    // A program that can't be started never emits finished, and without this the wait wouldn't
    // end. After a crash both signals come, each giving false.
    QObject::connect(loader, &QProcess::errorOccurred, loader, [whole] { whole.give(false); });
    loader->start(launcher(), {u"-load"_s});
    co_return co_await whole;
}

}  // namespace zeq

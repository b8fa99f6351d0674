/*
 * Brings the package and manifest of an agreed release onto the disk, so that the next start can
 * put them in place. bringIn drives the steps: it needs a recorded consent, waits for its turn at
 * a lock, looks for a finished download, and only then asks the server, downloads and writes the
 * manifest. The manifest comes last, so waiting answers with a release only when a package with
 * the right digest lies beside it. The methods of Packages take no lock themselves; bringIn holds
 * it around them.
 */
#include "launcher/core/packages.h"

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/core/failure.h"
#include "launcher/core/packing.h"
#include "platform/program_lock.h"

namespace zeq::launch {

Task<std::optional<release::Manifest>> Packages::offered() const {
    if (plan_.client.base().isEmpty()) {
        log(u"no server url configured; not checking for an update"_s);
        co_return std::nullopt;
    }
    try {
        co_return co_await plan_.client.current();
    } catch (const std::exception& failure) {
        // A server without a release is an ordinary state and gets its own line. The failure's
        // text is joined only to the other one.
        log(causeOf(failure) == Cause::noRelease
                ? u"server has no published release"_s
                : u"could not read the version endpoint: "_s + QString::fromUtf8(failure.what()));
    }
    co_return std::nullopt;
}

Task<> Packages::load(const release::Manifest& release, const install::DownloadProgress& progress) const {
    // Checking the digest reads the whole package, hence the worker. The release is held by
    // reference and must live until the task ends.
    if (co_await onWorker([this, &release] { return isCached(release); })) co_return;
    const QUrl address = release.packageUrl(plan_.client.base());
    log(u"downloading "_s + address.toString());
    if (progress) progress(0, release.sizeBytes);
    co_await install::downloadWithProgress(address, root_.packagePath(release.version), release.sha256,
                                           release.sizeBytes, progress);
}

bool Packages::isCached(const release::Manifest& release) const {
    const QString package = root_.packagePath(release.version);
    try {
        install::verifyFile(package, release.sha256);
        return true;
    } catch (const LauncherFailure& failure) {
        // A missing file is the usual case and isn't logged. After any other cause the file goes,
        // so that the download starts anew.
        if (failure.cause() != Cause::missingFile) {
            log(u"cached package unusable (%1); downloading again"_s.arg(failure.text()));
            QFile::remove(package);
        }
        return false;
    }
}

Task<std::optional<release::Manifest>> Packages::waiting(const QString& version) const {
    QFile told(root_.manifestPath(version));
    if (!told.open(QIODevice::ReadOnly)) co_return std::nullopt;
    try {
        const release::Manifest release = plan_.client.check(told.readAll());
        // The manifest must name the version it is filed under: one kept for 1.4 that says 1.5
        // counts as none.
        if (release.version == version && co_await onWorker([this, &release] { return isCached(release); }))
            co_return release;
    } catch (const Failure& failure) {
        log(u"what came for the next start doesn't count: "_s + failure.text());
    }
    co_return std::nullopt;
}

void Packages::keepForNextStart(const release::Manifest& release) const {
    install::writeFileAtomic(root_.manifestPath(release.version), packing::manifestText(release));
}

bool Packages::isStillWanted(const release::Manifest& offered) const {
    // If the shop agreed to 1.4 and the server now offers 1.5, the consent is cleared, and 1.5
    // waits for one of its own.
    const QString agreed = root_.readUpdateRequest().version;
    if (agreed == offered.version) return true;
    log(u"staying on %1 (the shop asked for %2 but the server now offers %3)"_s.arg(root_.installedVersion(),
                                                                                    agreed, offered.version));
    settleConsent();
    return false;
}

void Packages::settleConsent() const {
    try {
        root_.clearUpdateRequest();
    } catch (const Failure& failure) {
        log(u"could not clear the update request: "_s + failure.text());
    }
}

namespace {

Task<> waitFor(ProgramLock& turn) {
    // There is no time limit: it asks again every 200 ms as long as the answer is taken.
    while (turn.take() == ProgramLock::Answer::taken)
        co_await pause(200ms);
}

}  // namespace

Task<bool> bringIn(const Plan& plan) {
    const install::Layout& root = plan.root;
    const Packages packages(plan);
    // Asked before the lock, so that without a consent nobody waits for it.
    if (root.readUpdateRequest().version.isEmpty()) co_return false;
    ProgramLock turn(root.loadLockPath());
    co_await waitFor(turn);

    // The other one may have brought it.
    const QString agreed = root.readUpdateRequest().version;
    // The request is read again because the wait may have been long: whoever held the lock can
    // have cleared it.
    if (agreed.isEmpty()) co_return false;
    if (co_await packages.waiting(agreed)) co_return true;
    const auto offered = co_await packages.offered();
    if (!offered || !packages.isStillWanted(*offered)) co_return false;
    // A failure here leaves the consent in place, so a later call can try again.
    try {
        co_await packages.load(*offered, {});
        packages.keepForNextStart(*offered);
    } catch (const std::exception& failure) {
        plan.log(u"%1 has not come whole yet: %2"_s.arg(offered->version, QString::fromUtf8(failure.what())));
        co_return false;
    }
    plan.log(u"%1 has come; the next start puts it in place"_s.arg(offered->version));
    co_return true;
}

}  // namespace zeq::launch

/*
 * Installs releases into folders of their own below appsDir(), and keeps a state that names the
 * current and the previous one. swap() unpacks beside the releases, renames the result into place
 * and writes the state last, so a failure before that leaves the old state in force. rollback()
 * exchanges the two names, and prune() removes what neither the state nor an agreed update needs.
 * mendState() and mendInterruptedSwap() rebuild what is missing from the folders that are there.
 */
#include <QDir>
#include <QThread>
#include <QVersionNumber>
#include <algorithm>

#include "app/core/literals.h"
#include "launcher/core/archive.h"
#include "launcher/core/failure.h"
#include "launcher/core/layout.h"
#include "launcher/core/remove_tree.h"

namespace zeq::install {

namespace {

// Names with a dot in front are no versions; prune() clears them away.
const QString staging = u"/.staging-"_s;
// The slash joins it to appsDir(); mendInterruptedSwap() has to leave it out when it looks at bare
// folder names.
const QString replaced = u"/.replaced-"_s;

void removeFolder(const QString& path) {
    if (!removeTree(path)) {
        throw LauncherFailure(u"%1 can't be removed"_s.arg(QDir::toNativeSeparators(path)));
    }
}

void moveFolder(const QString& from, const QString& to) {
    constexpr int attempts = 10, pauseMs = 200;
    // Tries 11 times with 10 pauses of 200 ms between, so it can block its thread for about two
    // seconds before it throws.
    for (int i = 0; !QDir().rename(from, to); ++i) {
        if (i == attempts) {
            throw LauncherFailure(
                u"%1 can't be renamed: a program may be open in it"_s.arg(QDir::toNativeSeparators(from)),
                Cause::inUse);
        }
        // Windows' virus scanner still reads what has just been unpacked.
        QThread::msleep(pauseMs);
    }
}

/// Puts a whole release in its place. What stood there is only gone when this has succeeded.
void putInPlace(const QString& finished, const QString& folder, const QString& aside) {
    // A folder left here by an earlier swap would be in the way of the rename.
    removeFolder(aside);
    const bool replaces = QDir(folder).exists();
    if (replaces) moveFolder(folder, aside);
    try {
        moveFolder(finished, folder);
    } catch (const Failure&) {
        // If this rename fails too, the old release stays under its ".replaced-" name, where
        // mendInterruptedSwap() finds it next time.
        if (replaces) QDir().rename(aside, folder);
        throw;
    }
}

}  // namespace

void Layout::swap(const QString& version, const QString& package) const {
    if (version.isEmpty()) throw LauncherFailure(u"swap: no version given"_s);
    // A version such as "." leads to appsDir() itself, and putInPlace() would then move all
    // releases aside at once.
    if (QDir::cleanPath(versionDir(version)) == appsDir()) {
        throw LauncherFailure(u"swap: version %1 names the app directory itself"_s.arg(quoted(version)));
    }
    ensureDirs();
    // Has to run before putInPlace(), which starts by deleting the folder set aside: after an
    // interrupted swap that may be the sole copy of this version.
    mendInterruptedSwap();
    const QString stagingDir = appsDir() + staging + version;
    const QString aside = appsDir() + replaced + version;
    removeFolder(stagingDir);
    // The inner blocks add to the message which stage failed; the outer one clears the
    // half-finished folder for both.
    try {
        try {
            extract(package, stagingDir);
        } catch (const Failure& failure) {
            throw LauncherFailure(u"unpack "_s + version + u": %1"_s, failure);
        }
        try {
            putInPlace(stagingDir, versionDir(version), aside);
        } catch (const Failure& failure) {
            throw LauncherFailure(u"install "_s + version + u": %1"_s, failure);
        }
    } catch (const Failure&) {
        removeTree(stagingDir);
        throw;
    }
    const State old = readState();
    // A release that is gone is none to fall back to, nor is this one.
    const bool keepsPrevious = old.current == version || !isWhole(old.current);
    // With current 2 and previous 1, installing 3 gives 3 and 2, and installing 2 again keeps 1 as
    // previous. If 2 has lost its program, installing 3 gives 3 and 1.
    const QString previous = keepsPrevious ? old.previous : old.current;
    writeState({version, previous == version ? QString() : previous});
    // Comes after the state is written. The result is ignored, because the new release already
    // counts and prune() can clear the rest.
    removeTree(aside);
}

QString Layout::rollback() const {
    const State old = readState();
    if (old.previous.isEmpty()) throw LauncherFailure(u"rollback: no previous version is recorded"_s);
    if (!isWhole(old.previous)) {
        throw LauncherFailure(u"rollback: %1 is not installed: %2 is missing"_s.arg(
            old.previous, QDir::toNativeSeparators(appExe(old.previous))));
    }
    // Current 2 and previous 1 become 1 and 2, so a second rollback returns to 2 if its program is
    // still there.
    writeState({old.previous, old.current});
    return old.previous;
}

void Layout::prune() const {
    const State state = readState();
    const auto isKept = [&state](const QString& version) {
        return !version.isEmpty() && (version == state.current || version == state.previous);
    };
    QStringList stuck;
    for (const QString& name : QDir(appsDir()).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        const QString path = versionDir(name);
        // A folder that won't go doesn't stop the others; the first one stuck is named in the
        // exception at the end.
        if (!isKept(name) && !removeTree(path)) stuck << path;
    }
    const QStringList wanted{packagePath(state.current), packagePath(state.previous)};
    // Empty when no update is agreed on; then no file counts as still coming in.
    const QString agreed = readUpdateRequest().version;
    for (const QFileInfo& file : QDir(cacheDir()).entryInfoList(QDir::Files | QDir::Hidden | QDir::System)) {
        const QString path = file.filePath();
        // The part of a package that is still to come, and what was told of it.
        const bool comesIn =
            !agreed.isEmpty() && (path.startsWith(packagePath(agreed)) || path == manifestPath(agreed));
        if (!wanted.contains(path) && !comesIn && !QFile::remove(path)) stuck << path;
    }
    if (!stuck.isEmpty())
        throw LauncherFailure(u"%1 can't be removed"_s.arg(QDir::toNativeSeparators(stuck.first())));
}

bool Layout::isWhole(const QString& version) const {
    // Looks for the program file alone, not at the rest of the folder.
    return !version.isEmpty() && QFileInfo(appExe(version)).isFile();
}

QString Layout::installedVersion() const {
    const QString current = readState().current;
    return isWhole(current) ? current : QString();
}

void Layout::noteOpened(const QString& version) const {
    // Opening it for writing creates the file; it stays empty.
    QFile mark(openedMark(version));
    if (!mark.open(QIODevice::WriteOnly)) throw LauncherFailure(mark);
}

void Layout::mendState() const {
    // A recorded current version is left alone, even if its program is gone.
    if (!readState().current.isEmpty()) return;
    QStringList whole = installedVersions();
    erase_if(whole, [this](const QString& version) { return !isWhole(version); });
    if (whole.isEmpty()) return;
    std::sort(whole.begin(), whole.end(), [this](const QString& a, const QString& b) {
        const auto rank = [this](const QString& version) {
            // Having been opened counts before the number: an opened 1.4 goes ahead of an unopened
            // 1.10. Between equals the numbers decide, so 1.10 beats 1.9, which a comparison of
            // text would turn round.
            return std::pair(hasOpened(version), QVersionNumber::fromString(version));
        };
        return rank(a) > rank(b);
    });
    // value(1) gives an empty string when there is just one whole release, which means no previous
    // one.
    writeState({whole[0], whole.value(1)});
}

void Layout::mendInterruptedSwap() const {
    for (const QString& name :
         QDir(appsDir()).entryList({replaced.mid(1) + u'*'}, QDir::Dirs | QDir::Hidden)) {
        // The entry has no leading slash, hence one less: ".replaced-1.2" loses 10 characters and
        // leaves "1.2".
        const QString version = name.mid(replaced.size() - 1);
        // If the version's folder exists, the swap got past its second rename or was undone, and
        // the copy isn't needed.
        if (!QDir(versionDir(version)).exists()) QDir().rename(versionDir(name), versionDir(version));
    }
}

}  // namespace zeq::install

/*
 * Reads and writes the small JSON files under the install root and builds the commands for
 * Windows' list of programs. Reading goes from the file's bytes through readObject() to one of the
 * local "From" functions; writing goes through writeObject(), which makes the folder and replaces
 * the file as a whole. A damaged config is an error for the caller, while damaged state or a
 * damaged request counts as none, so that a start can go on.
 */
#include "launcher/core/layout.h"

#include <QDir>
#include <filesystem>

#include "app/core/save_whole.h"
#include "app/core/text.h"
#include "launcher/core/json_object.h"
#include "platform/disk.h"

namespace zeq::install {

const QString uninstallKey = u"HKLM\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\ZEQ POS"_s;

namespace {

Config configFrom(const Fields& fields) {
    return {textOrEmpty(fields, "server_base_url").trimmed(),
            textOrEmpty(fields, "release_public_key").trimmed()};
}

State stateFrom(const Fields& fields) {
    // A malformed time refuses the whole object, so readState() then returns an empty state even
    // if the versions are fine.
    checkTime(fields, "updated_at");
    return {textOrEmpty(fields, "current"), textOrEmpty(fields, "previous")};
}

UpdateRequest requestFrom(const Fields& fields) {
    checkTime(fields, "requested_at");
    return {textOrEmpty(fields, "version"), textOrEmpty(fields, "requested_at")};
}

/// "2026-12-31T12:30:00.12Z": no zeros at the end.
QString timeText(Instant moment) {
    // Cuts the "Z", then the zeros, then a bare point: "12:30:00.000Z" becomes "12:30:00Z". This
    // relies on isoText() writing a fraction; without one the loop would eat the zeros of the
    // seconds.
    QString text = isoText(moment).chopped(1);
    while (text.endsWith(u'0'))
        text.chop(1);
    if (text.endsWith(u'.')) text.chop(1);
    return text + u'Z';
}

// The cause decides what people are told: setServer() turns noPermission into advice about
// administrator rights.
Cause causeOf(const std::error_code& error) {
    if (error == std::errc::permission_denied || error == std::errc::operation_not_permitted)
        return Cause::noPermission;
    return error == std::errc::no_space_on_device ? Cause::diskFull : Cause::other;
}

void makeFolder(const QString& path) {
    std::error_code error;
    std::filesystem::create_directories(path.toStdU16String(), error);
    if (error)
        throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(path)), causeOf(error));
}

void writeObject(const QString& path, const Json& object) {
    makeFolder(QFileInfo(path).path());
    writeFileAtomic(path, jsonBytes(object, true) + '\n');
}

}  // namespace

void writeFileAtomic(const QString& path, const QByteArray& bytes) {
    QSaveFile file(path);
    if (!saveWhole(file, bytes)) throw LauncherFailure(file);
}

QStringList displayVersionCommand(const QString& version) {
    static const QRegularExpression form(u"[0-9][A-Za-z0-9.+-]{0,31}"_s);
    // The first character has to be a digit, so the version can't be read by "reg" as an option
    // such as "/f". At most 32 characters pass.
    if (!matchesWhole(form, version)) return {};
    return registryCommand(u"DisplayVersion"_s, u"REG_SZ"_s, version);
}

QStringList registryCommand(const QString& name, const QString& type, const QString& data) {
    // "/f" overwrites without a question that nobody would answer; "/reg:64" picks the 64-bit view
    // whatever the launcher's own build is.
    return {u"add"_s, uninstallKey, u"/v"_s, name, u"/t"_s, type, u"/d"_s, data, u"/f"_s, u"/reg:64"_s};
}

Layout::Layout(const QString& root) : root_(QDir::cleanPath(QDir(root).absolutePath())) {}

Layout Layout::fromExecutable(const QString& program) {
    // For "C:/ZEQ/launcher/zeq-launcher.exe" this gives "C:/ZEQ/launcher/..", which the
    // constructor cleans to "C:/ZEQ".
    return Layout(QFileInfo(program).path() + u"/.."_s);
}

void Layout::ensureDirs() const {
    for (const QString& folder : {launcherDir(), appsDir(), stateDir(), cacheDir(), logsDir()})
        makeFolder(folder);
}

Config Layout::readConfig() const {
    if (!QFileInfo::exists(configPath())) return {};
    const QByteArray text = readWhole(configPath());
    try {
        return readObject(text, configFrom);
    } catch (const Failure& failure) {
        throw LauncherFailure(QDir::toNativeSeparators(configPath()) + u" is not readable: %1"_s, failure);
    }
}

void Layout::writeConfig(const Config& config) const {
    // The file is built anew from these two values; any other field it held is gone afterwards.
    Json object;
    object["server_base_url"] = config.serverBaseUrl;
    if (!config.releasePublicKey.isEmpty()) object["release_public_key"] = config.releasePublicKey;
    writeObject(configPath(), object);
}

State Layout::readState() const {
    try {
        return readObject(readWhole(statePath()), stateFrom);
    } catch (const Failure&) {
        return {};
    }
}

void Layout::writeState(const State& state) const {
    Json object;
    object["current"] = state.current;
    if (!state.previous.isEmpty()) object["previous"] = state.previous;
    object["updated_at"] = timeText(now());
    writeObject(statePath(), object);
}

UpdateRequest Layout::readUpdateRequest() const {
    try {
        const UpdateRequest request = readObject(readWhole(updateRequestPath()), requestFrom);
        // A version of nothing but blanks counts as no request; any other is returned as it
        // stands, untrimmed.
        return request.version.trimmed().isEmpty() ? UpdateRequest() : request;
    } catch (const Failure&) {
        return {};
    }
}

void Layout::clearUpdateRequest() const {
    QFile file(updateRequestPath());
    // Removing a request that isn't there is a success, so this may be called twice.
    if (!file.remove() && file.exists()) throw LauncherFailure(file);
}

QStringList Layout::installedVersions() const {
    // Sorted as text, not by version: "1.10.0" comes before "1.9.0". Folders whose names begin
    // with a point are left out as they are no releases.
    QStringList versions =
        QDir(appsDir()).entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name);
    erase_if(versions, [](const QString& name) { return name.startsWith(u'.'); });
    return versions;
}

}  // namespace zeq::install

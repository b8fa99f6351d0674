/*
 * Unpacks a zip package into a folder, with libzip doing the reading and rules of its own for
 * names, kinds and sizes. extract maps the file, opens an Archive over the bytes and takes the
 * entries in order: safeJoin makes a path of the name, kind tells folders from files, the declared
 * size is counted, and copyTo writes. Contents go through stream, for copyTo as for read. A
 * refusal is thrown as a LauncherFailure, and what was written before it stays in the folder.
 */
#include "launcher/core/archive.h"

#include <zip.h>

#include <QDir>
#include <QtEndian>
#include <algorithm>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/file_name.h"
#include "platform/disk.h"

namespace zeq::install {

namespace {

LauncherFailure damaged(const char* reason) {
    return LauncherFailure(u"package is not readable: "_s + QString::fromUtf8(reason));
}

/// The library turns a zero byte in a name into a blank, so the names are looked at in the archive's own
/// directory.
bool anyNameHoldsZero(QByteArrayView bytes) {
    // The fixed part of a directory record; name, extra field and comment follow it with lengths
    // of their own.
    constexpr qsizetype recordSize = 46;
    const QByteArrayView mark("PK\x05\x06");
    // Qt looks for a mark's last letter before it asks whether there is room for the mark.
    if (bytes.size() < mark.size()) return false;
    // Searched from the back, as the record that ends the archive stands behind the contents,
    // which may hold the same bytes by chance.
    const auto directory = bytes.lastIndexOf(mark);
    // Twenty bytes are needed because the directory's offset is read from bytes 16 to 19.
    if (directory < 0 || bytes.size() < directory + 20) return false;
    qsizetype at = qFromLittleEndian<quint32>(bytes.data() + directory + 16);
    while (at + recordSize <= bytes.size() && bytes.sliced(at).startsWith("PK\x01\x02")) {
        const auto length = [&](int offset) {
            return qFromLittleEndian<quint16>(bytes.data() + at + offset);
        };
        // The stated length may reach past the end of the data, where sliced must not go.
        const qsizetype name = std::min<qsizetype>(length(28), bytes.size() - at - recordSize);
        if (bytes.sliced(at + recordSize, name).contains('\0')) return true;
        // A name of 10 bytes without extra field or comment puts the next record 56 further on. A
        // step beyond the end is caught by the loop's condition.
        at += recordSize + length(28) + length(30) + length(32);
    }
    return false;
}

}  // namespace

QString safeJoin(const QString& folder, const QByteArray& entry) {
    if (entry.isEmpty()) throw LauncherFailure(u"package contains an unnamed entry"_s);
    if (entry.contains('\0')) throw LauncherFailure(u"package entry name contains a null byte"_s);
    const QString stored = QString::fromUtf8(entry);
    // Backslashes are turned before the path is cleaned, so that a\..\..\b becomes ../b and is
    // refused below, while a/../b is simply b.
    const QString name = QDir::cleanPath(QString(stored).replace(u'\\', u'/'));
    const bool hasDrive = name.size() > 1 && name[1] == u':';
    // After cleaning, a way out of the folder can only stand at the front. C:/x is refused here,
    // and C:x, which is relative to a drive, by the next check.
    if (name.startsWith(u'/') || name == u".." || name.startsWith(u"../") ||
        (hasDrive && name.mid(2, 1) == u"/")) {
        throw LauncherFailure(u"package entry %1 escapes the install directory"_s.arg(quoted(stored)));
    }
    if (hasDrive) {
        throw LauncherFailure(u"package entry %1 names a drive"_s.arg(quoted(stored)));
    }
    const QStringList parts = name.split(u'/');
    // A single dot is what remains of an entry such as ./ and means the folder itself.
    if (name != u"." && !std::all_of(parts.begin(), parts.end(), isPlainName)) {
        throw LauncherFailure(u"package entry %1 is no file name on Windows"_s.arg(quoted(stored)));
    }
    return QDir::cleanPath(folder + u'/' + name);
}

void extract(const QString& package, const QString& folder) {
    QFile file(package);
    if (!file.open(QIODevice::ReadOnly)) throw LauncherFailure(file);
    // The mapping lasts as long as the file object, and the archive reads from it until the end.
    // The file is declared first, so it is destroyed last.
    const uchar* bytes = file.size() > 0 ? file.map(0, file.size()) : nullptr;
    if (!bytes) throw damaged("it is empty");
    const Archive archive(QByteArrayView(bytes, file.size()));
    if (!QDir().mkpath(folder))
        throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(folder)));

    qint64 total = 0;
    for (int entry = 0; entry < archive.count(); ++entry) {
        const QString path = safeJoin(folder, archive.name(entry));
        const Archive::Kind kind = archive.kind(entry);
        if (kind == Archive::Kind::other) {
            throw LauncherFailure(u"package entry %1 is neither a file nor a directory"_s.arg(
                quoted(QString::fromUtf8(archive.name(entry)))));
        }
        if (kind == Archive::Kind::folder) {
            if (!QDir().mkpath(path))
                throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(path)));
            continue;
        }
        const qint64 size = archive.size(entry);
        // Compared with what is left, so the sum can't overflow: with a limit of 100 and 90 used,
        // a size of 11 is refused because it is more than 10. An unknown size comes as −1 and is
        // refused too.
        if (size < 0 || size > expandedLimit - total) {
            throw LauncherFailure(u"package expands beyond %1 bytes"_s.arg(expandedLimit));
        }
        total += size;
        archive.copyTo(entry, path);
    }
    if (!QFileInfo(folder + u"/zeq_terminal.exe"_s).isFile()) {
        throw LauncherFailure(u"package has no zeq_terminal.exe at its root"_s);
    }
}

Archive::Archive(QByteArrayView bytes) {
    if (anyNameHoldsZero(bytes)) throw LauncherFailure(u"package entry name contains a null byte"_s);
    zip_error_t error;
    zip_error_init(&error);
    // The 0 leaves the bytes with the caller, so they must outlive the Archive.
    zip_source_t* source = zip_source_buffer_create(bytes.data(), zip_uint64_t(bytes.size()), 0, &error);
    zip_t* archive = source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr;
    if (!archive) {
        // The message is copied before zip_error_fini, which may free its text. A source that
        // wasn't opened still belongs to this function; after success the archive owns it.
        const LauncherFailure failure = damaged(zip_error_strerror(&error));
        if (source) zip_source_free(source);
        zip_error_fini(&error);
        throw failure;
    }
    zip_.reset(archive, zip_discard);
}

int Archive::count() const {
    return int(zip_get_num_entries(zip_.get(), 0));
}

QByteArray Archive::name(int entry) const {
    // Names in the old DOS encoding arrive converted to UTF-8, which is what safeJoin decodes.
    return zip_get_name(zip_.get(), zip_uint64_t(entry), ZIP_FL_ENC_GUESS);
}

int Archive::find(const char* name) const {
    // Gives −1 when there is no such entry.
    return int(zip_name_locate(zip_.get(), name, 0));
}

Archive::Kind Archive::kind(int entry) const {
    // A Unix mode lies in the upper half; other systems mark folders alone.
    constexpr zip_uint32_t typeMask = 0170000, regular = 0100000, directory = 0040000, dosDirectory = 0x10;
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(zip_.get(), zip_uint64_t(entry), 0, &system, &attributes);
    const QByteArray stored = name(entry);
    // A slash at the end decides before the attributes do, whichever system wrote the entry.
    if (stored.endsWith('/') || stored.endsWith('\\')) return Kind::folder;
    if (system != ZIP_OPSYS_UNIX && system != ZIP_OPSYS_OS_X) {
        return attributes & dosDirectory ? Kind::folder : Kind::file;
    }
    const zip_uint32_t type = (attributes >> 16) & typeMask;
    if (type == directory) return Kind::folder;
    // Mode 0100644 is a file and a symbolic link, 0120777, is other. Type 0 means that no mode was
    // stored, and counts as a file.
    return type == regular || type == 0 ? Kind::file : Kind::other;
}

qint64 Archive::size(int entry) const {
    zip_stat_t status;
    if (zip_stat_index(zip_.get(), zip_uint64_t(entry), 0, &status) != 0 || !(status.valid & ZIP_STAT_SIZE))
        return -1;
    return qint64(status.size);
}

template <class Take>
void Archive::stream(int entry, Take take) const {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> data(
        zip_fopen_index(zip_.get(), zip_uint64_t(entry), 0), zip_fclose);
    if (!data) throw damaged(zip_strerror(zip_.get()));
    QByteArray chunk(1 << 16, Qt::Uninitialized);
    // Counts the bytes that really come out, as the declared size may be wrong. The check stands
    // before take, so nothing beyond the limit is passed on.
    for (qint64 rest = expandedLimit;;) {
        // Reading up to the end is what checks the length and the CRC.
        const zip_int64_t length = zip_fread(data.get(), chunk.data(), zip_uint64_t(chunk.size()));
        if (length < 0) throw damaged(zip_file_strerror(data.get()));
        if (length == 0) return;
        if ((rest -= length) < 0)
            throw LauncherFailure(u"package expands beyond %1 bytes"_s.arg(expandedLimit));
        // The view is good only during the call, since the next round overwrites the buffer.
        take(QByteArrayView(chunk.constData(), length));
    }
}

void Archive::copyTo(int entry, const QString& path) const {
    // An archive need not list its folders, so a file's parents are made here.
    const QString folder = QFileInfo(path).path();
    if (!QDir().mkpath(folder))
        throw LauncherFailure(u"%1 can't be created"_s.arg(QDir::toNativeSeparators(folder)));
    QFile file(path);
    // Without a buffer a full disk shows up in the write itself, where its result is checked.
    if (!file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)) throw LauncherFailure(file);
    stream(entry, [&file](QByteArrayView chunk) {
        if (file.write(chunk.data(), chunk.size()) != chunk.size()) throw LauncherFailure(file);
    });
    // The mode stored in the archive isn't carried over, so the right to execute is added to what
    // the new file has.
    file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
    if (!flushToDisk(file)) throw LauncherFailure(file);
}

QByteArray Archive::read(int entry) const {
    // Holds the whole entry in memory, up to expandedLimit, so it suits small entries.
    QByteArray result;
    stream(entry, [&result](QByteArrayView chunk) { result.append(chunk); });
    return result;
}

}  // namespace zeq::install

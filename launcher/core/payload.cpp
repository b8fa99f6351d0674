/*
 * Reads what an installer carries behind its own program, and writes the terminal's package or the
 * program itself to a target. The constructor maps the file and works from its end: the signature
 * comes off, then mark and length show where the archive begins. When something doesn't fit,
 * archive_ stays empty, and release and extractTerminal throw. ownProgram_ is a view into the
 * mapping, so program_ must stay open while it is used. Both writers go through replaceWhole,
 * which fills a new file beside the target and then swaps it in.
 */
#include "launcher/core/payload.h"

#include <QDir>
#include <QtEndian>

#include "app/core/literals.h"
#include "launcher/core/json_object.h"
#include "platform/disk.h"

namespace zeq::setup {

namespace {

QString versionFrom(const Fields& fields) {
    return textOrEmpty(fields, "version");
}

/// Where a program's signature for Windows begins, as the program's own header says.
qsizetype signatureStart(QByteArrayView program) {
    // A place beyond the program's end reads as 0, so a short file or one that is no program needs
    // no check of its own.
    const auto number = [program](qsizetype at) -> qsizetype {
        const bool isThere = at + qsizetype(sizeof(quint32)) <= program.size();
        return isThere ? qFromLittleEndian<quint32>(program.data() + at) : 0;
    };
    // When 128 stands at 0x3c, the signature's start is read at 128 + 24 + 112 + 32 = 296. The 112
    // fits the header of a 64-bit program; each directory takes 8 bytes, and four stand before the
    // signature's.
    constexpr qsizetype headerAt = 0x3c, optionalHeader = 24, directories = 112, signature = 4 * 8;
    // The result never exceeds the size, as first() requires. A 0, which means no signature,
    // leaves an empty view, and that has no mark.
    return std::min(number(number(headerAt) + optionalHeader + directories + signature), program.size());
}

/// What a program carries stands at its end, or before its signature, which begins at a multiple of eight.
QByteArrayView withoutSignature(QByteArrayView program) {
    if (program.endsWith(Payload::mark)) return program;
    program = program.first(signatureStart(program));
    // These zeros fill up to the multiple of eight. The mark ends in a letter, so the loop stops
    // there at the latest.
    while (program.endsWith('\0'))
        program.chop(1);
    return program;
}

/// Windows replaces no program that runs, but lets it be renamed. The next install takes it away.
bool replaceRunning(const QString& fresh, const QString& target) {
    QString aside = target + u".old"_s;
    // An old copy that still runs can't be removed, so the next name is tried: .old, .old2, .old3,
    // until one is free.
    for (int i = 2; !QFile::remove(aside) && QFile::exists(aside); ++i)
        aside = target + u".old%1"_s.arg(i);
    if (!replaceFile(target, aside)) return false;
    if (replaceFile(fresh, target)) return true;
    // The new file didn't get in, so the earlier one goes back under its name.
    replaceFile(aside, target);
    return false;
}

/// Replaces the target in one step, so that a launcher is never half there.
void replaceWhole(const QString& target, const std::function<void(const QString& fresh)>& write) {
    // It lies in the target's own folder, hence on the same volume, where a rename is enough to
    // put it in place.
    const QString fresh = target + u".new"_s;
    try {
        write(fresh);
        if (!replaceFile(fresh, target) && !replaceRunning(fresh, target))
            throw LauncherFailure(u"it can't be replaced: it may be running"_s, Cause::inUse);
    } catch (const Failure& failure) {
        QFile::remove(fresh);
        throw LauncherFailure(u"cannot write "_s + QDir::toNativeSeparators(target) + u": %1"_s, failure);
    }
}

}  // namespace

Payload::Payload(const QString& program) : program_(program) {
    const uchar* start = program_.open(QIODevice::ReadOnly) ? program_.map(0, program_.size()) : nullptr;
    if (!start) return;
    const QByteArrayView whole(start, program_.size()), bytes = withoutSignature(whole);
    const qsizetype trailer = mark.size() + qsizetype(sizeof(quint64));
    if (bytes.size() < trailer || !bytes.endsWith(mark)) return;
    // With 5016 bytes before the signature, end is 5000. A length of 1000 makes the first 4000
    // bytes the program and the next 1000 the archive.
    const qsizetype end = bytes.size() - trailer;
    const auto length = qFromLittleEndian<quint64>(bytes.data() + end);
    // Checked while still unsigned: a huge number would turn negative in the cast below.
    if (length > quint64(end)) return;
    const QByteArrayView own = bytes.first(end - qsizetype(length));
    archive_.emplace(bytes.sliced(own.size(), qsizetype(length)));
    // A part of what was signed would be unsigned.
    ownProgram_ = bytes.size() == whole.size() ? own : whole;
}

int Payload::find(const char* name) const {
    return archive_ ? archive_->find(name) : -1;
}

QString Payload::release() const {
    const int entry = find("payload/release.json");
    if (entry < 0) {
        throw LauncherFailure(
            u"this installer is not whole: download it again (one that was just built needs a payload)"_s,
            Cause::notWhole);
    }
    QString version;
    try {
        version = readObject(archive_->read(entry), versionFrom);
    } catch (const Failure& failure) {
        throw LauncherFailure(u"embedded release.json is not readable: %1"_s, failure);
    }
    // Blanks alone count as no version, yet the text is returned untrimmed.
    if (version.trimmed().isEmpty()) throw LauncherFailure(u"embedded release.json names no version"_s);
    return version;
}

void Payload::extractTerminal(const QString& target) const {
    const int entry = find("payload/terminal.zip");
    if (entry < 0) {
        throw LauncherFailure(
            u"this installer was built without payload/terminal.zip — build it with the setup build script"_s,
            Cause::notWhole);
    }
    replaceWhole(target, [&](const QString& fresh) { archive_->copyTo(entry, fresh); });
}

void Payload::copyProgram(const QString& target) const {
    replaceWhole(target, [this](const QString& fresh) {
        QFile file(fresh);
        if (!file.open(QIODevice::WriteOnly) ||
            file.write(ownProgram_.data(), ownProgram_.size()) != ownProgram_.size()) {
            throw LauncherFailure(file);
        }
        file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
        // The bytes must be on the disk before the rename, or a power cut could leave the target's
        // name on a file that isn't whole.
        if (!flushToDisk(file)) throw LauncherFailure(file);
    });
}

}  // namespace zeq::setup

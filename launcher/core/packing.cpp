/*
 * Builds zip archives, manifests, key pairs and installers in memory; the results are returned as
 * bytes or values, and writing them out is left to the caller. A folder becomes a package through
 * filesOf and zipped, and the package a signed manifest through manifestOf and manifestText. An
 * installer zips the finished package once more, together with its version, and sets that behind
 * the launcher's program in the layout that setup::Payload reads from the end.
 */
#include "launcher/core/packing.h"

#include <sodium.h>
#include <zip.h>

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>
#include <QtEndian>

#include "app/core/literals.h"
#include "launcher/core/json_object.h"
#include "launcher/core/payload.h"

namespace zeq::packing {

namespace {

// data() detaches the array first, so what libsodium writes here doesn't show up in a copy that
// shared the bytes.
unsigned char* bytesOf(QByteArray& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}

// The source must hold a finished archive: the size that it states sets the buffer, which one read
// then fills.
QByteArray readAll(zip_source_t* source) {
    zip_stat_t status;
    zip_source_stat(source, &status);
    QByteArray bytes(qsizetype(status.size), Qt::Uninitialized);
    zip_source_open(source);
    zip_source_read(source, bytes.data(), status.size);
    zip_source_close(source);
    return bytes;
}

}  // namespace

QByteArray zipped(const QList<Entry>& entries) {
    zip_source_t* target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // zip_close gives up the archive's hold on the source. This second reference keeps the buffer
    // alive until it is read below.
    zip_source_keep(target);
    zip_t* archive = zip_open_from_source(target, ZIP_TRUNCATE, nullptr);
    for (const Entry& entry : entries) {
        // The last 0 leaves the bytes with the entry. libzip reads them only in zip_close, so the
        // entries must stay unchanged until then.
        zip_source_t* content =
            zip_source_buffer(archive, entry.content.constData(), zip_uint64_t(entry.content.size()), 0);
        // Once added, the content belongs to the archive; only after a failure must it be freed
        // here.
        if (zip_file_add(archive, entry.name.toUtf8().constData(), content, ZIP_FL_ENC_UTF_8) < 0) {
            zip_source_free(content);
            throw LauncherFailure(
                u"%1 can't be packed: %2"_s.arg(entry.name, QString::fromUtf8(zip_strerror(archive))));
        }
    }
    if (zip_close(archive) != 0)
        throw LauncherFailure(u"packing: "_s + QString::fromUtf8(zip_strerror(archive)));
    const QByteArray bytes = readAll(target);
    zip_source_free(target);
    return bytes;
}

QList<Entry> filesOf(const QString& folder) {
    QList<Entry> entries;
    const QDir root(QDir(folder).absolutePath());
    for (QDirIterator files(root.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         files.hasNext();) {
        const QString file = files.next();
        entries << Entry{root.relativeFilePath(file), readWhole(file)};
    }
    // A folder is listed in no fixed order. Sorting gives the same files the same order in each
    // package.
    std::sort(entries.begin(), entries.end(), [](const Entry& a, const Entry& b) { return a.name < b.name; });
    return entries;
}

release::Manifest manifestOf(const QString& version, const QString& url, const QByteArray& package,
                             const QByteArray& secretKey) {
    const QByteArray digest = QCryptographicHash::hash(package, QCryptographicHash::Sha256).toHex();
    release::Manifest manifest{version, url, QString::fromLatin1(digest), package.size(), {}};
    // A key of any other length, an empty one included, gives an unsigned manifest and no error.
    if (secretKey.size() != crypto_sign_SECRETKEYBYTES) return manifest;
    QByteArray key = secretKey, message = manifest.signedMessage(), signature(crypto_sign_BYTES, '\0');
    crypto_sign_detached(bytesOf(signature), nullptr, bytesOf(message), quint64(message.size()),
                         bytesOf(key));
    manifest.signature = QString::fromLatin1(signature.toBase64());
    return manifest;
}

QByteArray manifestText(const release::Manifest& manifest) {
    Json object;
    object["version"] = manifest.version;
    object["url"] = manifest.url;
    object["sha256"] = manifest.sha256;
    object["size_bytes"] = manifest.sizeBytes;
    // This is the time of the call and no part of the manifest, so two texts of one manifest can
    // differ.
    object["released_at"] = isoText(now());
    if (!manifest.signature.isEmpty()) object["signature"] = manifest.signature;
    return jsonBytes(object, true) + '\n';
}

KeyPair newKeyPair() {
    KeyPair pair{QByteArray(crypto_sign_PUBLICKEYBYTES, '\0'), QByteArray(crypto_sign_SECRETKEYBYTES, '\0')};
    // libsodium must be ready before it makes keys. It answers 1 when it already was, so only a
    // negative number is a failure.
    if (sodium_init() < 0) throw LauncherFailure(u"there is no source of random numbers"_s);
    crypto_sign_keypair(bytesOf(pair.publicKey), bytesOf(pair.secretKey));
    return pair;
}

QByteArray installer(const QByteArray& launcher, const QByteArray& package, const QString& version) {
    const QByteArray payload =
        zipped({{u"payload/release.json"_s, jsonBytes(Json{{"version", version}}) + '\n'},
                {u"payload/terminal.zip"_s, package}});
    // For a payload of 1000 bytes the length is E8 03 and six zero bytes. With the mark's 8 bytes
    // the installer grows by 1016.
    const quint64 length = qToLittleEndian(quint64(payload.size()));
    return launcher + payload + QByteArray(reinterpret_cast<const char*>(&length), sizeof length) +
           setup::Payload::mark.toByteArray();
}

}  // namespace zeq::packing

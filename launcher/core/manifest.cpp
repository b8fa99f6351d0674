/*
 * Turns the server's description of a release into a Manifest and checks it. readManifest() only
 * settles that the fields have the right form; validate() judges their values, verify() checks the
 * signature over them, and packageUrl() works out where the package is. These are separate calls,
 * so a manifest that has merely been read is still unchecked. Each reports trouble by throwing a
 * LauncherFailure.
 */
#include "launcher/core/manifest.h"

#include <sodium.h>

#include <algorithm>

#include "app/core/text.h"
#include "launcher/core/file_name.h"
#include "launcher/core/json_object.h"
#include "launcher/core/server_url.h"

namespace zeq::release {

namespace {

/// None: not base64, or too much.
std::optional<QByteArray> decodeBase64(const QString& text) {
    const QByteArray encoded = text.trimmed().toUtf8();
    // Base64 text is longer than what it encodes, so its own length is room enough: a key of 32
    // bytes takes 44 characters, a signature of 64 takes 88.
    QByteArray bytes(encoded.size(), Qt::Uninitialized);
    size_t length = 0;
    // No characters are set to be ignored and no end pointer is given, so a blank or line break
    // inside the text, or anything after it, makes the decoding fail.
    if (sodium_base642bin(reinterpret_cast<unsigned char*>(bytes.data()), size_t(bytes.size()),
                          encoded.constData(), size_t(encoded.size()), nullptr, &length, nullptr,
                          sodium_base64_VARIANT_ORIGINAL) != 0) {
        return {};
    }
    bytes.truncate(qsizetype(length));
    return bytes;
}

const unsigned char* bytesOf(const QByteArray& text) {
    return reinterpret_cast<const unsigned char*>(text.constData());
}

bool isControl(QChar letter) {
    return letter < u' ' || letter == u'\x7f';
}

Manifest manifestFrom(const Fields& fields) {
    checkTime(fields, "released_at");
    // The notes are read for their form only; the Manifest doesn't keep them.
    textOrEmpty(fields, "notes");
    // A missing size becomes 0, which validate() refuses later.
    return {textOrEmpty(fields, "version"), textOrEmpty(fields, "url"), textOrEmpty(fields, "sha256"),
            fields.optionalInteger("size_bytes").value_or(0), textOrEmpty(fields, "signature")};
}

// The version becomes a folder name and a file name under the install root, hence the strict form.
// The order matters: the test for empty text comes first, so that version[0] exists further down.
QString versionFault(const QString& version) {
    if (version.trimmed().isEmpty()) return u"version is empty"_s;
    if (version.trimmed() != version) return u"version has surrounding whitespace"_s;
    if (version.contains(u' ') || version.contains(u".."_s) || !install::isPlainName(version)) {
        return u"version %1 is not usable as a directory name"_s.arg(quoted(version));
    }
    // Letters outside ASCII are refused, too, though isLetterOrNumber() would take them. A leading
    // point would also hide the folder from installedVersions().
    if (version[0] >= u'\x80' || !version[0].isLetterOrNumber()) {
        return u"version %1 does not start with a letter or a digit"_s.arg(quoted(version));
    }
    // Counted in UTF-8 bytes; 64 still pass.
    return version.toUtf8().size() > 64 ? u"version is longer than 64 characters"_s : QString();
}

QString faultOf(const Manifest& manifest) {
    const QString fault = versionFault(manifest.version);
    if (!fault.isEmpty()) return fault;
    if (manifest.url.trimmed().isEmpty()) return u"url is empty"_s;
    // A line break in the url would add a line to signedMessage(), where each field has one of its
    // own.
    if (std::any_of(manifest.url.begin(), manifest.url.end(), isControl))
        return u"url contains a control character"_s;
    if (!isHexDigest(manifest.sha256)) return u"sha256 is not 64 lowercase hex characters"_s;
    return manifest.sizeBytes <= 0 ? u"size_bytes is not a positive length"_s : QString();
}

}  // namespace

Manifest readManifest(const QByteArray& text) {
    try {
        return readObject(text, manifestFrom);
    } catch (const Failure& failure) {
        throw LauncherFailure(u"manifest is not readable: %1"_s, failure);
    }
}

void Manifest::validate() const {
    if (const QString fault = faultOf(*this); !fault.isEmpty())
        throw LauncherFailure(u"manifest: "_s + fault);
}

QByteArray Manifest::signedMessage() const {
    // The signer has to build the very same bytes: the labels, the order and the final line break
    // all count, and a change to any of them makes existing signatures fail. A size of 1048576
    // gives the last line "size_bytes=1048576".
    return "zeq-terminal-release-v1\nversion=" + version.toUtf8() + "\nurl=" + url.toUtf8() +
           "\nsha256=" + sha256.toUtf8() + "\nsize_bytes=" + QByteArray::number(sizeBytes) + '\n';
}

void Manifest::verify(const QByteArray& publicKey) const {
    // libsodium takes the key and the signature as bare pointers and reads a fixed number of
    // bytes, so both lengths have to be checked before the call.
    if (publicKey.size() != crypto_sign_PUBLICKEYBYTES) {
        throw LauncherFailure(u"release public key is not an ed25519 key"_s);
    }
    if (signature.trimmed().isEmpty()) {
        // A missing signature has a cause of its own, so that callers can tell it from a wrong
        // one.
        throw LauncherFailure(u"manifest is not signed, and this launcher requires a signed release"_s,
                              Cause::notSigned);
    }
    const auto bytes = decodeBase64(signature);
    if (!bytes || bytes->size() != crypto_sign_BYTES) {
        throw LauncherFailure(u"manifest signature is not a base64 ed25519 signature"_s);
    }
    const QByteArray message = signedMessage();
    if (crypto_sign_verify_detached(bytesOf(*bytes), bytesOf(message), quint64(message.size()),
                                    bytesOf(publicKey)) != 0) {
        throw LauncherFailure(
            u"manifest signature for %1 does not verify against this launcher's release key"_s.arg(version));
    }
}

QUrl Manifest::packageUrl(const QString& base) const {
    const auto parse = [](const QString& name, const QString& text) {
        const QUrl parsed(text.trimmed(), QUrl::StrictMode);
        if (parsed.isValid()) return parsed;
        throw LauncherFailure(name + u" url "_s + quoted(text) + u": "_s +
                              parsed.errorString().section(u';', 0, 0));
    };
    // A relative url such as "files/a.zip" is resolved against the base; an absolute one replaces
    // it, host and scheme included. That is why the transport is checked on the result and not on
    // the base.
    const QUrl resolved = parse(u"base"_s, base).resolved(parse(u"package"_s, url));
    try {
        checkTransport(resolved);
    } catch (const Failure& failure) {
        throw LauncherFailure(u"package url "_s + quoted(resolved.toString()) + u": "_s +
                              QString::fromUtf8(failure.what()));
    }
    return resolved;
}

// Capital letters don't match, so a digest compared with this text has to be written in lowercase.
bool isHexDigest(const QString& text) {
    static const QRegularExpression form(u"[0-9a-f]{64}"_s);
    return matchesWhole(form, text);
}

QByteArray parsePublicKey(const QString& text) {
    const auto key = decodeBase64(text);
    if (!key) throw LauncherFailure(u"release public key is not base64"_s);
    // Tells a key of the wrong length when it is read, with both numbers, rather than at the first
    // release that needs it.
    if (key->size() != crypto_sign_PUBLICKEYBYTES) {
        throw LauncherFailure(u"release public key is %1 bytes, not %2"_s.arg(
            QString::number(key->size()), QString::number(crypto_sign_PUBLICKEYBYTES)));
    }
    return *key;
}

}  // namespace zeq::release

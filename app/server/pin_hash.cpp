/*
 * Checks, hashes and verifies PINs with Argon2id. A new hash gets a random salt and is written as
 * one text that carries its own cost and salt, so verifying needs only that text and the PIN. A
 * stored text is parsed and its cost bounded before its hashing starts, and the hashing itself
 * runs on a worker.
 */
#include "app/server/pin_hash.h"

#include <argon2.h>
#include <sodium.h>

#include "app/core/error.h"
#include "app/core/text.h"
#include "app/core/workers.h"

namespace zeq {

namespace {

// Nine digits at most, so that the value fits 32 bits: 999999999 is below 4294967295. Signs,
// spaces and an empty text don't match.
std::optional<quint32> wholeNumber(const QString& text) {
    static const QRegularExpression form(u"[0-9]{1,9}"_s);
    return matchesWhole(form, text) ? std::optional(text.toUInt()) : std::nullopt;
}

// Takes "m=65536,t=3,p=4" in any order; all three must be there and none may be zero.
std::optional<PinHashParams> parseParams(const QString& text) {
    std::optional<quint32> memory, passes, lanes;
    for (const QString& part : text.split(u',')) {
        const QStringList pair = part.split(u'=');
        const auto value = pair.size() == 2 ? wholeNumber(pair[1]) : std::nullopt;
        if (!value || *value == 0) return {};
        if (pair[0] == u"m") memory = value;
        if (pair[0] == u"t") passes = value;
        if (pair[0] == u"p") lanes = value;
    }
    if (!memory || !passes || !lanes) return {};
    // The upper bounds keep a stored text from claiming too much memory or time: 262144 KiB are
    // 256 MiB. Argon2 itself needs 8 KiB per lane, so 4 lanes take at least 32.
    if (*memory > 262144 || *passes > 10 || *lanes > 16 || *memory < 8 * *lanes) return {};
    return PinHashParams{*memory, *passes, *lanes};
}

// Gives empty bytes for a malformed text, which the length checks of the caller then turn down.
QByteArray decodeUnpadded(const QString& text) {
    if (text.contains(u'=')) return {};
    return QByteArray::fromBase64(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
}

QString encodeUnpadded(const QByteArray& bytes) {
    return QString::fromLatin1(bytes.toBase64(QByteArray::OmitTrailingEquals));
}

QByteArray argon2id(const QString& pin, const PinHashParams& params, const QByteArray& salt,
                    qsizetype length) {
    const QByteArray secret = pin.toUtf8();
    QByteArray hash(length, Qt::Uninitialized);
    const int error = argon2id_hash_raw(params.passes, params.memoryKib, params.lanes, secret.constData(),
                                        size_t(secret.size()), salt.constData(), size_t(salt.size()),
                                        hash.data(), size_t(length));
    if (error != ARGON2_OK) {
        throw Failure(FailureKind::state, u"hash a PIN"_s, QString::fromUtf8(argon2_error_message(error)));
    }
    return hash;
}

}  // namespace

std::optional<PinProblem> checkPinFormat(const QString& pin) {
    static const QRegularExpression digits(u"[0-9]{4}"_s);
    // Counts code points, not UTF-16 units, so an emoji counts once. "12a4" passes here and ends
    // as notDigits.
    if (pin.toUcs4().size() != 4) return PinProblem::length;
    return matchesWhole(digits, pin) ? std::nullopt : std::optional(PinProblem::notDigits);
}

std::optional<StoredPinHash> parseStoredPinHash(const QString& text) {
    const QStringList parts = text.split(u'$');
    // The leading "$" makes the first part empty: the six parts are that one, the name, the
    // version, the cost, the salt and the hash.
    if (parts.size() != 6 || !parts[0].isEmpty() || parts[1] != u"argon2id" || parts[2] != u"v=19") return {};
    const auto params = parseParams(parts[3]);
    const QByteArray salt = decodeUnpadded(parts[4]), hash = decodeUnpadded(parts[5]);
    if (!params || salt.size() < 8 || hash.size() < 16) return {};
    return StoredPinHash{*params, salt, hash};
}

Task<QString> hashPin(QString pin, PinHashParams params) {
    auto work = [pin, params] {
        QByteArray salt(16, Qt::Uninitialized);
        randombytes_buf(salt.data(), size_t(salt.size()));
        const QByteArray hash = argon2id(pin, params, salt, 32);
        return u"$argon2id$v=19$m=%1,t=%2,p=%3$%4$%5"_s.arg(
            QString::number(params.memoryKib), QString::number(params.passes), QString::number(params.lanes),
            encodeUnpadded(salt), encodeUnpadded(hash));
    };
    co_return co_await onWorker(std::move(work));
}

Task<bool> verifyPin(QString stored, QString pin) {
    const auto parsed = parseStoredPinHash(stored);
    if (!parsed) co_return false;
    auto work = [expected = *parsed, pin] {
        // Made as long as the stored hash, so that the comparison below reads past neither.
        const QByteArray hash = argon2id(pin, expected.params, expected.salt, expected.hash.size());
        // Unlike memcmp, this takes the same time wherever the first difference lies.
        return sodium_memcmp(hash.constData(), expected.hash.constData(), size_t(hash.size())) == 0;
    };
    co_return co_await onWorker(std::move(work));
}

}  // namespace zeq

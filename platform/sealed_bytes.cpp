/*
 * Encrypts bytes with libsodium's secretbox, which also notices changes. The sealed array holds a
 * nonce of 24 bytes, a tag of 16 and the encrypted content: 5 bytes become 45. openSealedBytes
 * takes the same order apart.
 */
#include "platform/sealed_bytes.h"

#include <sodium.h>

#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

unsigned char* raw(QByteArray& bytes) {
    return reinterpret_cast<unsigned char*>(bytes.data());
}
const unsigned char* raw(const QByteArray& bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.constData());
}

void start() {
    // A repeated call does no harm: it returns 1 when the library is ready, and only a negative
    // number is a failure.
    if (sodium_init() < 0) throw Failure(FailureKind::state, u"seal a text"_s, u"no random numbers"_s);
}

}  // namespace

QByteArray newSealingKey() {
    start();
    QByteArray key(crypto_secretbox_KEYBYTES, Qt::Uninitialized);
    crypto_secretbox_keygen(raw(key));
    return key;
}

// The key must be as long as those of newSealingKey: libsodium reads crypto_secretbox_KEYBYTES
// bytes of it.
QByteArray sealBytes(const QByteArray& key, const QByteArray& content) {
    start();
    QByteArray sealed(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + content.size(),
                      Qt::Uninitialized);
    // Each sealing needs a nonce of its own, as one used twice under a key would betray the
    // contents. It is no secret and stands in front for the opening.
    randombytes_buf(sealed.data(), crypto_secretbox_NONCEBYTES);
    crypto_secretbox_easy(raw(sealed) + crypto_secretbox_NONCEBYTES, raw(content), quint64(content.size()),
                          raw(sealed), raw(key));
    return sealed;
}

std::optional<QByteArray> openSealedBytes(const QByteArray& key, const QByteArray& sealed) {
    constexpr qsizetype extra = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    // Anything shorter would give the content a negative size. Exactly 40 bytes are allowed: an
    // empty content.
    if (key.size() != crypto_secretbox_KEYBYTES || sealed.size() < extra) return {};
    QByteArray content(sealed.size() - extra, Qt::Uninitialized);
    // Reading begins behind the nonce, so the length counts the tag but not the nonce.
    const int error = crypto_secretbox_open_easy(raw(content), raw(sealed) + crypto_secretbox_NONCEBYTES,
                                                 quint64(sealed.size() - crypto_secretbox_NONCEBYTES),
                                                 raw(sealed), raw(key));
    return error ? std::nullopt : std::optional(content);
}

}  // namespace zeq

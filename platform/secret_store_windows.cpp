/*
 * Seals and opens bytes with the data protection of Windows, which ties them to the signed-in
 * user. Both directions share one helper: it lends the input to the system, copies the result out
 * and turns a refusal into a Failure with the system's error number.
 */
#include <windows.h>

#include <dpapi.h>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/secret_store.h"

namespace zeq {

namespace {

using Convert = BOOL(const DATA_BLOB& from, DATA_BLOB& to);

QByteArray converted(const QByteArray& content, Convert* convert) {
    // DATA_BLOB knows no pointer to const, but the system only reads this one.
    const DATA_BLOB from{DWORD(content.size()),
                         reinterpret_cast<BYTE*>(const_cast<char*>(content.constData()))};
    DATA_BLOB to{};
    if (!convert(from, to)) {
        throw Failure(FailureKind::device, u"protect a secret"_s, u"Windows error %1"_s.arg(GetLastError()));
    }
    const QByteArray result(reinterpret_cast<const char*>(to.pbData), qsizetype(to.cbData));
    // Windows allocated this buffer and leaves freeing it to the caller. After opening it holds
    // the plain secret, so it is wiped while it is still ours.
    SecureZeroMemory(to.pbData, to.cbData);
    LocalFree(to.pbData);
    return result;
}

}  // namespace

// Without windows of its own: a till has nobody to answer questions of the system.
QByteArray detail::sealForUser(const QByteArray& content) {
    return converted(content, [](const DATA_BLOB& from, DATA_BLOB& to) {
        return CryptProtectData(const_cast<DATA_BLOB*>(&from), nullptr, nullptr, nullptr, nullptr,
                                CRYPTPROTECT_UI_FORBIDDEN, &to);
    });
}

QByteArray detail::openForUser(const QByteArray& sealed) {
    return converted(sealed, [](const DATA_BLOB& from, DATA_BLOB& to) {
        return CryptUnprotectData(const_cast<DATA_BLOB*>(&from), nullptr, nullptr, nullptr, nullptr,
                                  CRYPTPROTECT_UI_FORBIDDEN, &to);
    });
}

}  // namespace zeq

#include <unistd.h>

#include <QCryptographicHash>
#include <QFile>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/sealed_bytes.h"
#include "platform/secret_store.h"

namespace zeq {

namespace {

/// Binds the files to this PC and user: a copy elsewhere can't be opened. Their mode keeps others out.
const QByteArray& userKey() {
    static const QByteArray key = [] {
        QFile machine(u"/etc/machine-id"_s);
        const QByteArray id = machine.open(QIODevice::ReadOnly) ? machine.readAll().trimmed() : QByteArray();
        return QCryptographicHash::hash("zeq secrets " + QByteArray::number(getuid()) + ' ' + id,
                                        QCryptographicHash::Sha256);
    }();
    return key;
}

}  // namespace

QByteArray detail::sealForUser(const QByteArray& content) {
    return sealBytes(userKey(), content);
}

QByteArray detail::openForUser(const QByteArray& sealed) {
    if (const auto content = openSealedBytes(userKey(), sealed)) return *content;
    throw Failure(FailureKind::device, u"open a secret"_s, u"it was sealed elsewhere or is damaged"_s);
}

}  // namespace zeq

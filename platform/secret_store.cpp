/*
 * Keeps each secret in a file of its own. Where isInMemory() holds for the folder it is stored as
 * plain UTF-8, elsewhere it goes through detail::sealForUser. All three operations ask the same
 * question of the same folder, so that what one writes the others find and understand.
 */
#include "platform/secret_store.h"

#include <QFile>

#include "app/core/data_folder.h"
#include "app/core/device_file.h"
#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/core/save_whole.h"

namespace zeq {

SecretStore::SecretStore(QString folder, QString profile)
    : folder_(std::move(folder)), profile_(std::move(profile)) {}

QString SecretStore::pathOf(const QString& key) const {
    // Key "mail" with profile "test" gives "mail.test.secret", without a profile "mail.secret".
    return folder_ + u'/' + key + (profile_.isEmpty() ? QString() : u'.' + profile_) + u".secret"_s;
}

std::optional<QString> SecretStore::read(const QString& key) const {
    if (isInMemory(folder_)) {
        const auto secret = DeviceFile(pathOf(key)).read();
        return secret ? std::optional(QString::fromUtf8(*secret)) : std::nullopt;
    }
    QFile file(pathOf(key));
    // A secret that was never stored is no error; one that is there but can't be read throws.
    if (!file.exists()) return {};
    if (!openToRead(file)) {
        throw Failure(FailureKind::file, u"read the secret "_s + key, file.errorString());
    }
    const QByteArray sealed = file.readAll();
    // readAll returns what it got even when it breaks off: only error() tells that from a whole
    // file.
    if (file.error() != QFile::NoError) {
        throw Failure(FailureKind::file, u"read the secret "_s + key, file.errorString());
    }
    return QString::fromUtf8(detail::openForUser(sealed));
}

void SecretStore::write(const QString& key, const QString& value) const {
    const QByteArray secret = value.toUtf8();
    const DeviceFile file(pathOf(key), DeviceFile::Readers::owner);
    file.write(isInMemory(folder_) ? secret : detail::sealForUser(secret));
}

void SecretStore::remove(const QString& key) const {
    if (isInMemory(folder_)) return DeviceFile(pathOf(key)).remove();
    QFile file(pathOf(key));
    // A file that is already gone counts as removed, so removing twice is fine.
    if (file.exists() && !file.remove()) {
        throw Failure(FailureKind::file, u"remove the secret "_s + key, file.errorString());
    }
}

}  // namespace zeq

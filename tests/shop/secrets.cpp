/*
 * Hashes and checks secrets with Argon2id, and finds a staff member's role codes through the role
 * records in the book.
 */
#include "tests/shop/secrets.h"

#include <argon2.h>

#include <QRandomGenerator>

namespace zeq::shop {

QString hashSecret(const QString& secret, HashCost cost) {
    // Left uninitialized because the loop overwrites all 16 bytes.
    QByteArray salt(16, Qt::Uninitialized);
    for (char& byte : salt)
        byte = char(QRandomGenerator::system()->bounded(256));
    QByteArray text = secret.toUtf8();
    std::array<char, 160> encoded{};
    int error = argon2id_hash_encoded(cost.passes, cost.kibibytes, cost.lanes, text.constData(), text.size(),
                                      salt.constData(), salt.size(), 32, encoded.data(), encoded.size());
    if (error)
        throw Failure(FailureKind::state, u"hash a secret"_s, QLatin1StringView(argon2_error_message(error)));
    return QString::fromLatin1(encoded.data());
}

// Cost and salt are read from the hash itself, so hashes made at other costs fit too. A malformed
// hash gives false, like a wrong secret.
bool secretFits(const QString& hash, const QString& secret) {
    QByteArray text = secret.toUtf8();
    return argon2id_verify(hash.toLatin1().constData(), text.constData(), text.size()) == ARGON2_OK;
}

// Ids without a role record are skipped; a staff record without "role_ids" throws.
QStringList roleCodesOf(const Business& business, const Json& staff) {
    QStringList codes;
    for (const Json& id : staff.at("role_ids"))
        if (const Json* role = business.book.find(u"roles"_s, id.get<QString>()))
            codes += textOf(*role, "code");
    return codes;
}

bool isOwner(const Business& business, const Json& staff) {
    return roleCodesOf(business, staff).contains(u"owner"_s);
}

}  // namespace zeq::shop

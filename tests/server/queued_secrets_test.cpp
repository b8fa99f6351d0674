/*
 * Checks the store that keeps each secret in a sealed file, and the sealing of secret fields
 * inside queued JSON. QueuedSecrets depends on the SecretStore it is given, so a payload sealed
 * through one store can't be opened through a store in another folder.
 */
#include "app/server/queued_secrets.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"

namespace zeq {
namespace {

TEST(SecretStore, KeepsSecretsApartSealedAndToItsOwner) {
    const QTemporaryDir folder;
    // Both use one folder, and the second argument becomes part of the file name, as in the path
    // opened below. That keeps two values under one secret name apart.
    const SecretStore plain(folder.path(), {}), bar(folder.path(), u"bar-2"_s);
    EXPECT_EQ(plain.read(u"zeq.device_credential"_s), std::nullopt);
    plain.write(u"zeq.device_credential"_s, u"зөвхөн надад"_s);
    EXPECT_EQ(bar.read(u"zeq.device_credential"_s), std::nullopt);
    bar.write(u"zeq.device_credential"_s, u"bar"_s);
    EXPECT_EQ(plain.read(u"zeq.device_credential"_s), u"зөвхөн надад"_s);

    QFile file(folder.filePath(u"zeq.device_credential.bar-2.secret"_s));
    EXPECT_EQ(int(file.permissions() & (QFile::ReadGroup | QFile::ReadOther)), 0);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    EXPECT_FALSE(file.readAll().contains("bar"));
    file.resize(file.size() - 1);
    file.close();
    // Damaged is not the same as missing: a missing credential ends the till's membership.
    EXPECT_THROW(bar.read(u"zeq.device_credential"_s), Failure);
    bar.remove(u"zeq.device_credential"_s);
    // Removing what is already gone must pass quietly.
    bar.remove(u"zeq.device_credential"_s);
    EXPECT_EQ(bar.read(u"zeq.device_credential"_s), std::nullopt);
}

TEST(QueuedSecrets, AreReadableOnlyWithTheKey) {
    const QTemporaryDir folder, elsewhere;
    const SecretStore store(folder.path(), {}), other(elsewhere.path(), {});
    const QueuedSecrets secrets(store);
    const Json payload =
        *parseJson(R"({"path":"/staff/employees/1/pin","body":{"pin":"4821","name":"Бат"}})");
    const Json sealed = secrets.seal(payload);
    EXPECT_FALSE(jsonBytes(sealed).contains("4821"));
    EXPECT_EQ(sealed["body"]["name"], "Бат");
    // Sealing a sealed payload and opening a plain one change nothing, so a caller needn't know
    // which of the two it holds.
    EXPECT_EQ(secrets.seal(sealed), sealed);
    EXPECT_EQ(secrets.open(sealed), payload);
    EXPECT_EQ(secrets.open(payload), payload);
    EXPECT_EQ(QueuedSecrets(other).open(sealed), std::nullopt);
    // Blanking is static and takes no key: it empties the secret value and leaves the rest
    // readable.
    EXPECT_EQ((*QueuedSecrets::blank(sealed))["body"], Json({{"pin", ""}, {"name", "Бат"}}));
    EXPECT_EQ(QueuedSecrets::blank(*parseJson(R"({"pin":"1","body":[]})")), std::nullopt);
}

}  // namespace
}  // namespace zeq

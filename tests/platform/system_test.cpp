/*
 * Tries the secret store, the program lock and the replacing of files on a real temporary folder.
 * The fixture owns that folder, so each test starts with an empty one and leaves nothing behind.
 * Its two helpers write a file through to the disk and read one back, which lets the tests compare
 * bytes and not just answers.
 */
#include <gtest/gtest.h>

#include <QDirIterator>
#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "platform/disk.h"
#include "platform/program_lock.h"
#include "platform/secret_store.h"

namespace zeq {
namespace {

class System : public testing::Test {
  protected:
    QString file(const QString& name, const QByteArray& content) const {
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        EXPECT_TRUE(flushToDisk(file));
        return file.fileName();
    }
    static QByteArray content(const QString& path) {
        QFile file(path);
        // The marker keeps a file that cannot be opened apart from one that is empty.
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray("(missing)");
    }

    const QTemporaryDir folder;
};

TEST_F(System, KeepsSecretsApartAndSealed) {
    // Both stores share one folder and differ in their second argument alone, so the same key must
    // lead to two separate secrets.
    const SecretStore store(folder.path(), {}), other(folder.path(), u"bar-2"_s);
    const QString key = u"zeq.device_credential"_s, secret = u"нууц түлхүүр 42"_s;
    EXPECT_EQ(store.read(key), std::nullopt);
    store.write(key, secret);
    EXPECT_EQ(other.read(key), std::nullopt);
    other.write(key, u"other"_s);
    EXPECT_EQ(store.read(key), secret);
    // Goes through hidden files and subfolders too: the secret's UTF-8 bytes may stand in none of
    // them.
    for (QDirIterator files(folder.path(), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
         files.hasNext();)
        EXPECT_FALSE(content(files.next()).contains(secret.toUtf8()));
    store.remove(key);
    EXPECT_EQ(store.read(key), std::nullopt);
    EXPECT_EQ(other.read(key), u"other"_s);
}

TEST_F(System, LocksOnce) {
    const QString path = folder.filePath(u"түгжээ.lock"_s);
    ProgramLock second(path);
    {
        ProgramLock first(path);
        EXPECT_EQ(first.take(), ProgramLock::Answer::mine);
        // Taking a lock that this object already holds answers mine again and does not count as a
        // clash.
        EXPECT_EQ(first.take(), ProgramLock::Answer::mine);
        EXPECT_EQ(second.take(), ProgramLock::Answer::taken);
    }
    // The first lock was destroyed with its block, which frees the path for the second.
    EXPECT_EQ(second.take(), ProgramLock::Answer::mine);
    // The folder "none" was never made, so no lock file can be created in it.
    EXPECT_EQ(ProgramLock(folder.filePath(u"none/lock"_s)).take(), ProgramLock::Answer::impossible);
}

TEST_F(System, PutsAFinishedFileInThePlaceOfAnother) {
    const QString old = file(u"тохиргоо.json"_s, "old");
    EXPECT_TRUE(replaceFile(file(u"new"_s, "new"), old));
    EXPECT_EQ(content(old), "new");
    // The first call moved the new file away, so this one has no source; it must fail and leave
    // the target as it was.
    EXPECT_FALSE(replaceFile(folder.filePath(u"new"_s), old));
    EXPECT_EQ(content(old), "new");
}

}  // namespace
}  // namespace zeq

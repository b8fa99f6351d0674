/*
 * Builds small zip packages, damages some of them byte by byte, and checks that extract() either
 * unpacks them or refuses with the expected reason. Everything goes through unpack(), which
 * returns that reason, or an empty string on success, and verifies each time that nothing beside
 * the target folder was touched. The temporary folder lasts for a whole test, so later packages
 * meet what earlier ones left in the target.
 */
#include "launcher/core/archive.h"

#include <gtest/gtest.h>
#include <zip.h>

#include <QTemporaryDir>
#include <QtEndian>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/packing.h"
#include "tests/launcher/files.h"

namespace zeq::install {
namespace {

// Unpacking wants this program at the top of the target folder. Packages with a bad entry carry it
// too, so that the bad entry is the only reason to refuse them.
const packing::Entry terminal{u"zeq_terminal.exe"_s, "program"};

class ArchiveTest : public testing::Test {
  protected:
    /// What unpacking refuses with, or nothing. Whatever it does, it does it inside of its folder.
    std::string unpack(const QByteArray& package) {
        writeFile(folder.filePath(u"package.zip"_s), package);
        writeFile(folder.filePath(u"outside/victim"_s), "untouched");
        std::string reason;
        try {
            extract(folder.filePath(u"package.zip"_s), folder.filePath(u"apps/release"_s));
        } catch (const Failure& failure) {
            reason = failure.what();
        }
        QStringList tree = treeOf(folder.path());
        erase_if(tree, [](const QString& path) { return path.startsWith(u"apps/release"); });
        // apps is expected after a refusal as well: the parent of the target exists by then, and
        // nothing else may.
        EXPECT_EQ(tree, (QStringList{u"apps"_s, u"outside"_s, u"outside/victim"_s, u"package.zip"_s}));
        EXPECT_EQ(readFile(folder.filePath(u"outside/victim"_s)), "untouched");
        return reason;
    }

    QTemporaryDir folder;
};

TEST_F(ArchiveTest, UnpacksProgramsThatRun) {
    // The odd path "a/./b//c" is tidied to a/b/c and not refused, and names beyond ASCII survive.
    EXPECT_EQ(unpack(packing::zipped({terminal, {u"a/./b//c"_s, "deep"}, {u"шрифт/Ж.ttf"_s, "ж"}})), "");
    const QDir release(folder.filePath(u"apps/release"_s));
    EXPECT_EQ(readFile(release.filePath(u"a/b/c"_s)), "deep");
    EXPECT_EQ(readFile(release.filePath(u"шрифт/Ж.ttf"_s)), "ж");
    EXPECT_TRUE(QFileInfo(release.filePath(u"zeq_terminal.exe"_s)).isExecutable());
    EXPECT_EQ(unpack(packing::zipped({{u"sub/zeq_terminal.exe"_s, "x"}})),
              "");  // the first one still lies there
}

TEST_F(ArchiveTest, LetsNoNameOutOfItsFolder) {
    const char* names[] = {"../outside/victim", "..\\outside\\victim", "/tmp/victim",
                           "\\\\server\\share\\victim", "a/../../outside/victim", "C:/victim", "C:victim",
                           "a/../..", "..",
                           // Windows reads these otherwise than they are written
                           ".. /outside/victim", ".../victim", "victim.", "victim ", "victim:stream", "a/NUL",
                           "com1.txt", "a\nb", "a*b"};
    for (const char* name : names) {
        const std::string reason = unpack(packing::zipped({terminal, {QString::fromUtf8(name), "evil"}}));
        // Only the start is compared, because the rest depends on the rule that was broken. The
        // two checks after the loop spell out whole messages.
        const std::string told = "package entry " + quoted(QString::fromUtf8(name)).toStdString();
        EXPECT_TRUE(reason.starts_with(told)) << name << ": " << reason;
    }
    EXPECT_EQ(unpack(packing::zipped({terminal, {u"a/../../x"_s, ""}})),
              "package entry \"a/../../x\" escapes the install directory");
    EXPECT_EQ(unpack(packing::zipped({terminal, {u"C:x"_s, ""}})), "package entry \"C:x\" names a drive");
}

/// Changes the archive's own directory, where the library writes what it is told only.
QByteArray patched(QByteArray package, const char* name, int offset, const QByteArray& bytes) {
    // In a zip file's central directory, 46 fixed bytes stand before each entry's name.
    constexpr int nameOffset = 46;
    // The name also stands in the local header before the content, so the last occurrence is the
    // one in the directory. Offsets count from the start of that record.
    const auto record = package.lastIndexOf(name) - nameOffset;
    return package.replace(record + offset, bytes.size(), bytes);
}

TEST_F(ArchiveTest, RefusesWhatOnlyLooksLikeAFile) {
    // The capital L keeps the two names apart, so that patched() finds the record of the link.
    // Afterwards it is replaced by a small one of the same length, which puts passwd below the
    // link.
    const QByteArray package =
        packing::zipped({terminal, {u"linked"_s, "/etc"}, {u"Linked/passwd"_s, "evil"}});
    const QByteArray link("\xff\xa1", 2);  // mode 0120777, the upper half of the attributes
    EXPECT_EQ(unpack(patched(package, "linked", 40, link).replace("Linked", "linked")),
              "package entry \"linked\" is neither a file nor a directory");
    // The length is given because a literal would end at its null; six bytes, as in "Linked", keep
    // all offsets valid.
    EXPECT_EQ(unpack(QByteArray(package).replace("Linked", QByteArray("Link\0d", 6))),
              "package entry name contains a null byte");
    const QByteArray plain = packing::zipped({terminal, {u"passwd"_s, "evil"}});
    // Changes the content but not its checksum.
    EXPECT_EQ(unpack(QByteArray(plain).replace("evil", "good")), "package is not readable: CRC error");
    EXPECT_TRUE(QString::fromStdString(unpack("no archive")).startsWith(u"package is not readable: "));
    EXPECT_TRUE(QString::fromStdString(unpack("PK")).startsWith(u"package is not readable: "));
    EXPECT_EQ(unpack({}), "package is not readable: it is empty");
}

TEST_F(ArchiveTest, StopsBeforeABombGoesOff) {
    const QByteArray package = packing::zipped({terminal, {u"bomb"_s, "small"}});
    QByteArray size(4, '\0');
    // The program takes 7 bytes, so the entry claims 1073741824 - 7 + 1 = 1073741818, and both
    // together are one byte over the limit. Its real content is still five bytes.
    qToLittleEndian(quint32(expandedLimit - terminal.content.size() + 1), size.data());
    EXPECT_EQ(unpack(patched(package, "bomb", 24, size)), "package expands beyond 1073741824 bytes");
    EXPECT_FALSE(QFileInfo::exists(folder.filePath(u"apps/release/bomb"_s)));
}

}  // namespace
}  // namespace zeq::install

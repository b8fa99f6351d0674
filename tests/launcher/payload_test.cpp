#include "launcher/core/payload.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QtEndian>

#include "app/core/literals.h"
#include "launcher/core/packing.h"
#include "tests/launcher/files.h"

namespace zeq::setup {
namespace {

/// As much of a program for Windows as says where its signature begins.
QByteArray program(qsizetype signatureAt = 0) {
    constexpr int header = 0x80, signature = header + 24 + 112 + 4 * 8;
    QByteArray bytes(512, '\0');
    bytes.replace(0, 2, "MZ").replace(header, 2, "PE");
    qToLittleEndian<quint32>(header, bytes.data() + 0x3c);
    qToLittleEndian<quint32>(quint32(signatureAt), bytes.data() + signature);
    return bytes;
}

TEST(PayloadTest, IsFoundBeforeASignatureForWindows) {
    const QTemporaryDir folder;
    const QString file = folder.filePath(u"setup.exe"_s), copy = folder.filePath(u"launcher.exe"_s);
    // Signatures begin at multiples of eight: the installers of these packages need none to seven bytes
    // before theirs.
    for (int size = 0; size < 8; ++size) {
        const QByteArray package(size, 'x');
        const qsizetype end = packing::installer(program(), package, u"1.4.0"_s).size();
        const qsizetype signatureAt = (end + 7) / 8 * 8;
        const QByteArray plain = packing::installer(program(signatureAt), package, u"1.4.0"_s);
        const QByteArray signedOne = plain + QByteArray(signatureAt - end, '\0') + QByteArray(64, 's');
        for (const auto& [installer, launcher] :
             {std::pair(plain, program(signatureAt)), std::pair(signedOne, signedOne)}) {
            writeFile(file, installer);
            const Payload payload(file);
            EXPECT_EQ(payload.release(), u"1.4.0");
            payload.copyProgram(copy);
            EXPECT_EQ(readFile(copy), launcher);
        }
    }
}

}  // namespace
}  // namespace zeq::setup

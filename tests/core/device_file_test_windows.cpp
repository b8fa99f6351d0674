#include <windows.h>

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>
#include <QThread>
#include <thread>

#include "app/core/device_file.h"

namespace zeq {

// A virus scanner or a backup. Windows replaces no file while one is read.
TEST(DeviceFile, WaitsForWhoReadsItsFile) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(u"zeq_hardware.json"_s));
    file.write("before");
    auto reader = std::make_unique<QFile>(file.path());
    ASSERT_TRUE(reader->open(QIODevice::ReadOnly));
    std::thread end([&reader] {
        QThread::msleep(300);
        reader.reset();
    });
    QElapsedTimer time;
    time.start();
    EXPECT_NO_THROW(file.write("after"));
    EXPECT_GE(time.elapsed(), 250) << "nobody kept the file";
    end.join();
    EXPECT_EQ(file.read(), QByteArray("after"));
}

// Taken for a missing one, the printers would be gone, and soon another list in their place.
TEST(DeviceFile, WaitsForWhoKeepsItsFileToItself) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(QStringLiteral("zeq_hardware.json")));
    file.write("printers");
    const HANDLE held =
        CreateFileW(file.path().toStdWString().c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr);
    ASSERT_NE(held, INVALID_HANDLE_VALUE);
    std::thread end([held] {
        QThread::msleep(300);
        CloseHandle(held);
    });
    EXPECT_EQ(file.read(), QByteArray("printers"));
    end.join();
}

}  // namespace zeq

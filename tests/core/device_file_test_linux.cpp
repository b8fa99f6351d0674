/*
 * Checks that a write which fails on a full disk throws Failure and leaves the earlier content in
 * place.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/device_file.h"
#include "app/core/error.h"
#include "app/core/literals.h"
#include "tests/support/full_disk_linux.h"

namespace zeq {
namespace {

TEST(DeviceFile, KeepsWhatStoodThereWhenTheDiskIsFull) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(u"zeq_hardware.json"_s));
    file.write("printers");
    {
        // The disk is full only inside this block.
        const FullDisk full;
        EXPECT_THROW(file.write("others"), Failure);
    }
    EXPECT_EQ(file.read(), "printers");
}

}  // namespace
}  // namespace zeq

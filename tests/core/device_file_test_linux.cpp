#include <gtest/gtest.h>
#include <sys/resource.h>

#include <QTemporaryDir>
#include <csignal>

#include "app/core/device_file.h"
#include "app/core/error.h"
#include "app/core/literals.h"

namespace zeq {
namespace {

/// While one lives, no file takes a byte more.
class FullDisk {
  public:
    FullDisk() {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before_);
        const rlimit none{0, before_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

  private:
    rlimit before_{};
};

TEST(DeviceFile, KeepsWhatStoodThereWhenTheDiskIsFull) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(u"zeq_hardware.json"_s));
    file.write("printers");
    {
        const FullDisk full;
        EXPECT_THROW(file.write("others"), Failure);
    }
    EXPECT_EQ(file.read(), "printers");
}

}  // namespace
}  // namespace zeq

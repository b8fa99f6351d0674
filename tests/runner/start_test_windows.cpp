#include <windows.h>

#include <QTimer>

#include "tests/runner/start.h"

namespace zeq {
namespace {

// A virus scanner: nobody else may even read the file meanwhile.
TEST_F(Start, WaitsForWhoeverHoldsItsData) {
    const HANDLE held = CreateFileW(QDir::toNativeSeparators(data).toStdWString().c_str(), GENERIC_READ, 0,
                                    nullptr, OPEN_EXISTING, 0, nullptr);
    ASSERT_NE(held, INVALID_HANDLE_VALUE);
    start();
    EXPECT_TRUE(tells("preparing"));
    // Longer than SQLite waits by itself.
    QTimer::singleShot(3000, [held] { CloseHandle(held); });
    EXPECT_TRUE(tells("opened"));
}

}  // namespace
}  // namespace zeq

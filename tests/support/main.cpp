#include <gmock/gmock.h>

#ifdef ZEQ_TEST_WIDGETS
#include <QApplication>
using Application = QApplication;
#else
#include <QCoreApplication>
using Application = QCoreApplication;
#endif

int main(int argc, char** argv) {
#ifdef ZEQ_TEST_ON_SCREEN
    const char* platform = "xcb";
#else
    const char* platform = "offscreen";
#endif
    // As CTest does, when somebody starts them by hand.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", platform);
    Application application(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}

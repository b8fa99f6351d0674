#include <gmock/gmock.h>

#include "app/core/wrong_clock.h"
#include "platform/desktop.h"
#include "platform/program_end.h"
#include "tests/support/in_vain.h"

#ifdef ZEQ_TEST_WIDGETS
#include <QApplication>
using Application = QApplication;
#else
#include <QCoreApplication>
using Application = QCoreApplication;
#endif

namespace {

/// Every test begins at a Tuesday's noon: what it finds depends neither on a Sunday's hours nor on midnight.
class NoonClock : public testing::EmptyTestEventListener {
  public:
    NoonClock() {
        using namespace zeq;
        // Programs that a test starts live at the same time as it does.
        const char* const name = "ZEQ_TEST_CLOCK_AHEAD";
        if (!qEnvironmentVariableIsSet(name)) {
            const QDate tuesday = today().addDays((9 - today().dayOfWeek()) % 7);
            qputenv(name, QByteArray::number(qint64((startOfDay(tuesday) + 12h - now()).count())));
        }
        ahead_ = milliseconds(qEnvironmentVariableIntValue(name));
    }
    void OnTestStart(const testing::TestInfo&) override { zeq::setClockWrong(ahead_); }

  private:
    zeq::milliseconds ahead_;
};

#ifdef ZEQ_TEST_WIDGETS
QString namesShown() {
    QStringList names;
    for (const QWidget* widget : QApplication::allWidgets()) {
        const QString name = widget->objectName();
        if (widget->isVisible() && !name.isEmpty() && !name.startsWith(QStringLiteral("qt_"))) names += name;
    }
    names.sort();
    return names.join(u' ');
}
#endif

int runTests(int argc, char** argv) {
#ifdef ZEQ_TEST_ON_SCREEN
    const char* platform = "xcb";
#else
    const char* platform = "offscreen";
#endif
    // As CTest does, when somebody starts them by hand.
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", platform);
#ifdef ZEQ_TEST_WIDGETS
    // As the till does.
    QApplication::setStyle(QStringLiteral("Fusion"));
    zeq::whatIsShown = namesShown;
#endif
    Application application(argc, argv);
    testing::InitGoogleMock(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new NoonClock);
    return RUN_ALL_TESTS();
}

}  // namespace

int main(int argc, char** argv) {
    // On Windows tests see the windows that a shop sees.
    zeq::prepareDesktop();
    zeq::endProgram(runTests(argc, argv));
}

#include <QApplication>
#include <QDeadlineTimer>
#include <QNetworkProxyFactory>

#include "app/core/data_folder.h"
#include "app/core/device_settings.h"
#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/damaged_data.h"
#include "app/database/database.h"
#include "app/database/error_reports.h"
#include "app/shell/startup.h"
#include "app/shell/ui/refusal_screen.h"
#include "app/shell/window_channel.h"
#include "app/text/fonts.h"
#include "platform/console.h"
#include "platform/program_end.h"
#include "platform/program_lock.h"
#include "platform/system_service.h"
#include "runner/front_calls.h"
#include "runner/start_report.h"
#include "runner/windows.h"

using namespace zeq;

namespace {

/// An exception that leaves an event's handler would end the till in the middle of a sale: it is reported
/// instead.
class TillApplication : public QApplication {
  public:
    using QApplication::QApplication;
    bool notify(QObject* receiver, QEvent* event) override {
        try {
            return QApplication::notify(receiver, event);
        } catch (...) {
            reportFailure(std::current_exception(), u"handle an event"_s);
            return true;
        }
    }
};

/// The message on the screen and on the console, in place of the till.
int refuse(const QString& message, const QByteArray& report = "refused") {
    reportStart(report);
    QApplication::setQuitOnLastWindowClosed(true);
    writeError(message);
    Theme theme(ThemeModeChoice::system);
    const Desktop desktop;
    const auto followDesktop = [&] { theme.setPlatformDark(desktop.look()->isDark); };
    followDesktop();
    Stage stage(theme);
    desktop.look().watch(&stage, followDesktop);
    stage.setWindowTitle(u"ZEQ POS · Касс"_s);
    stage.setContent(refusalScreen(message));
    stage.resize(900, 600);
    stage.show();
    QApplication::exec();
    return 1;
}

int runTill(Till& till, WindowChannel& channel) {
    try {
        TillWindows windows(till, channel);
        till.start();
        windows.show();
        std::optional<FrontCalls> calls;
        if (!till.isPreview()) calls.emplace(till.settings().folder(), [&windows] { windows.comeToFront(); });
        return QApplication::exec();
    } catch (...) {
        recordAppError(till.database(), std::current_exception(), {}, u"fatal"_s);
        throw;
    }
}

/// Beside the shop's own till, or on a PC that has none: it touches neither its folder nor its lock.
int runPreview(const QString& business) {
    // What the launcher hears of is the shop's till.
    for (const char* file : {"ZEQ_START_REPORT_FILE", "ZEQ_UPDATE_REQUEST_FILE"})
        qunsetenv(file);
    WindowChannel channel;
    Till till({.folder = memoryFolder(),
               .printerFolder = qEnvironmentVariable("ZEQ_PRINTER_FOLDER"),
               .previewOf = business},
              channel);
    return runTill(till, channel);
}

int run() {
    // "--preview" or "--preview=salon"
    for (const QString& argument : QApplication::arguments().mid(1)) {
        if (argument.section(u'=', 0, 0) == u"--preview") return runPreview(argument.section(u'=', 1));
    }
    const auto server =
        resolveApiUrl(QApplication::arguments().mid(1), QProcessEnvironment::systemEnvironment());
    if (const auto refusal = apiUrlRefusal(server)) return refuse(*refusal);

    const auto profile = tillProfileFrom(qEnvironmentVariable("ZEQ_TILL_PROFILE"));
    const QString folder = dataFolder(profile);
    ProgramLock lock(folder + u"/zeq_terminal.lock"_s);
    auto turn = lock.take();
    // One that has been closed may need a while for its end, and one that opens has no window yet.
    for (const QDeadlineTimer end(10s); turn == ProgramLock::Answer::taken && !end.hasExpired();
         turn = lock.takeWithin(500ms)) {
        if (!FrontCalls::call(folder)) continue;
        reportStart("refused");
        return 0;
    }
    switch (turn) {
        case ProgramLock::Answer::taken:
            return refuse(secondCopyRefusal());
        case ProgramLock::Answer::impossible:
            return refuse(folderRefusal(folder));
        case ProgramLock::Answer::mine:
            break;
    }
    WindowChannel channel;
    Till::Place place{folder, profile.value_or(QString()), server.address};
    // A played one, as ZEQ_PRINTER_FOLDER plays printers.
    if (const QString played = qEnvironmentVariable("ZEQ_TAX_SERVICE"); !played.isEmpty())
        place.taxService.address = played;
    place.taxService.authorityHosts = resolveTaxHosts(QProcessEnvironment::systemEnvironment());
    place.taxService.start = [] { startSystemService(u"PosService"_s); };
    place.mapAddress = resolveMapUrl(QProcessEnvironment::systemEnvironment());
    place.printerFolder = qEnvironmentVariable("ZEQ_PRINTER_FOLDER");
    std::optional<Till> till(std::in_place, place, channel);
    // The first start of a release may copy years of sales.
    reportStart("preparing");
    if (const auto refusal = databaseRefusal(till->database(), folder)) {
        // It would try to open them again and again behind the message.
        till.reset();
        return refuse(refusal->text, refusal->isNewer ? "newer data" : "refused");
    }
    reportStart("prepared");
    try {
        return runTill(*till, channel);
    } catch (const DamagedData&) {
        till.reset();
        return refuse(folderRefusal(folder));
    }
}

int runApplication(int& argc, char** argv) {
    // The same on every system: what Linux shows is what shops get.
    QApplication::setStyle(u"Fusion"_s);
    TillApplication application(argc, argv);
    // Windows would look for a proxy first, for ten seconds where the line is down, and Qt waits for that in
    // the thread that paints.
    QNetworkProxyFactory::setUseSystemConfiguration(false);
    QApplication::setApplicationName(u"ZEQ POS"_s);
    QApplication::setApplicationVersion(QStringLiteral(ZEQ_VERSION));
    QApplication::setQuitOnLastWindowClosed(false);
    try {
        return run();
    } catch (...) {
        return refuse(failedStartText(describe(std::current_exception())), "failed");
    }
}

}  // namespace

int main(int argc, char** argv) {
    attachParentConsole();
    prepareDesktop();
    endProgram(runApplication(argc, argv));
}

/*
 * Removes ZEQ, either at once in the console with -yes or after asking in a window. Without -yes a
 * process lacking administrator's rights starts itself again with them and ends; the elevated one
 * passes that check and opens the window.
 */
#include <QApplication>

#include "app/core/literals.h"
#include "launcher/card/uninstall_window.h"
#include "launcher/core/flags.h"
#include "launcher/core/uninstaller.h"
#include "launcher/programs/mains.h"
#include "launcher/programs/run_task.h"
#include "platform/console.h"
#include "platform/elevation.h"

int zeq::uninstallMain(int& argc, char** argv) {
    const setup::Report report = [](const QString& line) { writeOutput(line + u'\n'); };
    {
        const QCoreApplication application(argc, argv);
        bool yes = false;
        if (const auto code =
                readFlags(application.arguments(), {{u"yes"_s, u"remove ZEQ without asking"_s, &yes}})) {
            return *code;
        }
        const QString program = QCoreApplication::applicationFilePath();
        try {
            // This way never asks for more rights: it works with those the caller has.
            if (yes) {
                setup::uninstall(program, report);
                return 0;
            }
            if (!isElevated()) {
                // Without arguments the new process comes back to this point, finds itself
                // elevated and goes on to the window.
                runElevated(program, {});
                return 0;
            }
        } catch (const Failure& failure) {
            writeError(u"ZEQ uninstall failed: %1\n"_s.arg(failure.text()));
            return 1;
        }
    }
    const QApplication application(argc, argv);
    QGuiApplication::setQuitOnLastWindowClosed(false);
    return runTask(setup::runUninstallWindow(QCoreApplication::applicationFilePath(), report));
}

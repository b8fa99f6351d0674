#pragma once

#include <QDeadlineTimer>

#include "app/printing/printer_settings.h"
#include "platform/raw_printers.h"

namespace zeq {

struct PrintJob {
    /// Labels are the only ones for which printers speak another language.
    enum Kind { paper, drawerPulse, labels };

    Kind kind = paper;
    /// For the system's list of jobs.
    QString name;
    QByteArray bytes;
};

/// What this run of the program knows of a printer.
struct PrinterHabits {
    /// It may still wait for the rest of a picture, and would take whatever comes next for it.
    bool wasCutOff = false;
    /// Whether it tells how its paper is; none: nobody knows yet.
    std::optional<bool> tellsPaper;
    int silentJobs = 0;
    /// Whether it does so behind a job, too.
    bool tellsPaperAtTheEnd = true;
    /// Until then nothing waits as long once more.
    QDeadlineTimer waitedInVain = {};
};

/// Brings a job to a printer that may be busy with another till, slow, out of paper, or switched off in the
/// middle. Waits for it: not for the thread that draws.
std::optional<PrintProblem> sendOverNetwork(const NetworkPrinter& printer, const PrintJob& job,
                                            PrinterHabits& habits);

}  // namespace zeq

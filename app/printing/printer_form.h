#pragma once

#include "app/printing/printer_settings.h"

namespace zeq {

/// A printer while a person edits it. Without an id it was never saved; its connection is what stands here.
struct PrinterForm : PrinterConfig {
    bool isNetwork = false;
    QString systemPrinter;
    QString host;
    QString port = QStringLiteral("9100");

    /// A name that nobody typed follows the role. `stations`: of the kitchen.
    void setRole(PrinterRole wanted, const QStringList& stations, const HardwareSettings& settings);
    /// None: the port can't be one.
    std::optional<PrinterConfig> printer() const;
};
/// Null: a new one, for the first role that the till still lacks.
PrinterForm printerFormOf(const PrinterConfig* printer, const HardwareSettings& settings,
                          const QStringList& stations = {});

/// Stations of the kitchen that no printer is called after yet. `id`: the printer that is asked for.
QStringList stationsWithoutPrinter(const QStringList& stations, const QString& id,
                                   const HardwareSettings& settings);

enum class PrinterProblem { portWrong, nameRequired, nameTaken, connectionRequired, roleTaken };
/// What keeps the printer from being saved.
std::optional<PrinterProblem> problemOf(const PrinterConfig& printer, const HardwareSettings& settings);
QString problemText(PrinterProblem problem, bool isNetwork);

/// Whether another printer than this one has the role; kitchens may have any number.
bool isRoleTaken(PrinterRole role, const QString& id, const HardwareSettings& settings);
/// Tests print what was saved: whether the form says anything else.
bool differsFromSaved(const PrinterForm& form, const PrinterConfig* saved);

QString newPrinterId();
/// "Баримт · 80 мм"
QString printerSubtitle(const PrinterConfig& printer);
/// "+0.5 мм", from half millimetres.
QString offsetText(int halves);

}  // namespace zeq

/*
 * Keeps the settings of printers and scale in one file and publishes them to observers. Edits work
 * on a copy of the current settings and go through change(), which writes the file before it
 * publishes. Test results skip change() and are only published.
 */
#include "app/printing/hardware.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

// Null when no printer has this id. The pointer leads into settings.printers, so adding or erasing
// a printer may end it.
PrinterConfig* printerIn(HardwareSettings& settings, const QString& id) {
    return const_cast<PrinterConfig*>(std::as_const(settings).printer(id));
}

}  // namespace

Hardware::Hardware(const QString& folder)
    : file_(folder + u"/zeq_hardware.json"_s),
      settings_(hardwareFromJson(file_.readJson().value_or(Json()))) {}

void Hardware::change(HardwareSettings settings) {
    // Writing comes first: if it throws, observers never see settings that the file doesn't hold.
    file_.writeJson(hardwareToJson(settings));
    settings_.set(std::move(settings));
}

void Hardware::putPrinter(PrinterConfig printer) {
    HardwareSettings settings = *settings_;
    PrinterConfig* present = printerIn(settings, printer.id);
    // A test result brought along by the caller is dropped; only the stored one counts, and only
    // while the output stays the same.
    printer.lastTest = present && sameOutput(*present, printer) ? present->lastTest : std::nullopt;
    if (present) {
        *present = std::move(printer);
    } else {
        settings.printers.push_back(std::move(printer));
    }
    change(std::move(settings));
}

void Hardware::removePrinter(const QString& id) {
    HardwareSettings settings = *settings_;
    std::erase_if(settings.printers, [&](const PrinterConfig& printer) { return printer.id == id; });
    change(std::move(settings));
}

void Hardware::setScalePort(const QString& port) {
    HardwareSettings settings = *settings_;
    // A test speaks for the port it was made on. " COM3 " entered over "COM3" is the same port
    // once trimmed and keeps its result.
    if (settings.scalePort != port.trimmed()) settings.scaleTest.reset();
    settings.scalePort = port.trimmed();
    change(std::move(settings));
}

void Hardware::notePrinterTest(const QString& id, bool succeeded) {
    HardwareSettings settings = *settings_;
    PrinterConfig* printer = printerIn(settings, id);
    if (!printer) return;
    printer->lastTest = DeviceTest{succeeded, now()};
    settings_.set(std::move(settings));
}

void Hardware::noteScaleTest(bool succeeded) {
    HardwareSettings settings = *settings_;
    settings.scaleTest = DeviceTest{succeeded, now()};
    settings_.set(std::move(settings));
}

}  // namespace zeq

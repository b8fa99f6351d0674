#pragma once

#include "app/core/device_file.h"
#include "app/core/observable.h"
#include "app/printing/printer_settings.h"

namespace zeq {

/// The till's devices as its file keeps them.
class Hardware {
  public:
    explicit Hardware(const QString& folder);

    const Observable<HardwareSettings>& settings() const { return settings_; }

    /// Throws when the file can't be written; everything stays as it was then.
    void change(HardwareSettings settings);
    /// Adds the printer, or puts it in the place of the one with its id. What a test has shown of that one
    /// stays while both print alike.
    void putPrinter(PrinterConfig printer);
    void removePrinter(const QString& id);
    void setScalePort(const QString& port);

    /// For this run only. Nothing when the printer is gone.
    void notePrinterTest(const QString& id, bool succeeded);
    void noteScaleTest(bool succeeded);

  private:
    DeviceFile file_;
    Observable<HardwareSettings> settings_;
};

}  // namespace zeq

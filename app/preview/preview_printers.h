#pragma once

#include "platform/raw_printers.h"

namespace zeq {

/// The printers of this PC, and one that takes every paper and prints none: a till needs one to sell.
class PreviewPrinters : public RawPrinters {
  public:
    explicit PreviewPrinters(std::shared_ptr<RawPrinters> others) : others_(std::move(others)) {}

    static QString silentPrinter() { return QStringLiteral("Туршилтын принтер"); }

    QStringList names() override { return QStringList{silentPrinter()} + others_->names(); }
    std::optional<PrintProblem> send(const QString& printer, const QString& job,
                                     const QByteArray& bytes) override {
        if (printer == silentPrinter()) return {};
        return others_->send(printer, job, bytes);
    }

  private:
    std::shared_ptr<RawPrinters> others_;
};

}  // namespace zeq

#pragma once

#include <QStringList>
#include <memory>
#include <optional>

namespace zeq {

/// Why a paper didn't come out. `brokeOff`: a part of it may have; `unreadable`: what should be on it.
enum class PrintProblem { noPrinter, away, noPaper, brokeOff, unreadable };

/// The printers that the system knows, which take bytes as they are. Every call may wait for a device: not
/// for the thread that draws.
class RawPrinters {
  public:
    virtual ~RawPrinters() = default;

    virtual QStringList names() = 0;
    /// None: the printer took all bytes. `away`: there is no such printer, or it is off line or paused.
    virtual std::optional<PrintProblem> send(const QString& printer, const QString& job,
                                             const QByteArray& bytes) = 0;
};

std::shared_ptr<RawPrinters> systemPrinters();

/// Printers that are played by a folder, for tests and trials: each job becomes a file in the folder of its
/// printer, such as "0001 ZEQ test.bin".
class FolderPrinters : public RawPrinters {
  public:
    explicit FolderPrinters(QString folder) : folder_(std::move(folder)) {}

    /// The folders that are there.
    QStringList names() override;
    std::optional<PrintProblem> send(const QString& printer, const QString& job,
                                     const QByteArray& bytes) override;

  private:
    QString folder_;
};

/// Those of the folder, or the system's when it is empty.
std::shared_ptr<RawPrinters> printersIn(const QString& folder);

}  // namespace zeq

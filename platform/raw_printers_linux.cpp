/*
 * Reaches the system's queues through the commands lpstat and lp. The bytes travel in a temporary
 * file, which lives until send returns, and so until lp has ended.
 */
#include <QTemporaryFile>

#include "app/core/literals.h"
#include "platform/command.h"
#include "platform/raw_printers.h"

namespace zeq {

namespace {

/// The system's own queues, through its two commands.
class QueuedPrinters : public RawPrinters {
  public:
    QStringList names() override {
        const CommandResult result = runCommand(u"lpstat"_s, {u"-e"_s});
        return result.succeeded() ? result.output.split(u'\n', Qt::SkipEmptyParts) : QStringList();
    }

    std::optional<PrintProblem> send(const QString& printer, const QString& job,
                                     const QByteArray& bytes) override {
        QTemporaryFile file;
        // lp opens the file by its name and would miss what is still in Qt's buffer.
        if (!file.open() || file.write(bytes) != bytes.size() || !file.flush()) return PrintProblem::away;
        // "raw" keeps the queue from converting the bytes; "--" ends the options, so that the path
        // can't be taken for one.
        const QStringList arguments{u"-d"_s, printer, u"-o"_s, u"raw"_s,
                                    u"-t"_s, job,     u"--"_s, file.fileName()};
        // Success means that the queue took the job, not that the paper came out.
        if (runCommand(u"lp"_s, arguments).succeeded()) return {};
        return PrintProblem::away;
    }
};

}  // namespace

std::shared_ptr<RawPrinters> systemPrinters() {
    return std::make_shared<QueuedPrinters>();
}

}  // namespace zeq

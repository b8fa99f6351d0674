#include "app/printing/print_queue.h"

#include <QNetworkProxy>
#include <QTcpSocket>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr int patienceMilliseconds = 4000;

QString deviceOf(const PrinterConnection& connection) {
    if (const auto* system = std::get_if<SystemPrinter>(&connection)) return system->name;
    const auto& network = std::get<NetworkPrinter>(connection);
    return u"//"_s + network.host.trimmed() + u':' + QString::number(network.port);
}

}  // namespace

bool sendOverNetwork(const NetworkPrinter& printer, const QByteArray& bytes) {
    QTcpSocket line;
    line.setProxy(QNetworkProxy::NoProxy);
    line.connectToHost(printer.host.trimmed(), quint16(printer.port));
    if (!line.waitForConnected(patienceMilliseconds) || line.write(bytes) != bytes.size()) return false;
    while (line.bytesToWrite() > 0) {
        if (!line.waitForBytesWritten(patienceMilliseconds)) return false;
    }
    line.disconnectFromHost();
    if (line.state() != QAbstractSocket::UnconnectedState) line.waitForDisconnected(patienceMilliseconds);
    return true;
}

Task<bool> PrintQueue::send(PrinterConnection printer, QString job, QByteArray bytes) {
    if (!isUsable(printer)) co_return false;
    co_return co_await runFor(jobs_, sendInTurn(std::move(printer), std::move(job), std::move(bytes)));
}

Task<bool> PrintQueue::sendInTurn(PrinterConnection printer, QString job, QByteArray bytes) {
    Turn turn(turns_[deviceOf(printer)]);
    co_await turn.came;
    auto work = [printers = printers_, printer, job, bytes] {
        if (const auto* system = std::get_if<SystemPrinter>(&printer))
            return printers->send(system->name, job, bytes);
        return sendOverNetwork(std::get<NetworkPrinter>(printer), bytes);
    };
    try {
        co_return co_await onWorker(std::move(work));
    } catch (...) {
        reportFailure(std::current_exception(), u"print "_s + job);
    }
    co_return false;
}

}  // namespace zeq

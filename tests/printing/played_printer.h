#pragma once

#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include "app/printing/printer_settings.h"

namespace zeq {

/// A receipt printer on the network with every bad habit: it serves one computer at a time and turns the
/// others away, rests after the drawer's pulse, waits for the rest of a picture that broke off, and stops
/// where its roll ends.
class PlayedPrinter : public QTcpServer {
  public:
    PlayedPrinter() {
        // Closed, it would be free for other tests, and for a till that meets itself there.
        held_.bind(QHostAddress::LocalHost, 0, QTcpSocket::ShareAddress);
        port_ = held_.localPort();
        listen(QHostAddress::LocalHost, port_);
        connect(this, &QTcpServer::newConnection, this, [this] { serve(nextPendingConnection()); });
    }
    PrinterConnection address() const { return NetworkPrinter{QStringLiteral("127.0.0.1"), port_}; }

    /// Whole ones: how black their pictures are, which tells them apart.
    std::vector<int> papers;
    int drawerPulses = 0;
    /// What it took for letters.
    int letters = 0;
    /// Rows that are left on the roll.
    int roll = 1 << 30;
    /// The plug is pulled after so many bytes.
    qsizetype plug = 1 << 30;
    bool tellsPaper = true;
    /// Only somebody who hasn't sent anything yet is told.
    bool tellsAtTheBeginningOnly = false;

    void putNewRoll() {
        roll = 1 << 30;
        work();
    }

  private:
    void serve(QTcpSocket* line) {
        close();
        line_ = line;
        isFresh_ = true;
        // What it can't work off it leaves on the line.
        line->setReadBufferSize(4096);
        connect(line, &QTcpSocket::readyRead, this, [this] { work(); });
        connect(line, &QTcpSocket::disconnected, this, [this, line] {
            work();
            line_ = nullptr;
            line->deleteLater();
            QTimer::singleShot(std::exchange(isTired_, false) ? 50 : 0, this,
                               [this] { listen(QHostAddress::LocalHost, port_); });
        });
    }

    void work() {
        do {
            while (takeOne()) {
            }
        } while (readOn());
    }

    bool readOn() {
        if (!line_ || line_->bytesAvailable() == 0 || waiting_.size() >= 8192) return false;
        QByteArray part = line_->read(4096);
        if ((plug -= part.size()) < 0) {
            pullPlug();
            return false;
        }
        answer(part);
        waiting_ += part;
        isFresh_ = false;
        return true;
    }

    // Printers answer this at once, whatever they are doing.
    void answer(QByteArray& part) {
        const QByteArray question("\x10\x04\x04", 3);
        if (!tellsPaper) return;
        const bool first = isFresh_ && part.startsWith(question);
        if (!first && (tellsAtTheBeginningOnly || !part.endsWith(question))) return;
        first ? part.remove(0, 3) : part.remove(part.size() - 3, 3);
        line_->write(roll > 0 ? "\x12" : "\x72", 1);
    }

    void pullPlug() {
        plug = 1 << 30;
        waiting_.clear();
        rowsToCome_ = black_ = 0;
        line_->abort();
    }

    bool takeOne() {
        if (rowsToCome_ > 0) return takeRow();
        if (waiting_.isEmpty()) return false;
        const struct {
            QByteArray start;
            int size;
        } commands[] = {{"\x1b@", 2},
                        {QByteArray("\x1dv0\0", 4), 8},
                        {"\x1b\x64", 3},
                        {"\x1dVB", 4},
                        {"\x1bp", 5},
                        {QByteArray("\0", 1), 1},
                        {QByteArray("\x10\x04\x04", 3), 3}};
        for (const auto& command : commands) {
            if (!waiting_.startsWith(command.start)) continue;
            if (waiting_.size() < command.size) return false;
            const QByteArray taken = waiting_.left(command.size);
            waiting_.remove(0, command.size);
            carryOut(taken);
            return true;
        }
        if (waiting_.size() < 4 && (waiting_[0] == '\x1b' || waiting_[0] == '\x1d')) return false;
        waiting_.remove(0, 1);
        ++letters;
        return true;
    }

    void carryOut(const QByteArray& command) {
        if (command.startsWith("\x1b@")) black_ = 0;
        if (command.startsWith("\x1dv0")) {
            rowBytes_ = uchar(command[4]) + 256 * uchar(command[5]);
            rowsToCome_ = uchar(command[6]) + 256 * uchar(command[7]);
        }
        if (command.startsWith("\x1dVB")) papers.push_back(std::exchange(black_, 0));
        if (command.startsWith("\x1bp")) {
            ++drawerPulses;
            isTired_ = true;
        }
    }

    bool takeRow() {
        if (waiting_.size() < rowBytes_ || roll <= 0) return false;
        for (const char byte : waiting_.left(rowBytes_))
            black_ += std::popcount(uchar(byte));
        waiting_.remove(0, rowBytes_);
        --rowsToCome_;
        --roll;
        return true;
    }

    QTcpSocket held_;
    quint16 port_ = 0;
    QTcpSocket* line_ = nullptr;
    bool isFresh_ = false;
    bool isTired_ = false;
    QByteArray waiting_;
    int rowBytes_ = 0;
    int rowsToCome_ = 0;
    int black_ = 0;
};

}  // namespace zeq

#pragma once

#include <QStringList>
#include <functional>
#include <memory>

namespace zeq {

/// A serial port that is being read (9600 baud, 8 data bits, no parity, 1 stop bit) on a thread of its own.
class SerialPort {
  public:
    /// Called on that thread. Empty: the port is lost, and nothing more comes.
    using Take = std::function<void(const QByteArray& bytes)>;

    /// Null: it is missing or somebody else holds it.
    static std::unique_ptr<SerialPort> open(const QString& name, Take take);
    static QStringList names();

    /// Closed when it returns.
    virtual ~SerialPort() = default;
};

}  // namespace zeq

/*
 * Reads a serial port through libserialport on a thread of its own and hands on each piece as it
 * comes. A port reaches the reader only once it is open and set up, and the reader then owns it.
 * Closing raises a flag, waits for the thread and closes the port last, so no read meets a closed
 * port.
 */
#include <libserialport.h>

#include <array>
#include <atomic>
#include <thread>

#include "platform/serial_port.h"

namespace zeq {

namespace {

// How long closing may have to wait for the reader.
constexpr unsigned int readingMilliseconds = 50;

using Port = std::unique_ptr<sp_port, decltype(&sp_free_port)>;

bool setUp(sp_port* port) {
    return sp_set_baudrate(port, 9600) == SP_OK && sp_set_bits(port, 8) == SP_OK &&
           sp_set_parity(port, SP_PARITY_NONE) == SP_OK && sp_set_stopbits(port, 1) == SP_OK &&
           sp_set_flowcontrol(port, SP_FLOWCONTROL_NONE) == SP_OK;
}

class ReadPort : public SerialPort {
  public:
    ReadPort(Port port, Take take)
        : port_(std::move(port)), take_(std::move(take)), reader_([this] { read(); }) {}
    // Not to be called from within take_: that runs on the reader's thread, which can't join
    // itself.
    ~ReadPort() override {
        ending_ = true;
        reader_.join();
        sp_close(port_.get());
    }

  private:
    void read() {
        std::array<char, 256> buffer;
        while (!ending_) {
            const int count =
                sp_blocking_read_next(port_.get(), buffer.data(), buffer.size(), readingMilliseconds);
            // 0 means that the time ran out, which only leads back to the flag. An error is
            // negative: it goes out as empty bytes, once, and ends the thread.
            if (count != 0) take_(QByteArray(buffer.data(), std::max(0, count)));
            if (count < 0) return;
        }
    }

    Port port_;
    Take take_;
    std::atomic<bool> ending_ = false;
    // Last, because the thread starts at once and uses the members above.
    std::thread reader_;
};

}  // namespace

std::unique_ptr<SerialPort> SerialPort::open(const QString& name, Take take) {
    sp_port* found = nullptr;
    if (sp_get_port_by_name(name.toUtf8().constData(), &found) != SP_OK) return {};
    Port port(found, sp_free_port);
    if (sp_open(port.get(), SP_MODE_READ) != SP_OK) return {};
    if (setUp(port.get())) return std::make_unique<ReadPort>(std::move(port), std::move(take));
    // sp_free_port frees the description of a port but doesn't close it.
    sp_close(port.get());
    return {};
}

QStringList SerialPort::names() {
    sp_port** ports = nullptr;
    QStringList names;
    if (sp_list_ports(&ports) != SP_OK) return names;
    for (sp_port** port = ports; *port; ++port) {
        if (const char* name = sp_get_port_name(*port)) names << QString::fromUtf8(name);
    }
    sp_free_port_list(ports);
    return names;
}

}  // namespace zeq

#include <windows.h>

#include <QSettings>
#include <array>
#include <atomic>
#include <thread>

#include "platform/serial_port.h"

namespace zeq {

namespace {

// How long closing may have to wait for the reader.
constexpr DWORD readingMilliseconds = 50;

bool setUp(HANDLE port) {
    DCB settings{};
    settings.DCBlength = sizeof settings;
    if (!GetCommState(port, &settings)) return false;
    settings.BaudRate = CBR_9600;
    settings.ByteSize = 8;
    settings.Parity = NOPARITY;
    settings.StopBits = ONESTOPBIT;
    settings.fBinary = TRUE;
    settings.fParity = settings.fOutxCtsFlow = settings.fOutxDsrFlow = settings.fDsrSensitivity = FALSE;
    settings.fOutX = settings.fInX = FALSE;
    // These two give back what has come, or wait for the first byte.
    COMMTIMEOUTS times{MAXDWORD, MAXDWORD, readingMilliseconds, 0, 0};
    return SetCommState(port, &settings) && SetCommTimeouts(port, &times);
}

class ReadPort : public SerialPort {
  public:
    ReadPort(HANDLE port, Take take) : port_(port), take_(std::move(take)), reader_([this] { read(); }) {}
    ~ReadPort() override {
        ending_ = true;
        reader_.join();
        CloseHandle(port_);
    }

  private:
    void read() {
        std::array<char, 256> buffer;
        while (!ending_) {
            DWORD count = 0;
            const bool works = ReadFile(port_, buffer.data(), DWORD(buffer.size()), &count, nullptr);
            if (!works || count > 0) take_(QByteArray(buffer.data(), works ? count : 0));
            if (!works) return;
        }
    }

    HANDLE port_;
    Take take_;
    std::atomic<bool> ending_ = false;
    std::thread reader_;
};

}  // namespace

std::unique_ptr<SerialPort> SerialPort::open(const QString& name, Take take) {
    const std::wstring path = (QStringLiteral("\\\\.\\") + name).toStdWString();
    const HANDLE port = CreateFileW(path.c_str(), GENERIC_READ, 0, nullptr, OPEN_EXISTING, 0, nullptr);
    if (port == INVALID_HANDLE_VALUE) return {};
    if (setUp(port)) return std::make_unique<ReadPort>(port, std::move(take));
    CloseHandle(port);
    return {};
}

QStringList SerialPort::names() {
    const QSettings ports(QStringLiteral("HKEY_LOCAL_MACHINE\\HARDWARE\\DEVICEMAP\\SERIALCOMM"),
                          QSettings::NativeFormat);
    QStringList names;
    const QStringList devices = ports.allKeys();
    for (const QString& device : devices)
        names << ports.value(device).toString();
    return names;
}

}  // namespace zeq

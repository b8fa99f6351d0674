#include <windows.h>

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
    // A port keeps what its last program chose. Some scales wait for these two lines; one wrong byte must
    // neither end the reading nor vanish.
    settings.fDtrControl = DTR_CONTROL_ENABLE;
    settings.fRtsControl = RTS_CONTROL_ENABLE;
    settings.fAbortOnError = settings.fNull = settings.fErrorChar = FALSE;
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
    QStringList names;
    HKEY ports = nullptr;
    if (RegOpenKeyExW(HKEY_LOCAL_MACHINE, L"HARDWARE\\DEVICEMAP\\SERIALCOMM", 0, KEY_READ, &ports) !=
        ERROR_SUCCESS)
        return names;
    // By their numbers: QSettings takes "\Device\VCP0" for a value in folders.
    for (DWORD i = 0;; ++i) {
        std::array<wchar_t, 256> device, port{};
        DWORD deviceSize = DWORD(device.size()), portSize = sizeof port - sizeof(wchar_t), kind = 0;
        const LSTATUS result = RegEnumValueW(ports, i, device.data(), &deviceSize, nullptr, &kind,
                                             reinterpret_cast<BYTE*>(port.data()), &portSize);
        if (result != ERROR_SUCCESS && result != ERROR_MORE_DATA) break;
        if (result == ERROR_SUCCESS && kind == REG_SZ && port.front())
            names << QString::fromWCharArray(port.data());
    }
    RegCloseKey(ports);
    return names;
}

}  // namespace zeq

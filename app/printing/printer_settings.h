#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "app/core/json.h"
#include "app/printing/paper.h"

namespace zeq {

enum class PrinterRole { receipt, kitchen, label };
template <>
std::span<const Name<PrinterRole>> namesOf<PrinterRole>();

enum class LabelSize { mm60x40, mm50x30, mm40x30, mm40x20 };
template <>
std::span<const Name<LabelSize>> namesOf<LabelSize>();
/// In millimetres.
int widthOf(LabelSize size);
int heightOf(LabelSize size);

/// A printer that this PC's system knows; stored as "windows" on every system.
struct SystemPrinter {
    QString name;
    bool operator==(const SystemPrinter&) const = default;
};
struct NetworkPrinter {
    QString host;
    qint64 port = 9100;
    bool operator==(const NetworkPrinter&) const = default;
};
using PrinterConnection = std::variant<SystemPrinter, NetworkPrinter>;
/// False: the name, the host or the port can't be one.
bool isUsable(const PrinterConnection& connection);

struct DeviceTest {
    bool succeeded = false;
    Instant at;
    bool operator==(const DeviceTest&) const = default;
};

struct PrinterConfig {
    QString id;
    QString name;
    PrinterRole role = PrinterRole::receipt;
    PrinterConnection connection;
    PaperRoll roll;
    LabelSize label = LabelSize::mm50x30;
    /// Between labels, in millimetres.
    int gap = 2;
    /// How far the picture of a label is moved, in half millimetres.
    int offsetX = 0;
    int offsetY = 0;
    /// Of this run; no file keeps it.
    std::optional<DeviceTest> lastTest;
    bool operator==(const PrinterConfig&) const = default;
};

/// Whether both print alike on the same device: what a test has shown of one holds for the other.
bool sameOutput(const PrinterConfig& a, const PrinterConfig& b);

inline constexpr int textScales[] = {80, 90, 100, 110, 120, 130, 140};
inline constexpr int farthestOffset = 10;

/// The devices of this till.
struct HardwareSettings {
    std::vector<PrinterConfig> printers;
    /// The serial port; empty: there is no scale.
    QString scalePort;
    std::optional<DeviceTest> scaleTest;
    bool operator==(const HardwareSettings&) const = default;

    const PrinterConfig* printer(const QString& id) const;
    /// The first one of this role.
    const PrinterConfig* printerFor(PrinterRole role) const;
};

/// Also reads the layout of the first tills, and writes it beside the present one for them.
HardwareSettings hardwareFromJson(const Json& file);
Json hardwareToJson(const HardwareSettings& settings);

}  // namespace zeq

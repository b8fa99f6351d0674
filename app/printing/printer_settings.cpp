/*
 * Keeps the till's devices and moves them to and from JSON. Reading builds one config after
 * another, drops those that lack something essential or whose place is taken, and lets lesser
 * faults fall back to defaults. Writing puts the present list first and adds entries in the former
 * layout for the printers it can express. The lookups and comparisons serve both this and the form
 * for editing a printer.
 */
#include "app/printing/printer_settings.h"

#include <cmath>

#include "app/core/literals.h"

namespace zeq {

// The first text is stored and the second is shown. Changing a stored one loses saved printers,
// because printerFrom gives up on a role it doesn't know.
template <>
std::span<const Name<PrinterRole>> namesOf<PrinterRole>() {
    static constexpr Name<PrinterRole> names[] = {
        {PrinterRole::receipt, u"receipt", u"Касс"},
        {PrinterRole::kitchen, u"kitchen", u"Гал тогоо"},
        {PrinterRole::label, u"label", u"Шошго"},
    };
    return names;
}

template <>
std::span<const Name<LabelSize>> namesOf<LabelSize>() {
    static constexpr Name<LabelSize> names[] = {
        {LabelSize::mm60x40, u"mm60x40", u"60×40 мм"},
        {LabelSize::mm50x30, u"mm50x30", u"50×30 мм"},
        {LabelSize::mm40x30, u"mm40x30", u"40×30 мм"},
        {LabelSize::mm40x20, u"mm40x20", u"40×20 мм"},
    };
    return names;
}

int widthOf(LabelSize size) {
    // Indexed by the enum's value: a new size needs its number at the same position here and in
    // heightOf.
    return std::array{60, 50, 40, 40}[static_cast<size_t>(size)];
}

int heightOf(LabelSize size) {
    return std::array{40, 30, 30, 20}[static_cast<size_t>(size)];
}

bool isUsable(const PrinterConnection& connection) {
    if (const auto* system = std::get_if<SystemPrinter>(&connection))
        return !system->name.trimmed().isEmpty();
    const auto& network = std::get<NetworkPrinter>(connection);
    // Checks only that the values could be right; nothing is asked of the network.
    return !network.host.trimmed().isEmpty() && network.port > 0 && network.port < 65536;
}

// Id, name and text scale don't count here. A caller to whom those matter has to compare them
// itself, as differsFromSaved does with the name and the roll.
bool sameOutput(const PrinterConfig& a, const PrinterConfig& b) {
    return a.role == b.role && a.connection == b.connection && a.roll.width == b.roll.width &&
           a.label == b.label && a.gap == b.gap && a.offsetX == b.offsetX && a.offsetY == b.offsetY;
}

// The pointer leads into the vector: adding or removing printers can leave it dangling.
const PrinterConfig* HardwareSettings::printer(const QString& id) const {
    const auto found =
        std::find_if(printers.begin(), printers.end(), [&](auto& one) { return one.id == id; });
    return found == printers.end() ? nullptr : &*found;
}

// Kitchens may be several, so for them this is merely the first in the list's order.
const PrinterConfig* HardwareSettings::printerFor(PrinterRole role) const {
    const auto found =
        std::find_if(printers.begin(), printers.end(), [&](auto& one) { return one.role == role; });
    return found == printers.end() ? nullptr : &*found;
}

namespace {

std::optional<PrinterConnection> connectionFrom(const Fields& fields) {
    const auto kind = fields.optionalText("kind");
    PrinterConnection connection;
    if (kind == u"windows"_s) {
        connection = SystemPrinter{fields.optionalText("printer").value_or(QString())};
    } else if (kind == u"network"_s) {
        // A missing port means 9100, but one that is out of range is kept and makes the connection
        // unusable below.
        connection = NetworkPrinter{fields.optionalText("host").value_or(QString()),
                                    fields.optionalInteger("port").value_or(9100)};
    } else {
        return {};
    }
    // Blank names and hosts end here, so whoever gets a connection from this function can rely on
    // isUsable.
    return isUsable(connection) ? std::optional(connection) : std::nullopt;
}

int offsetFrom(const Fields& fields, const char* key) {
    const Json& value = fields.member(key);
    if (!value.is_number()) return 0;
    const double halves = value.get<double>() * 2;
    // The file has millimetres and the config half millimetres. 1.5 gives 3; 0.3 gives 0.6, which
    // isn't whole, and 5.5 gives 11, which is beyond farthestOffset, so both become 0.
    return std::abs(halves) <= farthestOffset && halves == std::round(halves) ? static_cast<int>(halves) : 0;
}

// What isn't valid keeps its default; it never costs the printer.
void readPaper(const Fields& fields, PrinterConfig& printer) {
    if (const auto paper = fromWire<PaperWidth>(fields.optionalText("paper").value_or(QString())))
        printer.roll.width = *paper;
    if (const auto label = fromWire<LabelSize>(fields.optionalText("label").value_or(QString())))
        printer.label = *label;
    const auto scale = fields.optionalInteger("text_scale");
    // Only the listed steps are taken: 105 leaves the default scale.
    if (scale && std::ranges::count(textScales, *scale)) printer.roll.textScale = static_cast<int>(*scale);
    const auto gap = fields.optionalInteger("gap_mm");
    // A gap of 1 to 4 mm is taken; with 5 the default of 2 stays.
    if (gap && *gap >= 1 && *gap <= 4) printer.gap = static_cast<int>(*gap);
    printer.offsetX = offsetFrom(fields, "offset_x_mm");
    printer.offsetY = offsetFrom(fields, "offset_y_mm");
}

std::optional<PrinterConfig> printerFrom(const Fields& fields) {
    const auto id = fields.optionalText("id");
    const auto role = fromWire<PrinterRole>(fields.optionalText("role").value_or(QString()));
    const auto place = fields.optionalObject("connection");
    const auto connection = place ? connectionFrom(*place) : std::nullopt;
    // Without an id, a known role and a usable connection there is no printer. Everything read
    // after this can be missing.
    if (!id || id->isEmpty() || !role || !connection) return {};
    PrinterConfig printer{.id = *id,
                          .name = fields.optionalText("name").value_or(QString()),
                          .role = *role,
                          .connection = *connection};
    if (printer.name.trimmed().isEmpty()) printer.name = labelOf(*role);
    readPaper(fields, printer);
    return printer;
}

struct FormerPrinter {
    const char* key;
    PrinterRole role;
};
// The keys under which the former layout keeps its printers. It has none for kitchens. Both
// reading and writing go through this table.
constexpr FormerPrinter formerPrinters[] = {{"receiptPrinter", PrinterRole::receipt},
                                            {"barcodePrinter", PrinterRole::label}};

std::optional<PrinterConfig> formerPrinterFrom(const Fields& file, const FormerPrinter& former) {
    const auto fields = file.optionalObject(former.key);
    const auto device = fields ? fields->optionalText("device") : std::nullopt;
    if (!device || device->trimmed().isEmpty()) return {};
    // The former layout has no ids, so the role's stored text serves as one. It comes out the same
    // at every reading, and the two roles can't clash.
    PrinterConfig printer{.id = wireText(former.role),
                          .name = labelOf(former.role),
                          .role = former.role,
                          .connection = SystemPrinter{*device}};
    readPaper(*fields, printer);
    return printer;
}

// Keeps ids unique and allows one printer each for receipts and labels. Since printers are added
// in file order, the first one wins and a second receipt printer is dropped.
bool hasPlace(const HardwareSettings& settings, const PrinterConfig& printer) {
    return !settings.printer(printer.id) &&
           (printer.role == PrinterRole::kitchen || !settings.printerFor(printer.role));
}

Json connectionToJson(const PrinterConnection& connection) {
    if (const auto* system = std::get_if<SystemPrinter>(&connection))
        return {{"kind", "windows"}, {"printer", system->name}};
    const auto& network = std::get<NetworkPrinter>(connection);
    return {{"kind", "network"}, {"host", network.host}, {"port", network.port}};
}

Json printerToJson(const PrinterConfig& printer) {
    return {{"id", printer.id},
            {"name", printer.name},
            {"role", wireText(printer.role)},
            {"connection", connectionToJson(printer.connection)},
            {"paper", wireText(printer.roll.width)},
            {"text_scale", printer.roll.textScale},
            {"label", wireText(printer.label)},
            {"gap_mm", printer.gap},
            {"offset_x_mm", printer.offsetX / 2.0},
            {"offset_y_mm", printer.offsetY / 2.0}};
}

Json formerPrinterToJson(const PrinterConfig& printer, const QString& device) {
    const bool isLabel = printer.role == PrinterRole::label;
    // The keys are the same for both roles; those that don't apply to the role are written as
    // null.
    return {{"device", device},
            {"paper", isLabel ? Json() : Json(wireText(printer.roll.width))},
            {"label", isLabel ? Json(wireText(printer.label)) : Json()},
            {"gap_mm", isLabel ? Json(printer.gap) : Json()},
            {"offset_x_mm", printer.offsetX / 2.0},
            {"offset_y_mm", printer.offsetY / 2.0},
            {"text_scale", printer.roll.textScale}};
}

}  // namespace

HardwareSettings hardwareFromJson(const Json& file) {
    HardwareSettings settings;
    const Fields fields(file, {}, Fields::lenient);
    const auto add = [&](std::optional<PrinterConfig> printer) {
        if (printer && hasPlace(settings, *printer)) settings.printers.push_back(std::move(*printer));
    };
    // An array decides even when it is empty, so the former entries can't bring back printers that
    // were removed since.
    if (fields.member("printers").is_array()) {
        for (const Fields& printer : fields.objects("printers"))
            add(printerFrom(printer));
    } else {
        for (const FormerPrinter& former : formerPrinters)
            add(formerPrinterFrom(fields, former));
    }
    if (const auto scale = fields.optionalObject("weightScale"))
        settings.scalePort = scale->optionalText("device").value_or(QString());
    return settings;
}

Json hardwareToJson(const HardwareSettings& settings) {
    Json printers = Json::array();
    for (const PrinterConfig& printer : settings.printers)
        printers.push_back(printerToJson(printer));
    // The scale is written even without a port; its empty text reads back as no scale.
    Json file{{"printers", std::move(printers)}, {"weightScale", {{"device", settings.scalePort}}}};
    for (const FormerPrinter& former : formerPrinters) {
        const PrinterConfig* printer = settings.printerFor(former.role);
        // A former entry holds just a device name, so a network printer gets none and stands only
        // in the present list.
        const auto* system = printer ? std::get_if<SystemPrinter>(&printer->connection) : nullptr;
        if (system) file[former.key] = formerPrinterToJson(*printer, system->name);
    }
    return file;
}

}  // namespace zeq

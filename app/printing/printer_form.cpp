/*
 * Carries a printer between its saved settings and the fields that a person edits. printerFormOf
 * fills a form from a saved printer or proposes a new one, setRole keeps an untyped name in step
 * with the role, and PrinterForm::printer gathers the fields into a config again. problemOf and
 * differsFromSaved then hold such a config against what is saved.
 */
#include "app/printing/printer_form.h"

#include <QRandomGenerator>

#include "app/core/text.h"

namespace zeq {

std::optional<PrinterConfig> PrinterForm::printer() const {
    // Copies just the config part of the form; the connection in it may be outdated and is
    // replaced from the edited fields below.
    PrinterConfig printer = *this;
    printer.name = name.trimmed();
    printer.connection = SystemPrinter{systemPrinter};
    if (isNetwork) {
        bool isNumber = false;
        const int number = port.trimmed().toInt(&isNumber);
        // Only the port stops the form here. An empty host passes and is reported by problemOf as
        // connectionRequired.
        if (!isNumber || number < 1 || number > 65535) return {};
        printer.connection = NetworkPrinter{host.trimmed(), number};
    }
    return printer;
}

// A station finds its printer by the name.
static bool isStationTaken(const QString& name, const QString& id, const HardwareSettings& settings) {
    // The printer's own id is left out, so it can be saved again under its name. Spaces around the
    // name and upper or lower case make no difference.
    return std::ranges::any_of(settings.printers, [&](const PrinterConfig& one) {
        return one.role == PrinterRole::kitchen && one.id != id &&
               one.name.trimmed().compare(name.trimmed(), Qt::CaseInsensitive) == 0;
    });
}

QStringList stationsWithoutPrinter(const QStringList& stations, const QString& id,
                                   const HardwareSettings& settings) {
    QStringList free;
    for (const QString& station : stations) {
        if (!isStationTaken(station, id, settings)) free << station;
    }
    return free;
}

static const QString secondStation = u"Бар"_s;

/// What a printer is called that nobody gave a name: after the first station that waits for its printer.
static QString usualName(const PrinterConfig& printer, const QStringList& stations,
                         const HardwareSettings& settings) {
    if (printer.role != PrinterRole::kitchen) return labelOf(printer.role);
    const QStringList waiting = stationsWithoutPrinter(stations, printer.id, settings);
    const QStringList free =
        stationsWithoutPrinter({labelOf(printer.role), secondStation}, printer.id, settings);
    // Stations still waiting come first, then the role's own label, then secondStation. With all
    // of them taken the name stays empty, and problemOf asks for one.
    return (waiting + free).value(0);
}

void PrinterForm::setRole(PrinterRole wanted, const QStringList& stations, const HardwareSettings& settings) {
    if (wanted == role) return;
    const QString now = name.trimmed();
    // A kitchen printer named after a station counts as untyped, since usualName may have put that
    // name there.
    const bool isStation = role == PrinterRole::kitchen && (stations.contains(now) || now == secondStation);
    // Judged against the old role, so this has to come before role changes. A receipt printer
    // called "Касс" becomes "Шошго" when it turns into a label printer, while a name of one's own
    // stays.
    const bool isTyped = !now.isEmpty() && now != labelOf(role) && !isStation;
    role = wanted;
    if (!isTyped) name = usualName(*this, stations, settings);
}

PrinterForm printerFormOf(const PrinterConfig* printer, const HardwareSettings& settings,
                          const QStringList& stations) {
    PrinterForm form;
    if (!printer) {
        // A new form starts as the receipt printer; where the till has one, the kitchen is
        // proposed, which can take any number.
        if (settings.printerFor(PrinterRole::receipt)) form.role = PrinterRole::kitchen;
        form.name = usualName(form, stations, settings);
        return form;
    }
    // Assigns the config part, id included, and leaves the form's own fields at their defaults.
    // Those are filled below from whichever connection it has.
    static_cast<PrinterConfig&>(form) = *printer;
    if (const auto* network = std::get_if<NetworkPrinter>(&printer->connection)) {
        form.isNetwork = true;
        form.host = network->host;
        form.port = QString::number(network->port);
    } else {
        form.systemPrinter = std::get<SystemPrinter>(printer->connection).name;
    }
    return form;
}

bool isRoleTaken(PrinterRole role, const QString& id, const HardwareSettings& settings) {
    return role != PrinterRole::kitchen &&
           std::ranges::any_of(settings.printers,
                               [&](const PrinterConfig& one) { return one.role == role && one.id != id; });
}

// The first problem found is the one told, so the order of the checks is the order in which a
// person meets them. portWrong doesn't come from here: with such a port PrinterForm::printer gives
// no config to check.
std::optional<PrinterProblem> problemOf(const PrinterConfig& printer, const HardwareSettings& settings) {
    if (printer.name.trimmed().isEmpty()) return PrinterProblem::nameRequired;
    if (printer.role == PrinterRole::kitchen && isStationTaken(printer.name, printer.id, settings))
        return PrinterProblem::nameTaken;
    if (!isUsable(printer.connection)) return PrinterProblem::connectionRequired;
    if (isRoleTaken(printer.role, printer.id, settings)) return PrinterProblem::roleTaken;
    return {};
}

QString problemText(PrinterProblem problem, bool isNetwork) {
    switch (problem) {
        case PrinterProblem::portWrong:
            return u"Порт 1–65535."_s;
        case PrinterProblem::nameRequired:
            return u"Нэр оруулна уу."_s;
        case PrinterProblem::nameTaken:
            return u"Энэ цэг принтертэй. Өөр цэгийн нэр сонгоно уу."_s;
        case PrinterProblem::connectionRequired:
            return isNetwork ? u"IP хаяг оруулна уу."_s : u"Принтер сонгоно уу."_s;
        case PrinterProblem::roleTaken:
            return u"Энэ үүрэгтэй принтер байна"_s;
    }
    return {};
}

bool differsFromSaved(const PrinterForm& form, const PrinterConfig* saved) {
    const auto now = saved ? form.printer() : std::nullopt;
    // A form that was never saved, or whose port is wrong, counts as different. The whole roll is
    // compared because sameOutput looks only at its width and would miss a new text scale.
    return !now || now->name != saved->name || now->roll != saved->roll || !sameOutput(*now, *saved);
}

QString newPrinterId() {
    // 64 random bits, padded to 16 hex digits: 255 would give "printer-00000000000000ff".
    return u"printer-%1"_s.arg(QRandomGenerator::system()->generate64(), 16, 16, QChar(u'0'));
}

QString printerSubtitle(const PrinterConfig& printer) {
    switch (printer.role) {
        case PrinterRole::label:
            return u"Шошго · "_s + labelOf(printer.label);
        case PrinterRole::kitchen:
            return u"Гал тогоо / бар · "_s + labelOf(printer.roll.width);
        case PrinterRole::receipt:
            break;
    }
    return u"Баримт · "_s + labelOf(printer.roll.width);
}

QString offsetText(int halves) {
    // Half a millimetre is 500 thousandths, so 3 halves become 1500. Only the plus is added here,
    // and zero gets none.
    return (halves > 0 ? u"+"_s : QString()) + formatThousandths(Thousandths(halves * 500)) + u" мм"_s;
}

}  // namespace zeq

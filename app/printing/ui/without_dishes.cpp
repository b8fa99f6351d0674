/*
 * Lists the kitchen printers that no dish goes to and keeps a single notice about them. Neither
 * function calls the other: the names come to the notice as a parameter, and an empty list takes
 * the notice away. Both ask the desk whether dishes are served, one to return no names, the other
 * to choose its wording.
 */
#include "app/printing/ui/without_dishes.h"

#include "app/core/literals.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"

namespace zeq {

QStringList printersWithoutDishes(const HardwareDesk& desk) {
    QStringList names;
    if (!desk.stations || !desk.servesDishes()) return names;
    const QStringList stations = desk.stations();
    for (const PrinterConfig& printer : desk.settings().printers) {
        const QString name = printer.name.trimmed();
        // The printer's name is trimmed and letter case ignored, so " Grill " counts as the
        // station "grill".
        if (printer.role == PrinterRole::kitchen && !stations.contains(name, Qt::CaseInsensitive))
            names << name;
    }
    return names;
}

void tellWithoutDishes(const QWidget* from, const HardwareDesk& desk, const QStringList& printers,
                       std::function<void()> choose) {
    const QString key = u"printer-without-dishes"_s;
    if (printers.isEmpty()) return showNotice(from, {}, {.isError = true, .key = key});
    // The window may close before the offer is taken, so it is held weakly; `choose` runs either
    // way.
    const auto lead = [stage = QPointer(Stage::windowOf(from)), key, choose = std::move(choose)] {
        if (stage) showNotice(stage, {}, {.isError = true, .key = key});
        choose();
    };
    const QString why = desk.servesDishes()
                            ? u"«%1»: ямар хоол энд хэвлэхийг сонгоогүй байна."_s
                            : u"«%1» зөвхөн «Дараа төлөх», «Дугаар дуудах» борлуулалтын хоолыг хэвлэнэ."_s;
    showNotice(from, why.arg(printers.join(u"», «"_s)),
               {.persistent = true, .key = key, .offer = std::make_shared<NoticeOffer>(u"Сонгох"_s, lead)});
}

}  // namespace zeq

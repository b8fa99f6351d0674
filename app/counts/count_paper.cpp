/*
 * Turns a stock count into a paper and shows it as a PDF in the system's viewer. The paper is put
 * together from the count first; drawing and writing the file then run on a worker, and the file
 * is opened after the await.
 */
#include "app/counts/count_paper.h"

#include <QDesktopServices>
#include <QDir>
#include <QUrl>

#include "app/core/device_file.h"
#include "app/core/literals.h"
#include "app/core/workers.h"

namespace zeq {

namespace {

QString keepPaper(const CountSheet& paper) {
    const QString kind = paper.kind == CountSheet::Kind::toCount ? u"countingSheet"_s : u"result"_s;
    // The kind and the print time make the name, so a later print gets a file of its own and
    // doesn't replace one that a viewer may still hold open.
    const QString name = u"zeq-%1-%2.pdf"_s.arg(kind).arg(qint64(paper.printedAt.time_since_epoch().count()));
    const QString path = QDir::tempPath() + u"/ZEQ POS/stock-counts/"_s + name;
    DeviceFile(path).write(countSheetPdf(paper));
    return path;
}

}  // namespace

CountSheet countPaper(CountSheet::Kind kind, const StockCount& count, std::vector<StockCountLine> lines,
                      std::vector<UnknownCountedCode> unknown) {
    CountSheet paper{.kind = kind,
                     .name = count.name,
                     .storage = count.storageName,
                     .periodStart = count.periodFrom,
                     .printedAt = now(),
                     .lines = std::move(lines),
                     .unknownCodes = std::move(unknown)};
    // Without a mode `full` stays none, and the result leaves out the line on the type of count.
    if (count.mode) paper.full = count.mode == StockCountMode::full;
    return paper;
}

Task<bool> openCountPaper(CountSheet paper) {
    // Its own: whoever asked for it may leave the page while it is written.
    auto keep = [paper = std::move(paper)] { return keepPaper(paper); };
    try {
        const QString path = co_await onWorker(std::move(keep));
        co_return QDesktopServices::openUrl(QUrl::fromLocalFile(path));
    } catch (...) {
        // A failed write is reported here, while a viewer that doesn't open gives just false.
        reportFailure(std::current_exception(), u"open a count's paper"_s);
    }
    co_return false;
}

}  // namespace zeq

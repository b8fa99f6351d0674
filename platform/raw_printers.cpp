#include "platform/raw_printers.h"

#include <QDir>
#include <QFile>

#include "app/core/literals.h"

namespace zeq {

namespace {

QString fileName(const QString& text) {
    static const QRegularExpression others(u"[/\\\\:*?\"<>|\\x00-\\x1f]"_s);
    return QString(text).replace(others, u"_"_s);
}

}  // namespace

QStringList FolderPrinters::names() {
    return QDir(folder_).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name);
}

std::optional<PrintProblem> FolderPrinters::send(const QString& printer, const QString& job,
                                                 const QByteArray& bytes) {
    const QDir queue(folder_ + u'/' + fileName(printer));
    if (!queue.exists()) return PrintProblem::away;
    const auto number = queue.entryList(QDir::Files).size() + 1;
    QFile file(queue.filePath(u"%1 %2.bin"_s.arg(number, 4, 10, QChar(u'0')).arg(fileName(job))));
    if (file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size() && file.flush()) return {};
    return PrintProblem::brokeOff;
}

std::shared_ptr<RawPrinters> printersIn(const QString& folder) {
    return folder.isEmpty() ? systemPrinters() : std::make_shared<FolderPrinters>(folder);
}

}  // namespace zeq

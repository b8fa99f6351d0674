/*
 * Plays printers with folders: a job is written under a passing name beside the queues, then
 * renamed into the folder of its printer. printersIn chooses between these and the system's own.
 */
#include "platform/raw_printers.h"

#include <QDir>
#include <QTemporaryFile>

#include "app/core/literals.h"

namespace zeq {

namespace {

QString fileName(const QString& text) {
    // What Windows refuses in a file name: "A/B: 1" becomes "A_B_ 1".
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
    // With two files in the queue the third is "0003 …". The job's name is filled in last, so a
    // "%1" in it stays as it is.
    const QString name = u"%1 %2.bin"_s.arg(number, 4, 10, QChar(u'0')).arg(fileName(job));
    // Whoever looks into the queue sees whole papers only.
    QTemporaryFile file(folder_ + u"/XXXXXX.part"_s);
    const bool isWritten = file.open() && file.write(bytes) == bytes.size() && file.flush();
    if (!isWritten || !file.rename(queue.filePath(name))) return PrintProblem::brokeOff;
    // The object follows the new name and would delete the finished paper on return. After a
    // failure that is just right: the part file goes.
    file.setAutoRemove(false);
    return {};
}

std::shared_ptr<RawPrinters> printersIn(const QString& folder) {
    return folder.isEmpty() ? systemPrinters() : std::make_shared<FolderPrinters>(folder);
}

}  // namespace zeq

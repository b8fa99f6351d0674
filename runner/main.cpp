#include <QApplication>
#include <QDir>
#include <QLabel>
#include <cstdio>

#include "app/core/data_folder.h"
#include "app/core/error.h"
#include "app/core/text.h"
#include "app/database/database.h"

using namespace zeq;

namespace {

QString openDatabase() {
    try {
        Database database(dataFolder(tillProfileFrom(qEnvironmentVariable("ZEQ_TILL_PROFILE"))) +
                          u"/zeq_terminal.sqlite"_s);
        database.open();
        return u"Мэдээллийн сан бэлэн."_s;
    } catch (const Failure& failure) {
        return u"Мэдээллийн сан нээгдсэнгүй: "_s + failure.text();
    }
}

QString picturesFolder(const QStringList& arguments) {
    const QString flag = u"--pictures="_s;
    const QStringList given = arguments.filter(QRegularExpression(u"^"_s + flag));
    return given.isEmpty() ? QString() : given.last().mid(flag.size());
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QApplication::setApplicationName(u"ZEQ POS"_s);
    QLabel window(u"ZEQ POS %1\n\n%2"_s.arg(QStringLiteral(ZEQ_VERSION), openDatabase()));
    window.setAlignment(Qt::AlignCenter);
    window.resize(1024, 640);
    window.show();
    const QString pictures = picturesFolder(application.arguments());
    if (pictures.isEmpty()) return application.exec();
    const QString picture = QDir(pictures).filePath(u"start.png"_s);
    if (!window.grab().save(picture)) return 1;
    std::printf("%s\n", picture.toUtf8().constData());
    return 0;
}

#include "app/database/way_back.h"

#include <sqlite3.h>

#include <QFile>
#include <QFileInfo>
#include <QStorageInfo>
#include <utility>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/migrations.h"
#include "platform/disk.h"

namespace zeq {

namespace {

/// Stands in the file while the copy beside it counts.
constexpr int mark = 0x5A455142;

QString fileOf(sqlite3* connection) {
    return QString::fromUtf8(sqlite3_db_filename(connection, "main"));
}

QString copyOf(const QString& file) {
    return file + u".before-update"_s;
}

QString unfinishedCopyOf(const QString& file) {
    return copyOf(file) + u".tmp"_s;
}

/// For the copy, and then for the new form: it needs room, too.
bool hasRoomForCopy(const QString& file) {
    const QStorageInfo disk(QFileInfo(file).path());
    const qint64 size = QFileInfo(file).size() + QFileInfo(file + u"-wal"_s).size();
    return !disk.isValid() || disk.bytesAvailable() > size + size / 4;
}

void replace(const QString& from, const QString& to) {
    if (!replaceFile(from, to))
        throw Failure(FailureKind::database, u"replace "_s + to, u"the file is held by another program"_s);
}

/// Row numbers and all: VACUUM INTO would give new ones.
void copyFile(sqlite3* from, const QString& path) {
    sqlite3* to = nullptr;
    int result = sqlite3_open(path.toUtf8().constData(), &to);
    if (result == SQLITE_OK) {
        sqlite3_backup* backup = sqlite3_backup_init(to, "main", from, "main");
        sqlite3_backup_step(backup, -1);
        result = backup ? sqlite3_backup_finish(backup) : sqlite3_errcode(to);
    }
    sqlite3_close(to);
    if (result != SQLITE_OK)
        throw Failure(FailureKind::database, u"copy to "_s + path, QString::fromUtf8(sqlite3_errstr(result)));
}

}  // namespace

void keepWayBack(sqlite3* connection) {
    const QString copy = copyOf(fileOf(connection));
    if (fileOf(connection).isEmpty()) return;
    // The oldest counts: no till has opened since.
    if (readNumber(connection, "application_id") == mark && QFile::exists(copy)) return;
    const QString unfinished = unfinishedCopyOf(fileOf(connection));
    QFile::remove(unfinished);
    try {
        if (!hasRoomForCopy(fileOf(connection)))
            throw Failure(FailureKind::database, u"copy to "_s + copy, u"the disk has no room for it"_s);
        copyFile(connection, unfinished);
        replace(unfinished, copy);
        execute(connection, "PRAGMA application_id = " + QByteArray::number(mark));
    } catch (...) {
        // Without room for a copy the shop still opens.
        QFile::remove(unfinished);
        reportFailure(std::current_exception(), u"keep the data as it was before the update"_s);
    }
}

bool goBack(sqlite3*& connection) {
    const QString file = fileOf(connection), copy = copyOf(fileOf(connection));
    if (readNumber(connection, "application_id") != mark || !QFile::exists(copy)) return false;
    // What the log still holds belongs to the newer file.
    execute(connection, "PRAGMA wal_checkpoint(TRUNCATE)");
    sqlite3_close(std::exchange(connection, nullptr));
    for (const QString& rest : {file + u"-wal"_s, file + u"-shm"_s})
        QFile::remove(rest);
    replace(copy, file);
    return true;
}

void endWayBack(Database& database) {
    const auto file = database.value<QString>("SELECT file FROM pragma_database_list WHERE name = 'main'");
    // Of a newer release that was ended in the middle of it.
    if (file && !file->isEmpty()) QFile::remove(unfinishedCopyOf(*file));
    if (database.value<qint64>("PRAGMA application_id") != mark) return;
    database.run("PRAGMA application_id = 0");
    QFile::remove(copyOf(*file));
}

}  // namespace zeq

/*
 * Runs the built till program as a child process over a database of its own and waits for what it
 * reports. The constructor makes a data folder with an opened database, which a test may spoil or
 * fill before it calls start(). After that, tells() polls the report file and says() the console,
 * both through comes(), which gives up once the process has ended.
 */
#pragma once

#include <gmock/gmock.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include "app/core/data_folder.h"
#include "app/core/literals.h"
#include "app/database/database.h"
#include "tests/support/flow.h"

namespace zeq {

/// The till's program over the data of a shop, as the launcher starts it.
class Start : public testing::Test {
  protected:
    Start() {
        QCoreApplication::setApplicationName(u"ZEQ POS"_s);
        // Windows knows the folders of a person by itself.
        qputenv("XDG_DATA_HOME", folder.path().toUtf8());
        qputenv("ZEQ_TILL_PROFILE", profile.toUtf8());
        data = dataFolder(profile) + u"/zeq_terminal.sqlite"_s;
        Database(data).open();
        // Blanks, which tells() trims to an empty word, so no word can match before the program
        // has written one.
        writeFile(report, QByteArray(16, ' '));
    }
    // The program has to be gone before its folder is removed, as it may still hold files there.
    ~Start() override {
        till.kill();
        till.waitForFinished();
        QDir(QFileInfo(data).path()).removeRecursively();
    }

    static void writeFile(const QString& path, const QByteArray& content) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    }

    static QByteArray readFile(const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    /// `place`: a command that gets the program behind it.
    void start(QStringList place = {}) {
        // The first string of the list is what gets started and the rest are its arguments. With
        // no `place` that is the till itself, without arguments.
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.remove(u"ZEQ_API_URL"_s);
        environment.insert(u"ZEQ_START_REPORT_FILE"_s, report);
        till.setProcessEnvironment(environment);
        place << QStringLiteral(ZEQ_PROGRAMS "/zeq_terminal");
        till.start(place.takeFirst(), place);
    }

    /// To the launcher.
    bool tells(const QByteArray& word) {
        return comes([&] { return readFile(report).trimmed() == word; });
    }
    /// In its window, and on the console.
    bool says(const QString& text) {
        // The output is gathered over the polls, since a text may arrive in pieces. What one call
        // has read is gone for the next.
        return comes([this, &text, said = QByteArray()]() mutable {
            said += till.readAllStandardError();
            return QString::fromUtf8(said).contains(text);
        });
    }
    template <class Condition>
    bool comes(Condition isSo) {
        // The condition is asked before the state, so a last word of a program that has just ended
        // still counts.
        bool is = false;
        until([&] { return (is = isSo()) || till.state() == QProcess::NotRunning; });
        return is;
    }

    // Declared before `report`, whose path is built from it.
    const QTemporaryDir folder;
    const QString profile = u"start-"_s + QString::number(QCoreApplication::applicationPid());
    QString data;
    const QString report = folder.filePath(u"start"_s);
    QProcess till;
};

}  // namespace zeq

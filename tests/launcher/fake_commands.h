#pragma once

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "app/core/literals.h"

namespace zeq {

/// Stands in for the programs of Windows: small scripts of their names, first on the PATH while this lives.
class FakeCommands {
  public:
    FakeCommands() {
        const QString script =
            uR"(#!/bin/sh
line="${0##*/}"; for word; do line="$line|$word"; done
echo "$line" >> "%1/asked"
if [ -s "%1/fails" ]; then
  times=$(grep -cxF -e "$line" "%1/asked")
  if grep -qxF -e "$line" -e "$line#$times" "%1/fails"; then echo "Access is denied."; exit 5; fi
fi
if [ -e "%1/says ${0##*/}" ]; then cat "%1/says ${0##*/}"; fi
)"_s.arg(folder_.path());
        write(u"fails"_s, {});
        write(u"asked"_s, {});
        for (const char* name : {"icacls", "reg", "schtasks", "net", "netsh", "sc", "explorer.exe"}) {
            write(QString::fromLatin1(name), script.toUtf8());
        }
        qputenv("PATH", folder_.path().toUtf8() + ':' + path_);
    }
    ~FakeCommands() { qputenv("PATH", path_); }

    /// Calls that are refused, as asked() gives them; "…#1": only the first one of these words.
    void refuse(const QStringList& calls) { write(u"fails"_s, calls.join(u'\n').toUtf8() + '\n'); }
    void say(const QString& program, const QByteArray& output) { write(u"says "_s + program, output); }

    /// "net|stop|PosService", in their order.
    QStringList asked() const {
        QFile file(folder_.filePath(u"asked"_s));
        file.open(QIODevice::ReadOnly);
        return QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts);
    }
    void forget() { write(u"asked"_s, {}); }

  private:
    void write(const QString& name, const QByteArray& content) {
        QFile file(folder_.filePath(name));
        file.open(QIODevice::WriteOnly);
        file.write(content);
        file.setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    QTemporaryDir folder_;
    const QByteArray path_ = qgetenv("PATH");
};

}  // namespace zeq

/*
 * Builds a working installer out of the launcher's program and a terminal package, and runs it as
 * a child process against the temporary root that the base class provides.
 */
#pragma once

#include "tests/launcher/trials/till_pc.h"

namespace zeq {

/// A PC with an installer on it that carries terminal 1.4.0.
class SetupPc : public TillPc {
  public:
    SetupPc() {
        writeFile(setup, packing::installer(program(), terminalPackage(u"1.4.0"_s), u"1.4.0"_s));
        makeExecutable(setup);
    }

    // The shortcut goes into the root too, not onto the desktop of whoever runs the tests.
    void startSetup(const QStringList& arguments = {}, const QMap<QString, QString>& environment = {}) {
        start(setup,
              QStringList{u"-dir"_s, root.root(), u"-shortcut-dir"_s, root.root() + u"/desk"_s} + arguments,
              environment);
    }
    int setUp(const QStringList& arguments = {}) {
        startSetup(arguments);
        return finish();
    }

    /// Another name makes another program of it.
    static QByteArray program() {
        static const QByteArray bytes = readFile(QStringLiteral(ZEQ_PROGRAMS "/zeq-launcher"));
        return bytes;
    }
    static void makeExecutable(const QString& path) {
        QFile::setPermissions(path, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    // The base class is built first, so root is ready here, and this path is ready when the
    // constructor's body writes to it.
    const QString setup = root.root() + u"/setup"_s;
};

}  // namespace zeq

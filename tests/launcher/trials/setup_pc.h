#pragma once

#include "tests/launcher/trials/till_pc.h"

namespace zeq {

/// A PC with an installer on it that carries terminal 1.4.0.
class SetupPc : public TillPc {
  public:
    SetupPc() {
        const auto program = [](const char* name) {
            return readFile(QStringLiteral(ZEQ_PROGRAMS "/") + QString::fromLatin1(name));
        };
        static const QByteArray installer =
            packing::installer(program("zeq-setup"), program("zeq-launcher"), program("zeq-uninstall"),
                               terminalPackage(u"1.4.0"_s), u"1.4.0"_s);
        writeFile(setup, installer);
        QFile::setPermissions(setup, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }

    void startSetup(const QStringList& arguments = {}, const QMap<QString, QString>& environment = {}) {
        start(setup,
              QStringList{u"-dir"_s, root.root(), u"-shortcut-dir"_s, root.root() + u"/desk"_s} + arguments,
              environment);
    }
    int setUp(const QStringList& arguments = {}) {
        startSetup(arguments);
        return finish();
    }

    const QString setup = root.root() + u"/setup"_s;
};

}  // namespace zeq

/*
 * Puts values into the Windows registry and checks that the platform code reads them, or writes
 * its own, as Windows keeps them. Flags and the desktop's look live under the current user, while
 * serial ports and printers live under the local machine, where writing ordinarily takes
 * administrator rights. These are real keys and not copies, so the trial flag, port and queue are
 * removed again at the end of their tests.
 */
#include <windows.h>

#include <gtest/gtest.h>

#include <QFile>
#include <QSettings>
#include <QTemporaryDir>

#include "app/core/literals.h"
#include "platform/desktop.h"
#include "platform/raw_printers.h"
#include "platform/serial_port.h"
#include "platform/user_flag.h"

namespace zeq {
namespace {

TEST(Windows, KeepsFlagsInTheUsersRegistry) {
    QSettings folder(u"HKEY_CURRENT_USER\\Software\\ZEQ\\Terminal"_s, QSettings::NativeFormat);
    const QString name = u"trial"_s;
    // A flag left by a broken run would spoil the next check, which tells a missing flag from one
    // that is false.
    folder.remove(name);
    EXPECT_EQ(readUserFlag(name), std::nullopt);
    for (const bool value : {true, false}) {
        EXPECT_TRUE(writeUserFlag(name, value));
        EXPECT_EQ(readUserFlag(name), value);
        // Looks past readUserFlag at the stored number, so that writer and reader cannot merely
        // agree with each other.
        EXPECT_EQ(folder.value(name), QVariant(value ? 1 : 0));
    }
    folder.remove(name);
}

TEST(Windows, TellsHowItsPersonWantsProgramsToLook) {
    QSettings theme(u"HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize"_s,
                    QSettings::NativeFormat);
    QSettings letters(u"HKEY_CURRENT_USER\\Software\\Microsoft\\Accessibility"_s, QSettings::NativeFormat);
    for (const bool isDark : {true, false}) {
        // The registry asks the opposite question: 0 means dark. The text scale beside it is a
        // percentage, so 150 is read as 1.5.
        theme.setValue(u"AppsUseLightTheme"_s, isDark ? 0 : 1);
        letters.setValue(u"TextScaleFactor"_s, isDark ? 150 : 100);
        // QSettings may hold changes back; both are written out before a new Desktop reads them.
        theme.sync();
        letters.sync();
        const Desktop desktop;
        EXPECT_EQ(desktop.look()->isDark, isDark);
        EXPECT_EQ(desktop.look()->textScale, isDark ? 1.5 : 1);
    }
}

TEST(Windows, NamesItsSerialPorts) {
    // Drivers call these values so, with their backslashes.
    const wchar_t *folder = L"HARDWARE\\DEVICEMAP\\SERIALCOMM", *device = L"\\Device\\VCP7";
    const wchar_t port[] = L"COM37";
    // REG_SZ data is measured in bytes with its closing zero: five letters and the zero, two bytes
    // each, make 12.
    ASSERT_EQ(RegSetKeyValueW(HKEY_LOCAL_MACHINE, folder, device, REG_SZ, port, sizeof port), ERROR_SUCCESS);
    const QStringList names = SerialPort::names();
    // The names are already read, so the value can go before the checks.
    RegDeleteKeyValueW(HKEY_LOCAL_MACHINE, folder, device);
    EXPECT_TRUE(names.contains(u"COM37"_s)) << names.join(u' ').toStdString();
    EXPECT_FALSE(names.contains(QString()));
}

/// A queue whose port is a file. Real Windows has to be asked for one by its own dialogs.
TEST(Windows, HandsPrintersTheirBytesUntouched) {
    const QTemporaryDir folder;
    const QString port = QDir::toNativeSeparators(folder.filePath(u"printed"_s)), name = u"ZEQ trial"_s;
    QSettings queues(u"HKEY_LOCAL_MACHINE\\System\\CurrentControlSet\\Control\\Print\\Printers"_s,
                     QSettings::NativeFormat);
    queues.beginGroup(name);
    const std::pair<const char*, QString> texts[] = {
        {"Name", name},         {"Port", port},
        {"Datatype", u"RAW"_s}, {"Printer Driver", u"wineps.drv"_s},
        {"Description", {}},    {"Location", {}},
        {"Parameters", {}},     {"Print Processor", u"WinPrint"_s},
        {"Separator File", {}}, {"Share Name", {}}};
    for (const auto& [key, text] : texts)
        queues.setValue(QString::fromLatin1(key), text);
    // These are stored as numbers, apart from the texts above.
    for (const char* key : {"Attributes", "Status", "Priority", "Default Priority", "StartTime", "UntilTime"})
        queues.setValue(QString::fromLatin1(key), 0);
    queues.sync();

    const auto printers = systemPrinters();
    EXPECT_TRUE(printers->names().contains(name));
    // The length is given because the job has a zero byte inside, where a plain C string would
    // end. The control bytes, line ends and 0xff would show up any conversion to text on the way.
    const QByteArray job("\x1b@\0\x1a\r\n\n\xff", 8);
    // A false result means that the job was sent; the unknown queue below gives a true one.
    EXPECT_FALSE(printers->send(name, u"Баримт"_s, job));
    QFile printed(port);
    ASSERT_TRUE(printed.open(QIODevice::ReadOnly));
    EXPECT_EQ(printed.readAll(), job);
    EXPECT_TRUE(printers->send(u"none such"_s, u"Баримт"_s, job));
    // The group is still open, so this clears the keys of the trial queue alone.
    queues.remove({});
}

}  // namespace
}  // namespace zeq

/*
 * Checks how printer and scale settings are read from JSON, written back and kept on disk. The
 * HardwareFile tests hand JSON text straight to the reading function and look at which printers
 * and values survive, so they touch no disk. The Hardware tests work on a folder, and see what was
 * really stored by building another Hardware on the same folder. Two rules run through the
 * reading: a bad optional value falls back to its default, while a printer that couldn't work is
 * left out and its neighbours stay.
 */
#include "app/printing/hardware.h"

#include <gtest/gtest.h>

#include "tests/printing/papers.h"

using namespace zeq;

namespace {

// What parseJson returns is dereferenced unchecked, so the text has to be well-formed JSON. Broken
// text is tried through Hardware instead, further down.
HardwareSettings settingsFrom(const char* text) {
    return hardwareFromJson(*parseJson(text));
}

/// A file with this one printer, whose further members the case gives.
PrinterConfig printerFrom(const QByteArray& members) {
    // The members land right behind the connection object, so they have to be empty or begin with
    // a comma.
    const auto settings = settingsFrom(
        R"({"printers":[{"id":"p","role":"label","connection":{"kind":"windows","printer":" Zebra "})" +
        members + "}]}");
    // For a printer that was dropped the caller gets a default one, and its comparison fails
    // instead of front() being called on an empty list.
    return settings.printers.empty() ? PrinterConfig{} : settings.printers.front();
}

}  // namespace

TEST(HardwareFile, KeepsWhatIsValid) {
    // In the second case a scale of 105, a gap of 5 and an offset of 0.25 are refused one by one,
    // yet the printer stays with its defaults. Offsets are held in half millimetres: -5 mm becomes
    // -10 and 0.5 mm becomes 1, while 0.25 mm would be half a step.
    struct {
        QByteArray members;
        PrinterConfig expected;
    } const cases[] = {
        {R"(,"name":"  ")", {}},
        {R"(,"text_scale":105,"gap_mm":5,"offset_x_mm":0.25)", {}},
        {R"(,"text_scale":140,"gap_mm":4,"offset_x_mm":-5,"offset_y_mm":0.5,"paper":"mm58","label":"mm40x20")",
         {.roll = {PaperWidth::mm58, 140},
          .label = LabelSize::mm40x20,
          .gap = 4,
          .offsetX = -10,
          .offsetY = 1}},
    };
    for (auto one : cases) {
        one.expected.id = u"p"_s;
        // No case gives a usable name, blank or missing, so the name that label printers get by
        // default is expected throughout.
        one.expected.name = u"Шошго"_s;
        one.expected.role = PrinterRole::label;
        one.expected.connection = SystemPrinter{u" Zebra "_s};
        EXPECT_EQ(printerFrom(one.members), one.expected) << one.members.constData();
    }
}

TEST(HardwareFile, DropsConnectionsThatCantWork) {
    // No port means that the printer has to be dropped. A port that is missing becomes 9100, but
    // one out of range, 0 or 70000, isn't replaced: it costs the whole printer.
    struct {
        const char* connection;
        std::optional<qint64> port;
    } const cases[] = {{R"({"kind":"network","host":"10.0.0.9","port":"9100"})", 9100},
                       {R"({"kind":"network","host":"10.0.0.9"})", 9100},
                       {R"({"kind":"network","host":"10.0.0.9","port":65535})", 65535},
                       {R"({"kind":"network","host":"10.0.0.9","port":0})", {}},
                       {R"({"kind":"network","host":"10.0.0.9","port":70000})", {}},
                       {R"({"kind":"network","host":"  "})", {}},
                       {R"({"kind":"windows","printer":" "})", {}},
                       {R"({"kind":"bluetooth"})", {}}};
    for (const auto& one : cases) {
        const auto settings =
            settingsFrom(QByteArray(R"({"printers":[{"id":"p","role":"kitchen","connection":)")
                             .append(one.connection)
                             .append("}]}"));
        EXPECT_EQ(settings.printers.size(), one.port ? 1u : 0u) << one.connection;
        // EXPECT_EQ goes on after a mismatch, so an empty list has to be skipped before its first
        // element is read.
        if (settings.printers.empty()) continue;
        EXPECT_EQ(std::get<NetworkPrinter>(settings.printers[0].connection).port, *one.port);
    }
}

TEST(HardwareFile, OneReceiptPrinterAndEachIdOnce) {
    // The first one wins: "b" goes because "a" already prints receipts, and the second "c" goes
    // although its role differs. Two kitchen printers may stand side by side.
    const auto settings = settingsFrom(R"({"printers":[
        {"id":"a","role":"receipt","connection":{"kind":"windows","printer":"A"}},
        {"id":"b","role":"receipt","connection":{"kind":"windows","printer":"B"}},
        {"id":"c","role":"kitchen","connection":{"kind":"windows","printer":"C"}},
        {"id":"d","role":"kitchen","connection":{"kind":"windows","printer":"D"}},
        {"id":"c","role":"label","connection":{"kind":"windows","printer":"E"}}]})");
    QString ids;
    for (const auto& printer : settings.printers)
        ids += printer.id;
    EXPECT_EQ(ids, u"acd"_s);
}

TEST(HardwareFile, ReadsTheFormerLayoutAndWritesItToo) {
    const auto settings =
        settingsFrom(R"({"receiptPrinter":{"device":"EPSON"},"weightScale":{"device":"COM3"}})");
    ASSERT_EQ(settings.printers.size(), 1u);
    EXPECT_EQ(
        settings.printers[0],
        (PrinterConfig{.id = u"receipt"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"EPSON"_s}}));
    // Compared as text, so the order of the members counts too. The receipt printer is written
    // twice, in the list and in the former layout.
    EXPECT_EQ(
        QString::fromUtf8(jsonBytes(hardwareToJson(settings))),
        u"{\"printers\":[{\"id\":\"receipt\",\"name\":\"Касс\",\"role\":\"receipt\",\"connection\":{\"kind\":"
        u"\"windows\","
        "\"printer\":\"EPSON\"},\"paper\":\"mm80\",\"text_scale\":100,\"label\":\"mm50x30\",\"gap_mm\":2,"
        "\"offset_x_mm\":0.0,\"offset_y_mm\":0.0}],\"weightScale\":{\"device\":\"COM3\"},\"receiptPrinter\":{"
        "\"device\":\"EPSON\",\"paper\":\"mm80\",\"label\":null,\"gap_mm\":null,\"offset_x_mm\":0.0,\"offset_"
        "y_mm\":0.0,"
        "\"text_scale\":100}}"_s);
    // A list that is there counts even when it is empty; otherwise a removed receipt printer would
    // come back from the former entry.
    EXPECT_TRUE(settingsFrom(R"({"printers":[],"receiptPrinter":{"device":"EPSON"}})").printers.empty());
}

TEST(Hardware, ADamagedFileIsSetAsideAndNotLost) {
    const QTemporaryDir folder;
    const DeviceFile file(folder.filePath(u"zeq_hardware.json"_s));
    file.write("{\"printers\":[{\"id\"");
    Hardware hardware(folder.path());
    EXPECT_TRUE(hardware.settings()->printers.empty());
    // This writes a new file under the old name, which would destroy the damaged text if it hadn't
    // been moved away.
    hardware.setScalePort(u"COM4"_s);
    EXPECT_EQ(Hardware(folder.path()).settings()->scalePort, u"COM4"_s);
    EXPECT_EQ(DeviceFile(file.path() + u".damaged"_s).read(), "{\"printers\":[{\"id\"");
}

TEST(Hardware, NothingChangesWhenTheFileCantBeWritten) {
    Hardware hardware(u"/proc/nowhere"_s);
    EXPECT_THROW(hardware.setScalePort(u"COM4"_s), Failure);
    // The settings in memory must not run ahead of the disk: after the failed write the port is
    // still empty.
    EXPECT_EQ(hardware.settings()->scalePort, QString());
}

TEST(Hardware, ATestHoldsWhileThePrinterPrintsAlike) {
    const QTemporaryDir folder;
    Hardware hardware(folder.path());
    PrinterConfig printer{.id = u"p"_s, .name = u"Касс"_s, .connection = SystemPrinter{u"EPSON"_s}};
    hardware.putPrinter(printer);
    hardware.notePrinterTest(u"p"_s, true);
    printer.name = u"Гол касс"_s;
    printer.roll.textScale = 120;
    // The printer given here carries no test result of its own, so putPrinter has to take it over
    // from the one with the same id. A new name or text scale keeps it; another paper width,
    // below, clears it.
    hardware.putPrinter(printer);
    EXPECT_TRUE(hardware.settings()->printers[0].lastTest);
    printer.roll.width = PaperWidth::mm58;
    hardware.putPrinter(printer);
    EXPECT_FALSE(hardware.settings()->printers[0].lastTest);
    EXPECT_EQ(hardware.settings()->printers.size(), 1u);
    // A test may finish after its printer was removed: an unknown id is passed over without an
    // exception.
    hardware.notePrinterTest(u"gone"_s, true);
    hardware.removePrinter(u"p"_s);
    EXPECT_TRUE(Hardware(folder.path()).settings()->printers.empty());
}

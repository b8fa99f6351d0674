/*
 * Works the hardware page and the printer editor as a user would: widgets are found by name on a
 * shown stage, pressed and typed into, and the settings are then read back. DeviceRoom supplies
 * real settings, a real printing module and a folder as the print queue, so a test print from the
 * page really runs and its result is stored with the printer. The page tests cover sizes and
 * changes while hidden; the editor tests cover what happens to choices that aren't saved yet.
 */
#include "app/printing/ui/hardware_page.h"

#include <gtest/gtest.h>

#include "app/core/host.h"
#include "app/fiscal/merchant.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/printing/ui/printer_editor.h"
#include "tests/kit/shown_stage.h"

using namespace zeq;

namespace {

// Members are built from top to bottom and lean on those above: printing needs the hardware of
// devices, and desk needs both. Only the EPSON queue exists, so a printer on another device fails
// its test.
struct DeviceRoom {
    QTemporaryDir folder;
    Database database{u":memory:"_s};
    Live<FiscalTerminalSettings> filing{database, loadFiscalTerminalSettings};
    Host host;
    Observable<QString> shopName{u"Номин"_s};
    HardwareModule devices{folder.path()};
    PrintingModule printing{database, host, devices.hardware(), shopName,
                            std::make_shared<FolderPrinters>(folder.filePath(u"queues"_s))};
    HardwareDesk desk{devices, printing};

    DeviceRoom() {
        QDir(folder.path()).mkpath(u"queues/EPSON"_s);
        host.start({printing.module(),
                    {.id = u"settings"_s},
                    devices.module(),
                    {.id = u"fiscal"_s,
                     .handlers = {
                         answers<MerchantSettingsQuery>([](auto&) { return MerchantFiscalSettings(); }),
                         answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return filing; })}}});
    }
    void add(PrinterRole role, const QString& device) {
        devices.hardware().putPrinter(
            {.id = wireText(role), .name = labelOf(role), .role = role, .connection = SystemPrinter{device}});
    }
    const HardwareSettings& settings() const { return desk.settings(); }
};

/// Keeps what the window shows where ZEQ_PICTURES names a folder: to look at.
void keepPicture(ShownStage& shown, const QString& name) {
    // Runs whether or not a picture is kept, so that a test goes through the same steps in both
    // cases.
    settle();
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (!folder.isEmpty()) shown.stage.grab().save(folder + u'/' + name + u".png"_s);
}

}  // namespace

TEST(HardwarePage, ShowsEachDeviceAndWhatItsTestSaid) {
    DeviceRoom room;
    room.add(PrinterRole::receipt, u"EPSON"_s);
    room.add(PrinterRole::kitchen, u"unplugged"_s);
    room.add(PrinterRole::label, u"EPSON"_s);
    ShownStage shown(new HardwarePage(room.desk), {1366, 768});
    shown.press(u"printer-card-test-receipt"_s);
    shown.press(u"printer-card-test-kitchen"_s);
    // A failed test is stored as well, so this waits for both results and not for success. The
    // indexes follow the order in which the printers were added.
    until([&] { return room.settings().printers[0].lastTest && room.settings().printers[1].lastTest; });
    EXPECT_TRUE(room.settings().printers[0].lastTest->succeeded);
    EXPECT_FALSE(room.settings().printers[1].lastTest->succeeded);
    keepPicture(shown, u"hardware-wide"_s);

    shown.stage.resize(1000, 900);
    keepPicture(shown, u"hardware-square"_s);
    shown.stage.resize(480, 900);
    keepPicture(shown, u"hardware-tall"_s);
    EXPECT_TRUE(shown.spot(u"printer-line-label"_s));
}

TEST(HardwarePage, StandsWhenAPrinterCameWhileItWasHidden) {
    DeviceRoom room;
    auto* page = new HardwarePage(room.desk);
    ShownStage shown(page, {1366, 768});
    // Both the printers and the text scale change while the page is hidden, so it has to catch up
    // when it is shown again.
    page->hide();
    room.add(PrinterRole::receipt, u"EPSON"_s);
    shown.stage.setTextScale(1.25);
    page->show();
    settle();
    EXPECT_TRUE(shown.spot(u"printer-row-receipt"_s));
}

TEST(PrinterEditor, AFingerBesideItThrowsNothingAwayThatWasChosen) {
    // Time moves only by advance, so the second that passes before the click costs no waiting.
    ManualClock clock(now());
    DeviceRoom room;
    room.devices.hardware().putPrinter({.id = u"bar"_s, .connection = NetworkPrinter{u"127.0.0.1"_s, 9100}});
    ShownStage shown(new QWidget, {1366, 768});
    Flows flows;
    flows.start(openPrinterEditor(&shown.stage, room.desk, u"bar"_s));
    settle();
    shown.press(u"printer-role-label"_s);
    clock.advance(1s);
    // A click in the corner, outside the editor. It would close an editor with nothing to lose;
    // here an unsaved role has been chosen, so the editor must stay.
    QTest::mouseClick(shown.stage.childAt(5, 5), Qt::LeftButton, {}, {5, 5});
    settle();
    EXPECT_TRUE(shown.spot(u"printer-save"_s));
}

TEST(PrinterEditor, AddsAPrinterOnceAndTestsWhatWasSaved) {
    DeviceRoom room;
    ShownStage shown(new HardwarePage(room.desk), {1366, 768});
    shown.press(u"printer-add"_s);
    until([&] { return bool(shown.spot(u"printer-save"_s)); });
    settle();
    // No printer has been chosen yet, so saving must be refused without leaving a half-finished
    // entry.
    shown.press(u"printer-save"_s);
    EXPECT_TRUE(room.settings().printers.empty()) << "no printer was chosen";
    keepPicture(shown, u"printer-editor-refused"_s);

    shown.press(u"printer-connection-network"_s);
    auto* host = qobject_cast<KitTextField*>(shown.spot(u"printer-host"_s).widget);
    ASSERT_TRUE(host);
    QTest::keyClicks(host->input(), u"127.0.0.1"_s);
    shown.press(u"printer-save"_s);
    // Saving twice must not add a second printer: after the first time the editor is editing the
    // one it added.
    shown.press(u"printer-save"_s);
    ASSERT_EQ(room.settings().printers.size(), 1u);
    // The port was not typed; 9100 is what the editor fills in by itself.
    EXPECT_EQ(room.settings().printers[0].connection,
              PrinterConnection(NetworkPrinter{u"127.0.0.1"_s, 9100}));
    keepPicture(shown, u"printer-editor-receipt"_s);

    EXPECT_FALSE(IdleHold::isAny());
    // Directly after saving there is nothing to lose and no hold. An unsaved change of role has to
    // bring the hold back.
    shown.press(u"printer-role-label"_s);
    EXPECT_TRUE(IdleHold::isAny()) << "the lock would throw it away";
    keepPicture(shown, u"printer-editor-label"_s);
}

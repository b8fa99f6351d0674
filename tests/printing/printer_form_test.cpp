/*
 * Checks the form in which a printer is set up: the role and name a new one starts with, how a
 * change of role carries the name along, which problem is named first and when the form counts as
 * changed. printerFormOf fills the form from a saved printer, or from null for a new one, with the
 * settings telling which roles and names are taken. form.printer() then turns the fields into a
 * config, and problemOf judges that config against the same settings.
 */
#include "app/printing/printer_form.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

using namespace zeq;

namespace {

PrinterConfig printerOf(PrinterRole role) {
    return {
        .id = wireText(role), .name = labelOf(role), .role = role, .connection = SystemPrinter{u"EPSON"_s}};
}

}  // namespace

TEST(PrinterForm, ANewPrinterTakesTheFreeRoleAndItsName) {
    HardwareSettings settings;
    EXPECT_EQ(printerFormOf(nullptr, settings).role, PrinterRole::receipt);
    settings.printers = {printerOf(PrinterRole::receipt)};
    PrinterForm form = printerFormOf(nullptr, settings);
    EXPECT_EQ(form.name, u"Гал тогоо"_s);
    settings.printers.push_back(printerOf(PrinterRole::kitchen));
    EXPECT_EQ(printerFormOf(nullptr, settings).name, u"Бар"_s);
    // The first station has the kitchen printer's name, which is taken, so the form moves on to
    // the second.
    const QStringList stations{u"Гал тогоо"_s, u"Нарийн боов"_s};
    form = printerFormOf(nullptr, settings, stations);
    EXPECT_EQ(form.name, u"Нарийн боов"_s);
    form.setRole(PrinterRole::label, stations, settings);
    EXPECT_EQ(form.name, u"Шошго"_s);
    // A name typed by hand is neither a role's label nor a station, so a change of role must leave
    // it alone.
    form.name = u"Миний принтер"_s;
    form.setRole(PrinterRole::kitchen, stations, settings);
    EXPECT_EQ(form.name, u"Миний принтер"_s);
}

TEST(PrinterForm, ThePresentRolePressedOnceMoreKeepsTheStation) {
    const HardwareSettings settings{.printers = {printerOf(PrinterRole::receipt)}};
    const QStringList stations{u"Гал тогоо"_s, u"Бар"_s, u"Шарсан мах"_s};
    PrinterForm form = printerFormOf(nullptr, settings, stations);
    form.name = u"Шарсан мах"_s;
    // The form is already a kitchen form, as receipt is taken. Naming it afresh would put the
    // first station over the third, which was chosen.
    form.setRole(PrinterRole::kitchen, stations, settings);
    EXPECT_EQ(form.name, u"Шарсан мах"_s);
}

TEST(PrinterForm, SaysTheFirstThingThatIsWrong) {
    const HardwareSettings settings{.printers = {printerOf(PrinterRole::receipt)}};
    PrinterForm form;
    form.name = u" "_s;
    form.isNetwork = true;
    const auto problem = [&] { return problemOf(*form.printer(), settings); };
    EXPECT_EQ(problem(), PrinterProblem::nameRequired);
    form.name = u"Касс"_s;
    EXPECT_EQ(problem(), PrinterProblem::connectionRequired);
    // Spaces around the host don't count as a fault: the next problem is the role.
    form.host = u" 10.0.0.5 "_s;
    EXPECT_EQ(problem(), PrinterProblem::roleTaken);
    form.setRole(PrinterRole::kitchen, {}, settings);
    EXPECT_EQ(problem(), std::nullopt);
    // A port outside 1 to 65535, or no number at all, gives no config, so there is nothing for
    // problemOf to judge.
    for (const QString& port : {u""_s, u"0"_s, u"65536"_s, u"x"_s}) {
        form.port = port;
        EXPECT_FALSE(form.printer()) << port.toStdString();
    }
}

TEST(PrinterForm, OnlyWhatWasSavedCanBeTested) {
    const PrinterConfig saved = printerOf(PrinterRole::receipt);
    PrinterForm form = printerFormOf(&saved, {});
    EXPECT_FALSE(differsFromSaved(form, &saved));
    form.roll.textScale = 120;
    EXPECT_TRUE(differsFromSaved(form, &saved));
    EXPECT_TRUE(differsFromSaved(form, nullptr));
}

TEST(PrinterForm, NamesPapersAndOffsets) {
    PrinterConfig label = printerOf(PrinterRole::label);
    label.label = LabelSize::mm40x20;
    EXPECT_EQ(printerSubtitle(label), u"Шошго · 40×20 мм"_s);
    // Offsets count half millimetres: 1 is +0.5 mm and -2 is -1 mm.
    EXPECT_EQ(offsetText(1), u"+0.5 мм"_s);
    EXPECT_EQ(offsetText(-2), u"-1 мм"_s);
    EXPECT_EQ(offsetText(0), u"0 мм"_s);
}

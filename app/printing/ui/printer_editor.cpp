/*
 * Edits one printer as a PrinterForm record and writes it to the settings when saved. The controls
 * hold no state of their own: a choice goes through set() into the record, and showForm() puts the
 * record back into the controls, the preview and the buttons. id_ ties the form to the kept
 * printer; it is empty for a new one until save() fills it. Leaving goes through leave(), whose
 * callback runs next_ if there is one and then closes the window.
 */
#include "app/printing/ui/printer_editor.h"

#include <QPointer>

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/stage.h"
#include "app/printing/ui/printer_preview.h"
#include "app/printing/ui/scale_panel.h"
#include "app/printing/ui/without_dishes.h"

namespace zeq {

namespace {

const QString newPrinterTitle = u"Шинэ принтер"_s;
// Roles that get a remark when another printer holds them. The order matters: roleReasons_ is
// filled and shown by the same index.
constexpr PrinterRole singleRoles[] = {PrinterRole::receipt, PrinterRole::label};

Label* heading(const QString& text) {
    return new Label(text, {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted});
}

// Starts without text; the caller fills it in. `key` becomes the object name.
Label* remark(const QString& key) {
    auto* label = paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    label->setObjectName(key);
    return label;
}

// The options stand in the order of namesOf(), so a chosen place can be looked up there by index.
// The other way round, showForm() and showPaper() cast the enum value to a place, which holds only
// while the values count up from 0 in that same order.
template <class Enum>
std::vector<ChoiceOption> choicesOf(const QString& prefix) {
    std::vector<ChoiceOption> options;
    for (const auto& name : namesOf<Enum>())
        options.push_back({prefix + QString::fromUtf16(name.wire), QString::fromUtf16(name.label)});
    return options;
}

QWidget* stepperRow(const QString& caption, KitStepper* stepper) {
    auto* line = row();
    line->gap(12).add(new Label(caption, {.size = 15}), 1).add(stepper);
    return holder(line);
}

/// The steps to the neighbours in a list of values; at its ends there are none.
template <class Values>
KitStepper::Steps stepsIn(const Values& values, int value, const std::function<void(int)>& choose) {
    // The values have to ascend. Each smaller one overwrites `less`, so the last and nearest
    // stays, while `more` keeps the first larger one. For 1, 2, 3 and a value of 2, less chooses 1
    // and more chooses 3; at 3, more stays empty. A value that isn't in the list still gets its
    // neighbours.
    KitStepper::Steps steps;
    for (const int other : values) {
        if (other < value) steps.less = [choose, other] { choose(other); };
        if (other > value && !steps.more) steps.more = [choose, other] { choose(other); };
    }
    return steps;
}

// Offsets are counted in half millimetres, from -farthestOffset to farthestOffset with 0 in the
// middle, so 3 means 1.5 mm. The list ascends, as stepsIn() needs.
std::vector<int> offsetSteps() {
    std::vector<int> steps;
    for (int halves = -farthestOffset; halves <= farthestOffset; ++halves)
        steps.push_back(halves);
    return steps;
}

}  // namespace

// The callbacks handed to FormOf read desk_, id_ and next_, which are constructed after the base.
// They must not run before the base constructor is done.
PrinterEditor::PrinterEditor(const HardwareDesk& desk, const QString& id, std::function<void()> close)
    : FormOf(
          {.saveLabel = u"Хадгалах"_s, .key = u"printer"_s},
          [this] { return printerFormOf(printer(), desk_.settings(), stations()); },
          [this, close = std::move(close)] {
              // next_ is set only while leaveFor() waits. It runs before close(), which dismisses
              // the window in openPrinterEditor().
              if (next_) next_();
              close();
          }),
      desk_(desk),
      id_(id),
      preview_(new PrinterPreview) {
    setObjectName(u"printer-inspector"_s);
    makeForm();
    auto* fields = new ScrollBox(&body());
    fields->setObjectName(u"printer-fields-scroll"_s);
    static_cast<Box*>(layout())->add(new Halves({fields, preview_}, 320), 1);
    makeButtons();
    // showForm() uses the controls made above through plain pointers without initial values, so
    // makeForm() and makeButtons() have to come first.
    show([this](const PrinterForm& form) { showForm(form); });
    setNames([this](const PrinterForm& form) {
        return RecordNames{.title = printer() ? form.name : newPrinterTitle};
    });
    follow(desk.hardware().settings());
    // Until the names arrive, present_ is empty and the drop-down offers at most the printer named
    // in the form; listPrinters() then refreshes it.
    flows_.start(listPrinters());
}

// The desk may come without a source of stations; then there are none, and no chips are offered.
QStringList PrinterEditor::stations() const {
    return desk_.stations ? desk_.stations() : QStringList();
}

// Looked up at each call instead of being kept as a pointer, because saving and deleting change
// the settings it comes from.
const PrinterConfig* PrinterEditor::printer() const {
    return desk_.settings().printer(id_);
}

Task<> PrinterEditor::listPrinters() {
    present_ = co_await desk_.printing.systemPrinterNames();
    refresh();
}

void PrinterEditor::makeForm() {
    auto* name = textField(u"printer-name"_s, u"Нэр"_s, &PrinterForm::name, 80);
    role_ = new KitSegmentedChoice(u"printer-role"_s);
    role_->setExpanded(true);
    role_->setOptions(choicesOf<PrinterRole>(u"printer-role-"_s));
    role_->whenChosen([this](int place) {
        const auto role = namesOf<PrinterRole>()[size_t(place)].value;
        // A role that another printer holds leaves the record as it was; the remark below the
        // choice gives the reason. save() handles the same problem again, as roleTaken.
        if (isRoleTaken(role, id_, desk_.settings())) return;
        PrinterForm form = record();
        // setRole() works on a copy and can change the name along with the role, so both fields
        // are written back.
        form.setRole(role, stations(), desk_.settings());
        set(&PrinterForm::role, form.role);
        set(&PrinterForm::name, form.name);
    });
    auto* all = column();
    auto* chips = row();
    stationChips_ = std::make_unique<KeyedRows<QWidget>>(&chips->gap(8));
    chips->stretch();
    auto* hint = heading(u"Принтергүй цэг"_s);
    stations_ = holder(&column()->gap(6).add(hint).add(holder(chips)));
    stations_->setObjectName(u"printer-stations"_s);
    all->gap(8).add(name).add(stations_).space(6).add(heading(u"Үүрэг"_s)).add(role_);
    // Both remarks are made once here; showForm() only shows or hides them.
    for (int i = 0; i < 2; ++i) {
        roleReasons_[i] = remark(u"printer-role-"_s + wireText(singleRoles[i]) + u"-reason"_s);
        roleReasons_[i]->setText(labelOf(singleRoles[i]) + u": Энэ үүрэгтэй принтер байна"_s);
        all->add(roleReasons_[i]);
    }
    all->space(6)
        .add(heading(u"Холболт"_s))
        .add(makeConnection())
        .space(6)
        .add(makeRollPart())
        .add(makeLabelPart())
        .stretch();
    body().setWide(true);
    body().add(holder(all));
}

QWidget* PrinterEditor::makeConnection() {
    connection_ = new KitSegmentedChoice(u"printer-connection"_s);
    connection_->setExpanded(true);
    connection_->setOptions(
        {{u"printer-connection-windows"_s, u"Windows"_s}, {u"printer-connection-network"_s, u"Сүлжээ"_s}});
    // Place 1 is the network, as in the options above; showConnection() maps it back the same way.
    connection_->whenChosen([this](int place) { set(&PrinterForm::isNetwork, place == 1); });
    systemPrinter_ = new KitDropdownField(u"printer-windows-name"_s, {.label = u"Принтер"_s});
    // The place counts in offered_, the list behind the rows, and not in present_, which may lack
    // the saved printer. value() gives an empty name for a place outside the list.
    systemPrinter_->whenChosen(
        [this](int place) { set(&PrinterForm::systemPrinter, offered_.value(place)); });
    // Five digits are what the highest port, 65535, needs, but they also let 99999 be typed, so a
    // length limit alone doesn't make a port valid.
    auto* port = new NumberField(u"printer-port"_s, {.label = u"Порт"_s}, {.mostDigits = 5});
    auto* host = textField(u"printer-host"_s, u"IP хаяг"_s, &PrinterForm::host, 253);
    // Its points, too, in every layout.
    host->input()->setInputMethodHints(Qt::ImhFormattedNumbersOnly);
    auto* address = row();
    address->gap(10).add(host, 2).add(bound(port, &PrinterForm::port, 5), 1);
    network_ = holder(address);
    auto* all = column();
    all->gap(10).add(connection_).add(systemPrinter_).add(network_);
    return holder(all);
}

QWidget* PrinterEditor::makeRollPart() {
    width_ = new KitSegmentedChoice(u"hardware-paper-width"_s);
    width_->setExpanded(true);
    width_->setOptions(choicesOf<PaperWidth>(u"hardware-paper-"_s));
    width_->whenChosen([this](int place) {
        // The roll is one field of the record. Changing a copy and setting it whole keeps the text
        // scale beside the new width.
        PaperRoll roll = record().roll;
        roll.width = namesOf<PaperWidth>()[size_t(place)].value;
        set(&PrinterForm::roll, roll);
    });
    textScale_ = new KitStepper(u"hardware-bill-text-scale"_s);
    auto* all = column();
    all->gap(10).add(heading(u"Цаасны өргөн"_s)).add(width_).add(stepperRow(u"Бичгийн хэмжээ"_s, textScale_));
    return rollPart_ = holder(all);
}

QWidget* PrinterEditor::makeLabelPart() {
    size_ = new KitDropdownField(u"hardware-label-size"_s, {.label = u"Шошгоны хэмжээ"_s});
    std::vector<PopupRow> sizes, gaps;
    for (const auto& name : namesOf<LabelSize>())
        sizes.push_back({.key = QString::fromUtf16(name.wire), .text = QString::fromUtf16(name.label)});
    size_->setOptions(std::move(sizes));
    size_->whenChosen(
        [this](int place) { set(&PrinterForm::label, namesOf<LabelSize>()[size_t(place)].value); });
    gap_ = new KitDropdownField(u"hardware-label-gap"_s, {.label = u"Хоорондын зай"_s});
    for (int gap = 1; gap <= 4; ++gap)
        gaps.push_back({.key = u"gap-%1"_s.arg(gap), .text = u"%1 мм"_s.arg(gap)});
    gap_->setOptions(std::move(gaps));
    // The rows start at 1 mm while places start at 0: the third row is place 2 and sets 3 mm.
    // showPaper() subtracts the 1 again.
    gap_->whenChosen([this](int place) { set(&PrinterForm::gap, place + 1); });
    offsets_[0] = new KitStepper(u"hardware-label-offset-x"_s);
    offsets_[1] = new KitStepper(u"hardware-label-offset-y"_s);
    auto* stock = row();
    stock->gap(10).add(size_, 1).add(gap_, 1);
    auto* all = column();
    all->gap(8)
        .add(stock)
        .space(2)
        .add(stepperRow(u"Зүүн / баруун"_s, offsets_[0]))
        .add(stepperRow(u"Дээш / доош"_s, offsets_[1]));
    // This part and the roll's are both built once; showPaper() shows the one that suits the role,
    // so switching roles loses no controls.
    return labelPart_ = holder(all);
}

void PrinterEditor::makeButtons() {
    test_ = new KitButton(u"printer-test"_s, u"Шалгах"_s, KitButtonTone::tonal);
    test_->whenPressed([this] { return test(); });
    footer()->setLeading(test_);
    // The removal goes by id_, so it needs a kept printer; showForm() hides the button while there
    // is none.
    const auto remove = [this] {
        desk_.hardware().removePrinter(id_);
        return atOnce({});
    };
    delete_ = addRemoval(u"printer-delete"_s, u"Устгах"_s,
                         {.title = u"Энэ принтерийг устгах уу?"_s, .confirm = u"Устгах"_s, .danger = true},
                         remove, u"Принтер устгалаа"_s);
    setSave([this] { return atOnce(save()); });
}

void PrinterEditor::showForm(const PrinterForm& form) {
    role_->setSelected(static_cast<int>(form.role));
    for (int i = 0; i < 2; ++i) {
        const bool taken = isRoleTaken(singleRoles[i], id_, desk_.settings());
        // A role is no obstacle to the form that has it, so its own remark stays hidden.
        setShown(roleReasons_[i], taken && form.role != singleRoles[i]);
    }
    showStations(form);
    showConnection(form);
    showPaper(form);
    // Null for a new printer: the preview then gets no last test, and the delete button is hidden.
    const PrinterConfig* kept = printer();
    preview_->show(form, desk_.printing.sampleShop(), kept ? kept->lastTest : std::nullopt);
    setShown(delete_, kept);
    // test() names only the id, so it prints with the kept settings. Blocking it while the form
    // differs keeps a result from being taken for that of unsaved changes.
    test_->setBlocked(differsFromSaved(form, kept) ? u"Эхлээд хадгална"_s : QString());
}

void PrinterEditor::showStations(const PrinterForm& form) {
    // Roles other than kitchen get an empty list, which clears the chips and hides their whole
    // part, heading included.
    const QStringList free = form.role == PrinterRole::kitchen
                                 ? stationsWithoutPrinter(stations(), id_, desk_.settings())
                                 : QStringList();
    stationChips_->set(free, [this](const QString& station) {
        auto* chip = new KitToggleChip(u"printer-station-"_s + station, station);
        chip->whenPressed([this, station] { set(&PrinterForm::name, station); });
        return chip;
    });
    // Selection is set apart from the making, so it follows the name at each call. at() relies on
    // set() having just been given the same stations, and the cast on the maker returning nothing
    // but KitToggleChip.
    for (const QString& station : free)
        static_cast<KitToggleChip*>(stationChips_->at(station))->setSelected(station == form.name);
    setShown(stations_, !free.isEmpty());
}

void PrinterEditor::showConnection(const PrinterForm& form) {
    connection_->setSelected(form.isNetwork ? 1 : 0);
    setShown(systemPrinter_, !form.isNetwork);
    setShown(network_, form.isNetwork);
    // offered_ comes first: the hint, the rows and the selected place below all depend on it. The
    // name comes from the form, so an unsaved choice stays in the list too.
    offered_ = withSavedChoice(present_, form.systemPrinter);
    systemPrinter_->setDecoration(
        {.label = u"Принтер"_s,
         .hint = offered_.isEmpty() ? u"Холбогдсон төхөөрөмж олдсонгүй"_s : u"Төхөөрөмж сонгоно уу"_s});
    systemPrinter_->setOptions(deviceRows(offered_, present_));
    // -1 selects nothing. A name that isn't empty is certain to be found, since withSavedChoice()
    // has added it where it was lacking.
    systemPrinter_->setSelected(
        form.systemPrinter.isEmpty() ? -1 : static_cast<int>(offered_.indexOf(form.systemPrinter)));
    systemPrinter_->setEnabled(!offered_.isEmpty());
}

void PrinterEditor::showPaper(const PrinterForm& form) {
    const bool isLabel = form.role == PrinterRole::label;
    setShown(labelPart_, isLabel);
    setShown(rollPart_, !isLabel);
    width_->setSelected(static_cast<int>(form.roll.width));
    textScale_->set(QString::number(form.roll.textScale) + u'%',
                    stepsIn(textScales, form.roll.textScale, [this](int scale) {
                        // Read when the step is taken, not when the stepper was set, so the width
                        // is the one the record has then.
                        PaperRoll roll = record().roll;
                        roll.textScale = scale;
                        set(&PrinterForm::roll, roll);
                    }));
    size_->setSelected(static_cast<int>(form.label));
    gap_->setSelected(form.gap - 1);
    // Pointers to members let both steppers share one loop; their order is that of offsets_, x
    // before y.
    int PrinterForm::*const members[] = {&PrinterForm::offsetX, &PrinterForm::offsetY};
    for (int i = 0; i < 2; ++i) {
        const auto member = members[i];
        offsets_[i]->set(
            offsetText(form.*member),
            stepsIn(offsetSteps(), form.*member, [this, member](int halves) { set(member, halves); }));
    }
}

std::optional<Refusal> PrinterEditor::save() {
    const PrinterForm form = record();
    auto printer = form.printer();
    // A form that can't be turned into a printer is reported as a wrong port. Otherwise
    // problemOf() checks it against the settings.
    const auto problem = printer ? problemOf(*printer, desk_.settings()) : PrinterProblem::portWrong;
    if (problem) {
        // Picks the field that the refusal points to. A taken role has none, and problems not
        // named here go to the name. A missing connection depends on the kind: printer-host for a
        // network printer, printer-windows-name for the other.
        const QString field = *problem == PrinterProblem::portWrong            ? u"printer-port"_s
                              : *problem == PrinterProblem::roleTaken          ? QString()
                              : *problem != PrinterProblem::connectionRequired ? u"printer-name"_s
                              : form.isNetwork                                 ? u"printer-host"_s
                                                                               : u"printer-windows-name"_s;
        return Refusal{problemText(*problem, form.isNetwork), field};
    }
    // Only a new printer lacks an id, and it gets one after the checks, so a refused save leaves
    // nothing behind.
    if (printer->id.isEmpty()) printer->id = newPrinterId();
    desk_.hardware().putPrinter(*printer);
    // From here printer() finds the kept one, and a second save puts the same id again instead of
    // adding another printer.
    id_ = printer->id;
    return {};
}

void PrinterEditor::saved() {
    FormOf::saved();
    tellWithoutDishes();
}

void PrinterEditor::tellWithoutDishes() {
    const PrinterForm form = record();
    const QString name = form.name.trimmed();
    // Also true where there is nothing to tell: for other roles, or when the desk has no way to
    // choose dishes. Otherwise the trimmed name must match a station in any case: " Bar " fits
    // "bar", and the list passed on stays empty.
    const bool hasDishes = form.role != PrinterRole::kitchen || !desk_.chooseDishes ||
                           stations().contains(name, Qt::CaseInsensitive);
    // The notice's action can come after the editor is gone, hence the QPointer. While the editor
    // lives, the form is left first; otherwise the choosing starts directly.
    const auto choose = [editor = QPointer(this), choose = desk_.chooseDishes] {
        if (editor)
            editor->flows_.start(editor->leaveFor(choose));
        else
            choose();
    };
    // The namespace is needed: inside the class, the member of the same name hides the free
    // function.
    zeq::tellWithoutDishes(this, desk_, hasDishes ? QStringList() : QStringList(name), choose);
}

Task<> PrinterEditor::leaveFor(std::function<void()> next) {
    // leave() may end without closing, so next_ is set just for its duration. Left in place, it
    // would run at a later, ordinary close.
    next_ = std::move(next);
    co_await leave();
    next_ = nullptr;
}

Task<> PrinterEditor::test() {
    const auto answer = co_await desk_.printing.tryPrinter(id_);
    // Without an answer there is nothing to show.
    if (answer) showTestResult(this, desk_, id_, *answer);
}

// The desk and id are taken by value because a coroutine outlives its caller's temporaries.
// `printer` is used only before the wait, and `build` doesn't capture it.
Task<> openPrinterEditor(const QWidget* from, HardwareDesk desk, QString id) {
    const PrinterConfig* printer = desk.settings().printer(id);
    const PanelWindow window{
        .key = u"printer-editor-"_s + (printer ? id : u"new"_s),
        .head = {.title = printer ? printer->name : newPrinterTitle, .icon = KitIconName::print},
        .width = 1024,
        .bodyScrollsItself = true};
    // Closing the window calls leave() instead of dismissing at once, so it takes the same way out
    // as the form itself; the editor's close callback then dismisses the answer.
    const auto build = [=](const Answer<int>& answer) {
        auto* editor = new PrinterEditor(desk, id, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = editor, .footer = editor->footer(), .close = [editor] { return editor->leave(); }};
    };
    co_await showPanelWindow<int>(from, window, build);
}

}  // namespace zeq

#include "app/printing/ui/printer_editor.h"

#include <QPointer>

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/stepper.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/panel_window.h"
#include "app/printing/ui/printer_preview.h"
#include "app/printing/ui/scale_panel.h"

namespace zeq {

namespace {

const QString newPrinterTitle = u"Шинэ принтер"_s;
constexpr PrinterRole singleRoles[] = {PrinterRole::receipt, PrinterRole::label};

Label* heading(const QString& text) {
    return new Label(text, {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted});
}

Label* remark(const QString& key) {
    auto* label = paragraph({}, {.size = 13, .colour = &SurfaceTheme::inkMuted});
    label->setObjectName(key);
    return label;
}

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
    KitStepper::Steps steps;
    for (const int other : values) {
        if (other < value) steps.less = [choose, other] { choose(other); };
        if (other > value && !steps.more) steps.more = [choose, other] { choose(other); };
    }
    return steps;
}

std::vector<int> offsetSteps() {
    std::vector<int> steps;
    for (int halves = -farthestOffset; halves <= farthestOffset; ++halves)
        steps.push_back(halves);
    return steps;
}

}  // namespace

PrinterEditor::PrinterEditor(const HardwareDesk& desk, const QString& id, std::function<void()> close)
    : desk_(desk),
      close_(std::move(close)),
      form_(printerFormOf(desk.settings().printer(id), desk.settings(), stations())) {
    setObjectName(u"printer-inspector"_s);
    auto* form = new ScrollBox(makeForm());
    form->setObjectName(u"printer-fields-scroll"_s);
    footer_ = makeFooter();
    preview_ = new PrinterPreview;
    column(this)->add(new Halves({form, preview_}, 320), 1);
    desk.hardware().settings().watch(this, [this] { refresh(); });
    flows_.start(listPrinters());
    refresh();
}

QStringList PrinterEditor::stations() const {
    return desk_.stations ? desk_.stations() : QStringList();
}

const PrinterConfig* PrinterEditor::saved() const {
    return desk_.settings().printer(form_.id);
}

Task<> PrinterEditor::listPrinters() {
    present_ = co_await desk_.printing.systemPrinterNames();
    refreshConnection();
}

QWidget* PrinterEditor::makeForm() {
    name_ = new KitTextField(u"printer-name"_s, {.label = u"Нэр"_s});
    name_->setMaxLength(80);
    connect(name_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit([&](PrinterForm& form) { form.name = text; }); });
    role_ = new KitSegmentedChoice(u"printer-role"_s);
    role_->setExpanded(true);
    role_->setOptions(choicesOf<PrinterRole>(u"printer-role-"_s));
    role_->whenChosen([this](int place) {
        const auto role = namesOf<PrinterRole>()[size_t(place)].value;
        if (isRoleTaken(role, form_.id, desk_.settings())) return;
        edit([&](PrinterForm& form) { form.setRole(role, stations(), desk_.settings()); });
    });
    auto* all = column();
    auto* chips = row();
    stationChips_ = std::make_unique<KeyedRows<QWidget>>(&chips->gap(8));
    chips->stretch();
    auto* hint = heading(u"Принтергүй цэг"_s);
    stations_ = holder(&column()->gap(6).add(hint).add(holder(chips)));
    stations_->setObjectName(u"printer-stations"_s);
    all->gap(8).add(name_).add(stations_).space(6).add(heading(u"Үүрэг"_s)).add(role_);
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
    return holder(all);
}

QWidget* PrinterEditor::makeConnection() {
    connection_ = new KitSegmentedChoice(u"printer-connection"_s);
    connection_->setExpanded(true);
    connection_->setOptions(
        {{u"printer-connection-windows"_s, u"Windows"_s}, {u"printer-connection-network"_s, u"Сүлжээ"_s}});
    connection_->whenChosen(
        [this](int place) { edit([&](PrinterForm& form) { form.isNetwork = place == 1; }); });
    systemPrinter_ = new KitDropdownField(u"printer-windows-name"_s, {.label = u"Принтер"_s});
    systemPrinter_->whenChosen(
        [this](int place) { edit([&](PrinterForm& form) { form.systemPrinter = offered_.value(place); }); });
    host_ = new KitTextField(u"printer-host"_s, {.label = u"IP хаяг"_s});
    port_ = new NumberField(u"printer-port"_s, {.label = u"Порт"_s}, {.mostDigits = 5});
    connect(host_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit([&](PrinterForm& form) { form.host = text; }); });
    connect(port_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit([&](PrinterForm& form) { form.port = text; }); });
    auto* address = row();
    address->gap(10).add(host_, 2).add(port_, 1);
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
        edit([&](PrinterForm& form) { form.roll.width = namesOf<PaperWidth>()[size_t(place)].value; });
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
    size_->whenChosen([this](int place) {
        edit([&](PrinterForm& form) { form.label = namesOf<LabelSize>()[size_t(place)].value; });
    });
    gap_ = new KitDropdownField(u"hardware-label-gap"_s, {.label = u"Хоорондын зай"_s});
    for (int gap = 1; gap <= 4; ++gap)
        gaps.push_back({.key = u"gap-%1"_s.arg(gap), .text = u"%1 мм"_s.arg(gap)});
    gap_->setOptions(std::move(gaps));
    gap_->whenChosen([this](int place) { edit([&](PrinterForm& form) { form.gap = place + 1; }); });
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
    return labelPart_ = holder(all);
}

QWidget* PrinterEditor::makeFooter() {
    delete_ = new KitButton(u"printer-delete"_s, u"Устгах"_s, KitButtonTone::danger);
    delete_->setIcon(KitIconName::trash);
    delete_->whenPressed([this] { return remove(); });
    test_ = new KitButton(u"printer-test"_s, u"Шалгах"_s, KitButtonTone::tonal);
    test_->whenPressed([this] { return test(); });
    auto* cancel = new KitButton(u"printer-cancel"_s, u"Болих"_s, KitButtonTone::secondary);
    cancel->whenPressed([this] { return leave(); });
    auto* keep = new KitButton(u"printer-save"_s, u"Хадгалах"_s);
    keep->whenPressed([this] { save(); });
    for (KitTextField* field : std::initializer_list<KitTextField*>{name_, host_, port_})
        connect(field, &KitTextField::submitted, keep, &Control::press);
    auto* buttons = row();
    buttons->gap(12).add(delete_, 0, Qt::AlignTop).stretch();
    for (KitButton* button : {test_, cancel, keep})
        buttons->add(button, 0, Qt::AlignTop);
    return holder(buttons);
}

void PrinterEditor::edit(const std::function<void(PrinterForm&)>& change) {
    change(form_);
    isTouched_ = true;
    problem_.reset();
    refresh();
}

void PrinterEditor::refresh() {
    unsaved_.set(hasChanges());
    const auto errorFor = [this](PrinterProblem problem) {
        return problem_ == problem ? problemText(problem, form_.isNetwork) : QString();
    };
    name_->setText(form_.name);
    name_->setError(errorFor(problem_ == PrinterProblem::nameTaken ? PrinterProblem::nameTaken
                                                                   : PrinterProblem::nameRequired));
    host_->setError(form_.isNetwork ? errorFor(PrinterProblem::connectionRequired) : QString());
    systemPrinter_->setError(form_.isNetwork ? QString() : errorFor(PrinterProblem::connectionRequired));
    port_->setError(errorFor(PrinterProblem::portWrong));
    refreshRole();
    refreshStations();
    refreshConnection();
    refreshPaper();
    const PrinterConfig* printer = saved();
    preview_->show(form_, desk_.printing.sampleShop(), printer ? printer->lastTest : std::nullopt);
    refreshButtons();
    refreshTitle();
}

void PrinterEditor::refreshRole() {
    role_->setSelected(static_cast<int>(form_.role));
    for (int i = 0; i < 2; ++i) {
        const bool taken = isRoleTaken(singleRoles[i], form_.id, desk_.settings());
        setShown(roleReasons_[i], taken && form_.role != singleRoles[i]);
    }
}

QStringList PrinterEditor::freeStations() const {
    if (form_.role != PrinterRole::kitchen) return {};
    return stationsWithoutPrinter(stations(), form_.id, desk_.settings());
}

void PrinterEditor::refreshStations() {
    const QStringList free = freeStations();
    stationChips_->set(free, [this](const QString& station) {
        auto* chip = new KitToggleChip(u"printer-station-"_s + station, station);
        chip->whenPressed([this, station] { edit([&](PrinterForm& form) { form.name = station; }); });
        return chip;
    });
    for (const QString& station : free)
        static_cast<KitToggleChip*>(stationChips_->at(station))->setSelected(station == form_.name);
    setShown(stations_, !free.isEmpty());
}

void PrinterEditor::refreshConnection() {
    connection_->setSelected(form_.isNetwork ? 1 : 0);
    setShown(systemPrinter_, !form_.isNetwork);
    setShown(network_, form_.isNetwork);
    host_->setText(form_.host);
    port_->setText(form_.port);
    offered_ = withSavedChoice(present_, form_.systemPrinter);
    systemPrinter_->setDecoration(
        {.label = u"Принтер"_s,
         .hint = offered_.isEmpty() ? u"Холбогдсон төхөөрөмж олдсонгүй"_s : u"Төхөөрөмж сонгоно уу"_s});
    systemPrinter_->setOptions(deviceRows(offered_, present_));
    systemPrinter_->setSelected(
        form_.systemPrinter.isEmpty() ? -1 : static_cast<int>(offered_.indexOf(form_.systemPrinter)));
    systemPrinter_->setEnabled(!offered_.isEmpty());
}

void PrinterEditor::refreshPaper() {
    const bool isLabel = form_.role == PrinterRole::label;
    setShown(labelPart_, isLabel);
    setShown(rollPart_, !isLabel);
    width_->setSelected(static_cast<int>(form_.roll.width));
    textScale_->set(QString::number(form_.roll.textScale) + u'%',
                    stepsIn(textScales, form_.roll.textScale, [this](int scale) {
                        edit([&](PrinterForm& form) { form.roll.textScale = scale; });
                    }));
    size_->setSelected(static_cast<int>(form_.label));
    gap_->setSelected(form_.gap - 1);
    int PrinterForm::*const members[] = {&PrinterForm::offsetX, &PrinterForm::offsetY};
    for (int i = 0; i < 2; ++i) {
        const auto member = members[i];
        offsets_[i]->set(offsetText(form_.*member),
                         stepsIn(offsetSteps(), form_.*member, [this, member](int halves) {
                             edit([&](PrinterForm& form) { form.*member = halves; });
                         }));
    }
}

void PrinterEditor::refreshTitle() {
    const PrinterConfig* printer = saved();
    retitleWindowOf(this, printer ? printer->name : newPrinterTitle);
}

void PrinterEditor::refreshButtons() {
    setShown(delete_, saved() != nullptr);
    test_->setBlocked(differsFromSaved(form_, saved()) ? u"Эхлээд хадгална"_s : QString());
}

void PrinterEditor::save() {
    auto printer = form_.printer();
    if (printer && form_.id.isEmpty()) printer->id = newPrinterId();
    problem_ = printer ? problemOf(*printer, desk_.settings()) : PrinterProblem::portWrong;
    if (!problem_) {
        // Set first: the form is drawn again as soon as the printer stands in the list.
        const QString former = std::exchange(form_.id, printer->id);
        try {
            desk_.hardware().putPrinter(*printer);
        } catch (...) {
            form_.id = former;
            throw;
        }
        isTouched_ = false;
        showNotice(this, savedText);
        tellWithoutDishes();
    } else if (problem_ != PrinterProblem::portWrong) {
        showNotice(this, problemText(*problem_, form_.isNetwork), {.isError = true});
    }
    refresh();
}

// A new restaurant's food would be ordered, and nobody would cook it.
void PrinterEditor::tellWithoutDishes() {
    const QString key = u"printer-without-dishes"_s;
    const auto isThis = [this](const QString& station) {
        return station.compare(form_.name.trimmed(), Qt::CaseInsensitive) == 0;
    };
    const bool hasDishes =
        form_.role != PrinterRole::kitchen || !desk_.chooseDishes || std::ranges::any_of(stations(), isThis);
    if (hasDishes) return showNotice(this, {}, {.isError = true, .key = key});
    const auto choose = [editor = QPointer(this), stage = QPointer(window()), key,
                         choose = desk_.chooseDishes] {
        if (stage) showNotice(stage, {}, {.isError = true, .key = key});
        if (editor)
            editor->flows_.start(editor->leave(choose));
        else
            choose();
    };
    showNotice(this, u"«%1»: ямар хоол энд хэвлэхийг сонгоогүй байна."_s.arg(form_.name.trimmed()),
               {.persistent = true, .key = key, .offer = std::make_shared<NoticeOffer>(u"Сонгох"_s, choose)});
}

bool PrinterEditor::hasChanges() const {
    return isTouched_ && differsFromSaved(form_, saved());
}

Task<> PrinterEditor::leave(std::function<void()> next) {
    bool mayGo = !hasChanges();
    if (!mayGo) mayGo = co_await askToThrowAway(this);
    if (!mayGo) co_return;
    if (next) next();
    close_();
}

Task<> PrinterEditor::test() {
    const auto answer = co_await desk_.printing.tryPrinter(form_.id);
    if (answer) showTestResult(this, desk_, form_.id, *answer);
}

Task<> PrinterEditor::remove() {
    Question question{.title = u"Энэ принтерийг устгах уу?"_s, .confirm = u"Устгах"_s, .danger = true};
    if (!co_await ask(this, std::move(question))) co_return;
    desk_.hardware().removePrinter(form_.id);
    showNotice(this, u"Принтер устгалаа"_s);
    close_();
}

Task<> openPrinterEditor(const QWidget* from, HardwareDesk desk, QString id) {
    const PrinterConfig* printer = desk.settings().printer(id);
    const PanelWindow window{
        .key = u"printer-editor-"_s + (printer ? id : u"new"_s),
        .head = {.title = printer ? printer->name : newPrinterTitle, .icon = KitIconName::print},
        .width = 1024,
        .bodyScrollsItself = true};
    const auto build = [=](const Answer<int>& answer) {
        auto* editor = new PrinterEditor(desk, id, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = editor, .footer = editor->footer(), .close = [editor] { return editor->leave(); }};
    };
    co_await showPanelWindow<int>(from, window, build);
}

}  // namespace zeq

/*
 * Shows the scale's weight, lets its port be chosen and tests whether it answers. The readout
 * watches the scale only while visible, and the port field looks for ports over and over while it
 * is on screen. Choices and test results go into the hardware settings, and watchers of those
 * settings refresh the field and the card. The two list helpers also serve the printer editor.
 */
#include "app/printing/ui/scale_panel.h"

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/core/workers.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"

namespace zeq {

// With A and B present and C saved, the result is A, B, C; an empty or present name adds nothing.
// Callers use places in this list for both rows and selection.
QStringList withSavedChoice(QStringList present, const QString& saved) {
    if (!saved.isEmpty() && !present.contains(saved)) present << saved;
    return present;
}

// One row for each offered name in the same order, so a row's place is also its place in
// `offered`. The key stays the bare name even where the text is marked.
std::vector<PopupRow> deviceRows(const QStringList& offered, const QStringList& present) {
    std::vector<PopupRow> rows;
    for (const QString& name : offered)
        rows.push_back({.key = name, .text = present.contains(name) ? name : name + u" (олдсонгүй)"_s});
    return rows;
}

// Keeps a reference, so the scale has to outlive the readout.
WeightReadout::WeightReadout(Scale& scale)
    : scale_(scale),
      weight_(new Label({}, {.size = 44, .weight = TextWeight::heavy, .tabular = true, .lineHeight = 1.2},
                        {.alignment = Qt::AlignCenter, .fit = TextFit::shrink})) {
    weight_->setObjectName(u"hardware-scale-weight"_s);
    auto* range = new Label(u"5 г – 30 кг"_s, {.size = 14, .colour = &SurfaceTheme::inkMuted},
                            {.alignment = Qt::AlignCenter});
    range->setObjectName(u"hardware-scale-range"_s);
    auto* all = column(this);
    all->insets(12).stretch();
    all->add(weight_)
        .add(new Label(u"кг"_s, {.size = 16, .weight = TextWeight::bold}, {.alignment = Qt::AlignCenter}))
        .space(10)
        .add(range)
        .stretch();
    refresh();
}

void WeightReadout::refresh() {
    // A dash stands for no reading, which differs from a reading of zero grams.
    weight_->setText(scale_->reading ? kilogramText(scale_->reading->grams) : u"—"_s);
}

void WeightReadout::showEvent(QShowEvent* event) {
    watching_ = scale_.watch([this] { refresh(); });
    // The last weight from before may be gone with its scale.
    refresh();
    QWidget::showEvent(event);
}

void WeightReadout::hideEvent(QHideEvent* event) {
    // Assigning an empty Watch drops the old one, and with it this readout's hold on the scale.
    watching_ = Watch();
    QWidget::hideEvent(event);
}

ScalePortField::ScalePortField(const HardwareDesk& desk)
    : KitDropdownField(u"hardware-device-weightScale"_s, {.label = u"Порт"_s}), desk_(desk) {
    whenChosen([this](int place) {
        // Saved straight from the list behind the rows; there is no separate save step.
        desk_.hardware().setScalePort(offered_.value(place));
        showNotice(this, savedText);
    });
    desk_.hardware().settings().watch(this, [this] { refresh(); });
    refresh();
}

void ScalePortField::showEvent(QShowEvent* event) {
    // A loop from an earlier showing may still be in its pause. It carries on when it finds the
    // field visible again, so a second one isn't started beside it.
    if (!flows_.anyRunning()) flows_.start(listPorts());
    KitDropdownField::showEvent(event);
}

// The scale may be plugged in while somebody looks for it.
Task<> ScalePortField::listPorts() {
    // Lists at least once, then every two seconds or so until the field is found hidden. The
    // listing runs on a worker so that it doesn't hold up the window.
    do {
        const QStringList present = co_await onWorker(SerialPort::names);
        // Unchanged names leave the rows alone, so they aren't replaced at each round.
        if (present != present_) {
            present_ = present;
            refresh();
        }
        co_await pause(2s);
    } while (isVisible());
}

void ScalePortField::refresh() {
    const QString& port = desk_.settings().scalePort;
    offered_ = withSavedChoice(present_, port);
    setDecoration(
        {.label = u"Порт"_s,
         .hint = offered_.isEmpty() ? u"Холбогдсон төхөөрөмж олдсонгүй"_s : u"Төхөөрөмж сонгоно уу"_s});
    setOptions(deviceRows(offered_, present_));
    // A saved port is in offered_ even when unplugged, so it stays selected; -1 means that none is
    // saved.
    setSelected(port.isEmpty() ? -1 : static_cast<int>(offered_.indexOf(port)));
    setEnabled(!offered_.isEmpty());
}

Task<> testScale(const QWidget* from, HardwareDesk desk) {
    // The window may close while the scale is being asked. The result is noted in the settings
    // either way, and shown only if the widget still exists.
    const QPointer<const QWidget> shown = from;
    const bool answers = co_await desk.devices.scale().answers();
    desk.hardware().noteScaleTest(answers);
    if (shown)
        showTestResult(shown, answers ? QString() : u"Жин хариу өгсөнгүй. Асаалт, холболтыг шалгана уу."_s);
}

ScaleCard::ScaleCard(const HardwareDesk& desk)
    : DeviceCard({.key = u"hardware-panel-weightScale"_s,
                  .icon = KitIconName::weightScale,
                  .tone = 2,
                  .statusKey = u"hardware-status-weightScale"_s,
                  .testKey = u"hardware-test-weightScale"_s},
                 new WeightReadout(desk.devices.scale()), new ScalePortField(desk),
                 [this] { return testScale(this, desk_); }),
      desk_(desk) {
    setTitle(u"Жин"_s, u"Жингээр зарах бараа"_s);
    refresh();
}

void ScaleCard::refresh() {
    setTest(desk_.settings().scaleTest);
    // Without a saved port there is nothing to ask, so the test is blocked.
    setTestBlocked(desk_.settings().scalePort.isEmpty() ? u"Эхлээд хадгална"_s : QString());
}

Task<> openScaleWindow(const QWidget* from, HardwareDesk desk) {
    const PanelWindow window{.key = u"hardware-scale"_s,
                             .head = {.title = u"Жин"_s, .icon = KitIconName::weightScale}};
    const auto build = [desk](const Answer<int>&) {
        auto* card = new ScaleCard(desk);
        // The card refreshes itself only once, when made. This watch brings in later ports and
        // test results.
        desk.hardware().settings().watch(card, [card] { card->refresh(); });
        return KitPanelWindow::Content{card};
    };
    co_await showPanelWindow<int>(from, window, build);
}

}  // namespace zeq

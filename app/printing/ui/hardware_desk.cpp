/*
 * Gives the screens for devices a common card and common words for test results. A device's last
 * test becomes a badge through testBadge(), while a test that has just ended is told in a notice
 * by showTestResult(). DeviceCard builds its widgets once; its setters later change only texts,
 * tone and whether the test button is blocked.
 */
#include "app/printing/ui/hardware_desk.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

// No test yet is a case of its own: it gets the plain tone, not that of a failure.
TestBadge testBadge(const std::optional<DeviceTest>& test) {
    if (!test) return {u"Шалгаагүй"_s, Tone::plain};
    if (test->succeeded) return {u"Холбогдсон"_s, Tone::good};
    return {u"Холбогдоогүй"_s, Tone::problem};
}

void showTestResult(const QWidget* widget, const QString& problem) {
    showNotice(widget, problem.isEmpty() ? u"Төхөөрөмжийн тест амжилттай"_s : problem,
               {.isError = !problem.isEmpty()});
}

void showTestResult(const QWidget* widget, const HardwareDesk& desk, const QString& printerId,
                    PrintAnswer problem) {
    const PrinterConfig* printer = desk.settings().printer(printerId);
    // The printer may have been removed while its test ran; then no notice comes. Without a
    // problem the text is empty, which the other overload tells as a success.
    if (printer)
        showTestResult(widget, problem ? printer->name + u": "_s + printProblemText(*problem, printer->role)
                                       : QString());
}

DeviceCard::DeviceCard(const Head& head, QWidget* body, QWidget* extra, Work test, Work pressed)
    : title_(new Label({}, {.size = 15, .weight = TextWeight::heavy}, {.fit = TextFit::shrink})),
      subtitle_(new Label({}, {.size = 14, .colour = &SurfaceTheme::inkMuted}, {.fit = TextFit::shrink})),
      status_(kitBadge({}, Tone::plain, head.statusKey)),
      test_(new KitIconButton(head.testKey, {}, u"Шалгах"_s, KitIconButtonStyle::raised, 40)) {
    // Without work for a press, the card gets no press handler and only its test button acts.
    KitCard* card = card_ = new KitCard(KitCardSize::small, head.key);
    if (pressed) card->whenPressed(std::move(pressed));
    column(this)->add(card);
    test_->whenPressed(std::move(test));

    auto* names = column();
    names->add(title_).add(subtitle_);
    auto* top = row();
    top->gap(12)
        .add(new TonedTile({.icon = head.icon, .colourKey = ColourKey(head.tone)}))
        .add(holder(names), 1, Qt::AlignVCenter);
    auto* frame = new Surface(&SurfaceTheme::well, 18);
    // The bottom inset is 0, so the body reaches the lower edge of its frame, as paper that runs
    // on.
    column(frame)->insets(12, 12, 12, 0).add(body, 1);
    auto* foot = row();
    foot->gap(12).add(status_, 0, Qt::AlignVCenter).stretch().add(test_);
    auto* all = column(card);
    // The frame alone stretches: spare height goes to the body, while head, extra and foot keep
    // theirs.
    all->insets(18).gap(14).add(top).add(frame, 1);
    if (extra) all->add(extra);
    all->add(foot);
}

void DeviceCard::setTitle(const QString& title, const QString& subtitle) {
    title_->setText(title);
    subtitle_->setText(subtitle);
    card_->setAccessibleName(title);
}

void DeviceCard::setTest(const std::optional<DeviceTest>& test) {
    const TestBadge badge = testBadge(test);
    status_->setText(badge.text, badge.tone);
}

void DeviceCard::setTestBlocked(const QString& reason) {
    test_->setBlocked(reason);
}

}  // namespace zeq

/*
 * Leads a person through the install on one card. The constructor reads the release from the
 * program's own payload and opens the window; run then waits for buttons, calls install for the go
 * button and ends on others. show draws a stage from the remembered percent, version and switch,
 * while fail sets a view of its own, made from the cause. The install works on a worker, and its
 * progress comes back through postToMain before it touches the window.
 */
#include "launcher/card/setup_window.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/core/failure.h"
#include "launcher/core/payload.h"
#include "launcher/core/registration.h"

namespace zeq::setup {

namespace {

// 1 is the window's close, too.
constexpr int closeButton = 1, goButton = 2;

}  // namespace

cardwin::View setupView(Stage stage, int percent, const QString& version, bool tick) {
    using cardwin::Kind, cardwin::Mark;
    switch (stage) {
        case Stage::choosing:
            return {.title = u"ZEQ суулгах"_s,
                    .line = u"Хувилбар "_s + version,
                    .check = cardwin::Check{u"Дэлгэцэд нэмэх"_s, tick},
                    .buttons = {{closeButton, u"Болих"_s, Kind::secondary},
                                {goButton, u"Суулгах"_s, Kind::primary}}};
        case Stage::installing:
            // No buttons here, and run waits for the install rather than for a press, so the card
            // can't be closed meanwhile.
            return {
                .title = u"Суулгаж байна"_s, .line = u"Түр хүлээнэ үү"_s, .bar = true, .percent = percent};
        case Stage::done:
            // The only button is goButton, not closeButton: closing the window gives 1 and so ends
            // without opening the program, even with the switch on.
            return {.mark = Mark::success,
                    .title = u"Суулгагдлаа"_s,
                    .line = u"ZEQ бэлэн боллоо"_s,
                    .check = cardwin::Check{u"ZEQ нээх"_s, tick},
                    .buttons = {{goButton, u"Дуусгах"_s, Kind::primary}}};
        case Stage::failed:
            break;
    }
    return failureView(Cause::other);
}

cardwin::View failureView(Cause cause) {
    using cardwin::Kind;
    struct Advice {
        Cause cause;
        const char16_t* line;
        bool canRetry;
    };
    constexpr Advice table[] = {
        {Cause::inUse, u"ZEQ-г хаагаад дахин оролдоно уу", true},
        {Cause::diskFull, u"Диск дүүрсэн. Зай гаргана уу", true},
        {Cause::noPermission, u"Администраторын эрхээр нээнэ үү", false},
        {Cause::notWhole, u"Файл дутуу татагдсан. Дахин татна уу", false},
        {Cause::other, u"Дахин оролдоно уу", true},
    };
    // The search leaves out the last row, and what it returns when nothing matches is just that
    // row. Cause::other must therefore stay last.
    const auto* advice = std::find_if(std::begin(table), std::end(table) - 1,
                                      [cause](const Advice& row) { return row.cause == cause; });
    cardwin::View view{.mark = cardwin::Mark::error,
                       .title = u"Суулгаж чадсангүй"_s,
                       .line = QString::fromUtf16(advice->line),
                       .buttons = {{closeButton, u"Хаах"_s, Kind::secondary}}};
    // Where canRetry is false, the same program would only fail again, so the card offers nothing
    // but closing.
    if (advice->canRetry) view.buttons << cardwin::Button{goButton, u"Дахин оролдох"_s, Kind::primary};
    return view;
}

SetupWindow::SetupWindow(Options options, QString ownProgram, Report report)
    : options_(std::move(options)),
      ownProgram_(std::move(ownProgram)),
      report_(std::move(report)),
      tick_(!options_.noShortcut),
      window_({}) {
    // The switch is on the card only while choosing and when done, so show gets a stage it can
    // draw. The lambda holds this, so the object must stay where it was made.
    QObject::connect(&window_, &cardwin::Window::checkPressed, &window_, [this] {
        tick_ = !tick_;
        show(stage_, percent_);
    });
    try {
        version_ = Payload(ownProgram_).release();
        show(Stage::choosing);
    } catch (const Failure& failure) {
        fail(failure);
    }
    window_.open();
}

Task<int> SetupWindow::run() {
    for (;;) {
        const int button = co_await cardwin::nextButton(window_);
        // Taken over only while choosing, because after the install the same switch means opening
        // the program. A retry after a failure keeps the choice made here.
        if (stage_ == Stage::choosing) options_.noShortcut = !tick_;
        if ((stage_ == Stage::choosing || stage_ == Stage::failed) && button == goButton) {
            co_await install();
            continue;
        }
        if (stage_ == Stage::done && button == goButton && tick_) openLauncher();
        window_.hide();
        // Cancelling counts as success; only leaving from the failed stage gives 1.
        co_return stage_ == Stage::failed ? 1 : 0;
    }
}

Task<> SetupWindow::install() {
    show(Stage::installing);
    try {
        co_await onWorker([this] {
            // Without the namespace the name would mean the member run, which waits for buttons.
            setup::run(options_, ownProgram_, report_, [this](int percent) {
                postToMain([this, percent] { show(Stage::installing, percent); });
            });
        });
        // The switch gets its second meaning here and starts on, whatever was chosen about the
        // shortcut.
        tick_ = true;
        show(Stage::done);
    } catch (const Failure& failure) {
        fail(failure);
    }
}

void SetupWindow::fail(const Failure& failure) {
    report_(u"\nZEQ setup failed: "_s + failure.text());
    stage_ = Stage::failed;
    window_.setView(failureView(causeOf(failure)));
}

void SetupWindow::openLauncher() const {
    try {
        openAsShellUser(install::Layout(options_.dir).launcherExe());
    } catch (const Failure& failure) {
        // The install has succeeded by now, so this is only reported and the exit code stays 0.
        report_(u"  note: could not open ZEQ: "_s + failure.text());
    }
}

void SetupWindow::show(Stage stage, int percent) {
    stage_ = stage;
    // Kept so that a flip of the switch can draw the same stage again.
    percent_ = percent;
    window_.setView(setupView(stage, percent, version_, tick_));
}

}  // namespace zeq::setup

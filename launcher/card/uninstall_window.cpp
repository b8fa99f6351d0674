/*
 * Asks, removes and tells the outcome on one card. runUninstallWindow waits for a button, lets
 * uninstall work on a worker, then swaps the view for the one removalView gives for the result and
 * waits for a last press. The exit code is 0 after cancelling or success and 1 after a failure.
 */
#include "launcher/card/uninstall_window.h"

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "launcher/core/failure.h"
#include "launcher/core/uninstaller.h"

namespace zeq::setup {

namespace {

constexpr int closeButton = 1, removeButton = 2;

}  // namespace

cardwin::View removalView(RemovalStage stage) {
    using cardwin::Kind, cardwin::Mark;
    const cardwin::Button close{closeButton, u"Хаах"_s, Kind::secondary};
    switch (stage) {
        case RemovalStage::asking:
            return {.mark = Mark::warning,
                    .title = u"ZEQ устгах уу?"_s,
                    .line = u"Борлуулалтын мэдээлэл хэвээр үлдэнэ"_s,
                    .buttons = {{closeButton, u"Болих"_s, Kind::secondary},
                                {removeButton, u"Устгах"_s, Kind::danger}}};
        case RemovalStage::done:
            return {.mark = Mark::success,
                    .title = u"Устгагдлаа"_s,
                    .line = u"Борлуулалтын мэдээлэл хэвээр үлдсэн"_s,
                    .buttons = {close}};
        case RemovalStage::failed:
            break;
    }
    // Offers only closing: another try means starting the program again.
    return {.mark = Mark::error,
            .title = u"Устгаж чадсангүй"_s,
            .line = u"ZEQ-г хаагаад дахин оролдоно уу"_s,
            .buttons = {close}};
}

Task<int> runUninstallWindow(QString ownProgram, Report report) {
    cardwin::Window window(removalView(RemovalStage::asking));
    window.open();
    // Escape, the window's close and the cancel button all give 1, so removal starts only with a
    // click on the danger button.
    if (co_await cardwin::nextButton(window) != removeButton) co_return 0;
    int code = 0;
    try {
        // Capturing by reference holds because the coroutine, whose frame owns these variables,
        // waits here until the worker is through.
        co_await onWorker([&] { uninstall(ownProgram, report); });
        window.setView(removalView(RemovalStage::done));
    } catch (const Failure& failure) {
        report(u"ZEQ uninstall failed: "_s + failure.text());
        window.setView(removalView(RemovalStage::failed));
        code = 1;
    }
    // Keeps the result on the screen until someone has dismissed it; returning destroys the
    // window.
    co_await cardwin::nextButton(window);
    co_return code;
}

}  // namespace zeq::setup

/*
 * Holds the state that the till's and the customer's windows share, and passes requests about
 * windows to the functions given to serve(). Until serve() has been called, those requests throw.
 */
#include "app/shell/window_channel.h"

#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/user_flag.h"

namespace zeq {

namespace {

const QString fullscreenFlag = u"CustomerDisplayFullscreen"_s;

}  // namespace

// Fills the monitor unless this user has stored something else.
WindowChannel::WindowChannel() : customerFullscreen_(readUserFlag(fullscreenFlag).value_or(true)) {}

void WindowChannel::openCustomerDisplay() {
    // A missing function and one that returns false end in the same failure.
    if (openCustomerDisplay_ && openCustomerDisplay_()) return;
    throw Failure(FailureKind::device, u"customer_window_unavailable"_s,
                  u"Customer window launcher is unavailable."_s);
}

void WindowChannel::setCustomerFullscreen(bool fullscreen) {
    // It counts until the till ends, even where it can't be kept.
    customerFullscreen_.set(fullscreen);
    if (!isPreview_ && !writeUserFlag(fullscreenFlag, fullscreen))
        throw Failure(FailureKind::device, u"keep "_s + fullscreenFlag, u"the setting was not written"_s);
}

void WindowChannel::setMainFullscreen(bool fullscreen) {
    if (!setMainFullscreen_)
        throw Failure(FailureKind::device, u"fill the screen"_s, u"there is no window"_s);
    // mainFullscreen_ isn't touched here; it changes only through noteMainFullscreen().
    setMainFullscreen_(fullscreen);
}

void WindowChannel::serve(std::function<void(bool)> setMainFullscreen,
                          std::function<bool()> openCustomerDisplay) {
    setMainFullscreen_ = std::move(setMainFullscreen);
    openCustomerDisplay_ = std::move(openCustomerDisplay);
}

}  // namespace zeq

#include "app/kit/input/native_key.h"

#include <windows.h>
#include <windowsx.h>

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <algorithm>
#include <deque>

namespace zeq {

namespace {

/// When presses of one kind came, until somebody asks.
template <class What>
class PressTimes {
  public:
    void note(const What& what, DWORD time) {
        const Press press{what, time};
        // Qt may ask twice about one message.
        if (presses_.empty() || presses_.back() != press) presses_.push_back(press);
        if (presses_.size() > 200) presses_.pop_front();
    }
    /// Of the first one that is so. It and those before it are forgotten.
    template <class Condition>
    std::optional<DWORD> take(Condition isSo) {
        const auto press = std::ranges::find_if(presses_, isSo, &Press::what);
        if (press == presses_.end()) return {};
        const DWORD time = press->time;
        presses_.erase(presses_.begin(), press + 1);
        return time;
    }

  private:
    struct Press {
        What what;
        DWORD time;
        bool operator==(const Press&) const = default;
    };
    std::deque<Press> presses_;
};

/// Qt stamps its events when it handles them; Windows' own messages know the true time.
class PressMessages : public QAbstractNativeEventFilter {
  public:
    PressMessages() { QCoreApplication::instance()->installNativeEventFilter(this); }

    bool nativeEventFilter(const QByteArray&, void* native, qintptr*) override {
        const MSG& message = *static_cast<const MSG*>(native);
        POINT place{GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam)};
        switch (message.message) {
            case WM_KEYDOWN:
            case WM_SYSKEYDOWN:
                keys.note(quint32(message.wParam), message.time);
                break;
            case WM_POINTERDOWN:
                ScreenToClient(message.hwnd, &place);
                presses.note({place.x, place.y}, DWORD(GetMessageTime()));
                break;
            case WM_LBUTTONDOWN:
            case WM_LBUTTONDBLCLK:
                if (!isOfTouch()) presses.note({place.x, place.y}, DWORD(GetMessageTime()));
                break;
        }
        return false;
    }

    PressTimes<quint32> keys;
    /// In the window, in its own pixels.
    PressTimes<QPoint> presses;

  private:
    /// Windows sends mouse messages of a finger, too, which Qt leaves out.
    static bool isOfTouch() { return (DWORD(GetMessageExtraInfo()) & 0xFFFFFF00) == 0xFF515700; }
};

PressMessages& messages() {
    static PressMessages all;
    return all;
}

}  // namespace

milliseconds keyTime(const QKeyEvent& press) {
    // No keyboard's: a program has pressed it, and says when.
    if (!press.nativeVirtualKey()) return milliseconds(press.timestamp());
    static DWORD last = 0;
    const auto time = messages().keys.take([&](quint32 key) { return key == press.nativeVirtualKey(); });
    // Two presses of a key in one tick are one entry.
    if (!time) return milliseconds(last ? last : GetTickCount());
    last = *time;
    return milliseconds(last);
}

milliseconds waitOf(const QMouseEvent& press, double scale) {
    const QPoint place = (press.position() * scale).toPoint();
    const auto time =
        messages().presses.take([&](QPoint each) { return (each - place).manhattanLength() <= 2; });
    const milliseconds waited(time ? GetTickCount() - *time : 0);
    return waited < longestWait ? waited : 0ms;
}

quint32 keyPlace(const QKeyEvent& press) {
    return press.nativeScanCode();
}

}  // namespace zeq

#include "app/kit/input/native_key.h"

#include <windows.h>

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <algorithm>
#include <deque>

namespace zeq {

namespace {

/// Qt stamps its events when it handles them; Windows' own messages know the true time.
class KeyMessages : public QAbstractNativeEventFilter {
  public:
    KeyMessages() { QCoreApplication::instance()->installNativeEventFilter(this); }

    bool nativeEventFilter(const QByteArray&, void* native, qintptr*) override {
        const MSG& message = *static_cast<const MSG*>(native);
        if (message.message != WM_KEYDOWN && message.message != WM_SYSKEYDOWN) return false;
        const Press press{quint32(message.wParam), message.time};
        // Qt may ask twice about one message.
        if (presses_.empty() || presses_.back() != press) presses_.push_back(press);
        if (presses_.size() > 200) presses_.pop_front();
        return false;
    }
    DWORD timeOf(quint32 key) {
        const auto press = std::ranges::find(presses_, key, &Press::key);
        // Two presses of a key in one tick are one entry.
        if (press == presses_.end()) return last_ ? last_ : GetTickCount();
        last_ = press->time;
        presses_.erase(presses_.begin(), press + 1);
        return last_;
    }

  private:
    struct Press {
        quint32 key;
        DWORD time;
        bool operator==(const Press&) const = default;
    };
    std::deque<Press> presses_;
    DWORD last_ = 0;
};

}  // namespace

milliseconds keyTime(const QKeyEvent& press) {
    static KeyMessages messages;
    return milliseconds(messages.timeOf(press.nativeVirtualKey()));
}

// Of the last message that Qt took: the press, or what came behind it.
milliseconds waitOf(const QMouseEvent&) {
    const milliseconds waited(GetTickCount() - DWORD(GetMessageTime()));
    return waited < longestWait ? waited : 0ms;
}

quint32 keyPlace(const QKeyEvent& press) {
    return press.nativeScanCode();
}

}  // namespace zeq

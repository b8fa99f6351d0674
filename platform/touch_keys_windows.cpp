/*
 * Shows and hides the touch keyboard of Windows for one window and tells how much of the window it
 * covers. The two directions are separate: a request looks up the system's keyboard object afresh
 * and only asks, while the covered height comes later, when the system calls the handler that was
 * registered for the window. Where Windows lacks one of these interfaces, that direction does
 * nothing.
 */
#include <windows.h>

#include <initguid.h>
#include <inspectable.h>
#include <shobjidl.h>

#include <algorithm>
#include <iterator>

#include "platform/touch_keys.h"

namespace zeq {

namespace {

struct Release {
    void operator()(IUnknown* object) const { object->Release(); }
};
template <class Interface>
using Com = std::unique_ptr<Interface, Release>;

/// Null: this Windows has none.
template <class Interface, class Make>
Com<Interface> made(Make make) {
    void* object = nullptr;
    return Com<Interface>(SUCCEEDED(make(&object)) ? static_cast<Interface*>(object) : nullptr);
}

// MinGW's headers lack both. Windows 10 has them; elsewhere the factory isn't found.
constexpr GUID panesOfWindows{0x75cf2c57, 0x9195, 0x4931, {0x83, 0x32, 0xf0, 0xb4, 0x09, 0xe9, 0x16, 0xaf}};
// Calls go by a method's position after those of IInspectable, not by its name. In this interface
// and the next one, the order and the parameters must therefore stay as the system has them.
struct PanesOfWindows : IInspectable {
    virtual HRESULT STDMETHODCALLTYPE paneOf(HWND window, const GUID& kind, void** pane) = 0;
};
constexpr GUID paneThatComes{0x8a6b3f26, 0x7090, 0x4793, {0x94, 0x4c, 0xc3, 0xf2, 0xcd, 0xe2, 0x62, 0x76}};
struct PaneThatComes : IInspectable {
    virtual HRESULT STDMETHODCALLTYPE tryShow(boolean* isShown) = 0;
    virtual HRESULT STDMETHODCALLTYPE tryHide(boolean* isHidden) = 0;
};

template <class Function>
Function* functionOf(HMODULE library, const char* name) {
    return reinterpret_cast<Function*>(reinterpret_cast<void*>(GetProcAddress(library, name)));
}

/// By itself the keyboard comes only to PCs without another one, and a scanner counts as one.
void askForPane(HWND window, bool wanted) {
    // Looked up while running, so that the program doesn't need these functions in order to start.
    const HMODULE library = LoadLibraryExW(L"combase.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
    if (!library) return;
    const auto makeName = functionOf<HRESULT WINAPI(PCWSTR, UINT32, HSTRING_HEADER*, HSTRING*)>(
        library, "WindowsCreateStringReference");
    const auto findFactory =
        functionOf<HRESULT WINAPI(HSTRING, const GUID&, void**)>(library, "RoGetActivationFactory");
    if (!makeName || !findFactory) return;
    static constexpr wchar_t name[] = L"Windows.UI.ViewManagement.InputPane";
    // The string made here is only a reference: it uses `name` and `header` in place, so both must
    // outlive `text`. Its length leaves out the closing zero.
    HSTRING_HEADER header;
    HSTRING text;
    if (FAILED(makeName(name, std::size(name) - 1, &header, &text))) return;
    const auto panes =
        made<PanesOfWindows>([&](void** object) { return findFactory(text, panesOfWindows, object); });
    if (!panes) return;
    const auto pane =
        made<PaneThatComes>([&](void** object) { return panes->paneOf(window, paneThatComes, object); });
    boolean isDone = 0;
    // The answer in isDone isn't needed, for the handler hears of it when the keyboard really
    // comes or goes.
    if (pane) wanted ? pane->tryShow(&isDone) : pane->tryHide(&isDone);
}

}  // namespace

/// Hears where the keyboard stands.
class TouchKeys::System final : public IFrameworkInputPaneHandler {
  public:
    System(HWND window, std::function<void(int)> covered) : window(window), covered_(std::move(covered)) {
        // Qt has begun COM in the window's thread.
        place_ = made<IFrameworkInputPane>([](void** object) {
            return CoCreateInstance(CLSID_FrameworkInputPane, nullptr, CLSCTX_INPROC_SERVER,
                                    IID_IFrameworkInputPane, object);
        });
        // Without a registration there is no cookie to give back, so the destructor must find no
        // place_ then.
        if (place_ && FAILED(place_->AdviseWithHWND(window, this, &cookie_))) place_.reset();
    }
    // The system's references don't keep this object alive, so it has to be signed off before it
    // goes, or a later call would reach freed memory.
    ~System() {
        if (place_) place_->Unadvise(cookie_);
    }

    HRESULT STDMETHODCALLTYPE QueryInterface(const GUID& kind, void** object) override {
        const bool isMine = kind == IID_IUnknown || kind == IID_IFrameworkInputPaneHandler;
        *object = isMine ? this : nullptr;
        // No AddRef for the pointer handed out, since references aren't counted here.
        return isMine ? S_OK : E_NOINTERFACE;
    }
    // It lives as long as the window.
    ULONG STDMETHODCALLTYPE AddRef() override { return 1; }
    ULONG STDMETHODCALLTYPE Release() override { return 1; }
    HRESULT STDMETHODCALLTYPE Showing(RECT* keys, BOOL) override {
        // `keys` is in pixels of the screen, so the window's lower edge is converted to them as
        // well. With that edge at 1080 and the keyboard's top at 700, 380 are covered; with the
        // edge at 600 the difference is -100 and 0 is told.
        RECT own;
        GetClientRect(window, &own);
        POINT corner{own.left, own.bottom};
        ClientToScreen(window, &corner);
        covered_(std::max<LONG>(0, corner.y - keys->top));
        return S_OK;
    }
    HRESULT STDMETHODCALLTYPE Hiding(BOOL) override {
        covered_(0);
        return S_OK;
    }

    const HWND window;

  private:
    const std::function<void(int)> covered_;
    Com<IFrameworkInputPane> place_;
    DWORD cookie_ = 0;
};

TouchKeys::TouchKeys(quintptr window, std::function<void(int)> covered)
    : system_(std::make_unique<System>(reinterpret_cast<HWND>(window), std::move(covered))) {}

TouchKeys::~TouchKeys() = default;

void TouchKeys::show() {
    askForPane(system_->window, true);
}

void TouchKeys::hide() {
    askForPane(system_->window, false);
}

}  // namespace zeq

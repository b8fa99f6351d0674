/*
 * Writes shortcuts through the shell's COM objects and describes a window to the taskbar. Both put
 * the same id on what they touch, by which Windows groups the running window with its shortcut. In
 * the shortcut the id is a mere extra, while a failure of any other step throws; for a window a
 * failure is passed over in silence.
 */
#include <windows.h>

#include <initguid.h>
#include <propkey.h>
#include <shellapi.h>
#include <shlobj.h>

#include <QDir>
#include <QFileInfo>
#include <memory>

#include "app/core/error.h"
#include "platform/shortcut.h"

namespace zeq {

namespace {

struct Release {
    void operator()(IUnknown* object) const { object->Release(); }
};

// Declare it before the COM pointers of a function, so that they are released before COM ends. If
// the thread already has COM in this mode, the start still succeeds and needs its own end. In
// another mode it fails and must not be ended here.
struct ComLibrary {
    ~ComLibrary() {
        if (SUCCEEDED(started)) CoUninitialize();
    }
    const HRESULT started = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
};

std::wstring native(const QString& path) {
    return QDir::toNativeSeparators(path).toStdWString();
}

/// By it Windows knows that the shortcut and the till's window belong together.
const std::wstring programId = L"ZEQ.POS";

// The value only borrows the memory of `text`, so it must not be cleared with PropVariantClear,
// which would free it. `text` is a copy because the field wants a pointer to changeable
// characters.
void note(IPropertyStore& store, const PROPERTYKEY& key, std::wstring text) {
    PROPVARIANT value{};
    value.vt = VT_LPWSTR;
    value.pwszVal = text.data();
    store.SetValue(key, value);
}

}  // namespace

void createShortcut(const QString& path, const QString& program, const QString& description) {
    const auto check = [&path](HRESULT result) {
        if (FAILED(result)) throw Failure(FailureKind::file, path, qt_error_string(int(result)));
    };
    const ComLibrary com;
    void* object = nullptr;
    check(CoCreateInstance(CLSID_ShellLink, nullptr, CLSCTX_INPROC_SERVER, IID_IShellLinkW, &object));
    const std::unique_ptr<IShellLinkW, Release> link(static_cast<IShellLinkW*>(object));
    check(link->SetPath(native(program).c_str()));
    check(link->SetWorkingDirectory(native(QFileInfo(program).path()).c_str()));
    check(link->SetDescription(description.toStdWString().c_str()));
    // Before the file is saved, or the id would be missing from it.
    if (SUCCEEDED(link->QueryInterface(IID_IPropertyStore, &object))) {
        const std::unique_ptr<IPropertyStore, Release> store(static_cast<IPropertyStore*>(object));
        note(*store, PKEY_AppUserModel_ID, programId);
        store->Commit();
    }
    check(link->QueryInterface(IID_IPersistFile, &object));
    const std::unique_ptr<IPersistFile, Release> file(static_cast<IPersistFile*>(object));
    check(file->Save(native(path).c_str(), TRUE));
}

void pinAs(quintptr window, const QString& program, const QString& name) {
    const ComLibrary com;
    void* object = nullptr;
    if (FAILED(SHGetPropertyStoreForWindow(HWND(window), IID_IPropertyStore, &object))) return;
    const std::unique_ptr<IPropertyStore, Release> store(static_cast<IPropertyStore*>(object));
    // Without the last one none of the others counts.
    note(*store, PKEY_AppUserModel_RelaunchCommand, L'"' + native(program) + L'"');
    note(*store, PKEY_AppUserModel_RelaunchDisplayNameResource, name.toStdWString());
    // Index 0 is the first icon in the program's own file.
    note(*store, PKEY_AppUserModel_RelaunchIconResource, native(program) + L",0");
    note(*store, PKEY_AppUserModel_ID, programId);
}

}  // namespace zeq

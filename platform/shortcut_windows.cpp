#include <windows.h>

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

struct ComLibrary {
    ~ComLibrary() {
        if (SUCCEEDED(started)) CoUninitialize();
    }
    const HRESULT started = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
};

std::wstring native(const QString& path) {
    return QDir::toNativeSeparators(path).toStdWString();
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
    check(link->QueryInterface(IID_IPersistFile, &object));
    const std::unique_ptr<IPersistFile, Release> file(static_cast<IPersistFile*>(object));
    check(file->Save(native(path).c_str(), TRUE));
}

}  // namespace zeq

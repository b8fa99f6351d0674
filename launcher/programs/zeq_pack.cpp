// Makes releases and installers:
//   zeq-pack -new-key FILE                        a key that signs releases; its public half is printed
//   zeq-pack -release VERSION -from FOLDER -to FOLDER [-url URL] [-key FILE]
//                                                 the package VERSION.zip and its manifest
//                                                 terminal-release.json
//   zeq-pack -release VERSION -package FILE -launcher FILE -to FILE
//                                                 an installer, from the program zeq-launcher
#include <QCoreApplication>
#include <QDir>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/flags.h"
#include "launcher/core/packing.h"
#include "platform/console.h"

namespace zeq::packing {

namespace {

// Filled by the flags in main(). Which fields are set decides what is made: newKey a key, package
// an installer, otherwise a release.
struct Options {
    QString newKey, release, from, to, url, key, package, launcher;
};

// An existing file is overwritten. Without permissions given, the file keeps those the system gave
// it.
void writeFile(const QString& path, const QByteArray& bytes, QFile::Permissions permissions = {}) {
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly)) throw LauncherFailure(file);
    // Set while the file is still empty, so a secret key is never written under wider rights than
    // asked for.
    if (permissions) file.setPermissions(permissions);
    // write() may only fill Qt's buffer, so a full disk can show first at flush().
    if (file.write(bytes) != bytes.size() || !file.flush()) throw LauncherFailure(file);
}

void makeRelease(const Options& options) {
    const QByteArray package = zipped(filesOf(options.from));
    // fromBase64 skips characters outside its alphabet, so the line end that makeKey() writes does
    // no harm.
    const QByteArray key =
        options.key.isEmpty() ? QByteArray() : QByteArray::fromBase64(readWhole(options.key));
    // For release 1.4.0 this is /files/1.4.0.zip, the name under which the package is written
    // below.
    const QString url = options.url.isEmpty() ? u"/files/%1.zip"_s.arg(options.release) : options.url;
    const auto manifest = manifestOf(options.release, url, package, key);
    // Without -key an unsigned manifest is fine. With -key it would pass for signed, so nothing is
    // written.
    if (!options.key.isEmpty() && manifest.signature.isEmpty()) {
        throw LauncherFailure(u"%1 holds no release key"_s.arg(options.key));
    }
    // Comes before the first write, so that a manifest refused here leaves no files behind.
    manifest.validate();
    QDir().mkpath(options.to);
    // The package goes first: if writing it fails, no new manifest names it.
    writeFile(u"%1/%2.zip"_s.arg(options.to, options.release), package);
    writeFile(options.to + u"/terminal-release.json"_s, manifestText(manifest));
}

// Here options.to is the file itself, while makeRelease() takes it as a folder. The execute rights
// let the result be started on systems that go by them.
void makeInstaller(const Options& options) {
    writeFile(options.to, installer(readWhole(options.launcher), readWhole(options.package), options.release),
              QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner | QFile::ReadOther | QFile::ExeOther);
}

void makeKey(const QString& path) {
    if (QFileInfo::exists(path))
        throw LauncherFailure(u"%1 exists; a lost key can't be made again"_s.arg(path));
    const KeyPair pair = newKeyPair();
    // The secret half is stored before the public one is printed, so nobody is handed a public key
    // whose secret half failed to be saved.
    writeFile(path, pair.secretKey.toBase64() + '\n', QFile::ReadOwner | QFile::WriteOwner);
    writeOutput(QString::fromLatin1(pair.publicKey.toBase64()) + u'\n');
}

}  // namespace

}  // namespace zeq::packing

int main(int argc, char** argv) {
    using namespace zeq;
    const QCoreApplication application(argc, argv);
    packing::Options options;
    // The flags point at the fields of options, which therefore has to be declared first and stay
    // in place.
    const std::vector<Flag> flags = {
        {u"new-key"_s, u"make a key that signs releases in this file, and print its public half"_s,
         &options.newKey},
        {u"release"_s, u"version of the release"_s, &options.release},
        {u"from"_s, u"folder of the terminal's files, zeq_terminal.exe among them"_s, &options.from},
        {u"to"_s, u"folder for the package and its manifest, or the installer's file"_s, &options.to},
        {u"url"_s, u"where the package will be served (default: /files/VERSION.zip)"_s, &options.url},
        {u"key"_s, u"file with the key that signs the release"_s, &options.key},
        {u"package"_s, u"make an installer that carries this package"_s, &options.package},
        {u"launcher"_s, u"the program zeq-launcher, which the installer is, too"_s, &options.launcher},
    };
    if (const auto code = readFlags(application.arguments(), flags)) return *code;
    try {
        // A new key needs neither -release nor -to, so it is asked about first; any other flags
        // beside it are ignored.
        if (!options.newKey.isEmpty()) {
            packing::makeKey(options.newKey);
        } else if (options.release.isEmpty() || options.to.isEmpty()) {
            throw LauncherFailure(u"-release and -to are needed; -h tells more"_s);
        } else if (!options.package.isEmpty()) {
            // -package decides for an installer, even when -from is given too.
            packing::makeInstaller(options);
        } else {
            packing::makeRelease(options);
        }
        return 0;
    } catch (const Failure& failure) {
        writeError(u"zeq-pack: %1\n"_s.arg(failure.text()));
        return 1;
    }
}

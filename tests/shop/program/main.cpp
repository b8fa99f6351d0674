#include <QCommandLineParser>
#include <QCoreApplication>
#include <QTextStream>

#include "tests/shop/sample_business.h"
#include "tests/shop/shop_server.h"

using namespace zeq;

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(u"Plays the business's server for a till on this PC."_s);
    parser.addHelpOption();
    parser.addOptions({{u"port"_s, u"Port of the business's server."_s, u"port"_s, u"8080"_s},
                       {u"data"_s, u"File that keeps what the server knows."_s, u"file"_s}});
    parser.process(application);
    QTextStream out(stdout);
    try {
        ShopServer server(parser.value(u"data"_s));
        server.access().approveAfter = 3s;
        server.start(parser.value(u"port"_s).toUShort());
        out << "Server:        " << server.url() << "\nOrganisation:  " << server.cafe().code << "  "
            << server.cafe().name << "\n";
        for (const SampleStaff& person : sampleStaff())
            out << "  PIN " << person.pin << "  " << QString::fromUtf8(person.name).leftJustified(16)
                << QString::fromUtf8(person.job) << "  " << person.email << "\n";
        out << "Password of those with an e-mail: " << samplePassword << "\n";
        out.flush();
        return application.exec();
    } catch (const Failure& failure) {
        QTextStream(stderr) << failure.what() << "\n";
        return 1;
    }
}

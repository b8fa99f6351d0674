/*
 * Runs the business's server and the tax service in one process, for a till on the same PC. main
 * starts both, prints where they are and who can sign in, and stays in the Qt event loop, while a
 * second thread reads orders from standard input and hands them to the Console on the main thread.
 */
#include <QCommandLineParser>
#include <QCoreApplication>
#include <QTextStream>
#include <iostream>
#include <thread>

#include "app/sample/sample_business.h"
#include "tests/shop/console.h"

using namespace zeq;
using namespace zeq::shop;

namespace {

void introduce(QTextStream& out, ShopServer& shop, const PosApi& tax) {
    out << "Business's server  " << shop.url() << "\nTax service        " << tax.url()
        << "\nOrganisation code  " << shop.cafe().code << "  " << shop.cafe().name << "\n\n";
    for (const SampleStaff& person : sampleStaff())
        out << "  PIN " << person.pin << "  " << QString::fromUtf8(person.name).leftJustified(16)
            << QString::fromUtf8(person.job).leftJustified(20) << person.email << "\n";
    out << "\nPassword for the e-mails: " << samplePassword << "\nOrders: help\n" << Qt::flush;
}

/// Reads orders beside the event loop; ends with the program or when nobody writes any more.
void listen(Console& console) {
    // Detached because getline blocks and can't be woken for a join. The console is held by
    // reference, so it has to outlive the event loop.
    std::thread([&console] {
        std::string line;
        while (std::getline(std::cin, line))
            QMetaObject::invokeMethod(qApp, [&console, text = QString::fromStdString(line)] {
                // Runs on the main thread, where the servers were made, not on the reading one.
                QTextStream(stdout) << console.obey(text) << Qt::endl;
            });
    }).detach();
}

}  // namespace

int main(int argc, char** argv) {
    QCoreApplication application(argc, argv);
    QCommandLineParser parser;
    parser.setApplicationDescription(
        u"Plays the business's server and the tax service for a till on this PC."_s);
    parser.addHelpOption();
    parser.addOptions({{u"port"_s, u"Port of the business's server."_s, u"port"_s, u"8080"_s},
                       {u"posapi-port"_s, u"Port of the tax service."_s, u"port"_s, u"7080"_s},
                       {u"data"_s, u"File that keeps what the server knows."_s, u"file"_s}});
    parser.process(application);
    QTextStream out(stdout);
    try {
        ShopServer shop(parser.value(u"data"_s));
        PosApi tax;
        shop.access().approveAfter = 3s;
        shop.start(parser.value(u"port"_s).toUShort());
        tax.start(parser.value(u"posapi-port"_s).toUShort());
        // Comes after both starts, since it prints the URLs.
        introduce(out, shop, tax);
        Console console(shop, tax);
        listen(console);
        return application.exec();
    } catch (const Failure& failure) {
        // A port or file that makes the start throw a Failure ends the program with code 1.
        QTextStream(stderr) << failure.what() << "\n";
        return 1;
    }
}

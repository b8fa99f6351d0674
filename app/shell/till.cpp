#include "app/shell/till.h"

#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/core/till_modules.h"
#include "app/database/error_reports.h"
#include "app/shell/shell_messages.h"

namespace zeq {

namespace {

Database* reportsGoTo = nullptr;

// To the log for whoever looks at this PC, and to the server for whoever mends the till.
void report(std::exception_ptr error, const QString& attempt) {
    setFailureReporter(nullptr);
    reportFailure(error, attempt);
    if (reportsGoTo) recordAppError(*reportsGoTo, error);
    setFailureReporter(report);
}

}  // namespace

Till::Till(const Place& place, WindowChannel& windows)
    : windows_(windows),
      serverAddress_(place.apiAddress),
      database_(place.folder + u"/zeq_terminal.sqlite"_s),
      settings_(place.folder),
      secrets_(place.folder, place.profile),
      access_(database_, secrets_, settings_, host_.routes(), place.apiAddress, http_),
      sync_(database_, access_, settings_, host_),
      catalog_(database_, access_.clientOf(u"catalog"_s)),
      admin_(database_),
      inventory_(database_, host_, access_.clientOf(u"stock"_s)),
      sale_(database_, host_),
      checkout_(database_, host_),
      fiscal_(database_, host_, access_.clientOf(u"fiscal"_s), http_, place.taxService),
      devices_(place.folder),
      printing_(database_, host_, devices_.hardware(), settings_.shopName(), printersIn(place.printerFolder)),
      tables_(database_, host_),
      kitchen_(database_, host_, access_.clientOf(u"kitchen"_s)),
      update_(access_.clientOf(u"releases"_s), !place.apiAddress.isEmpty()),
      session_([this] { return terminalSessionOf(*access_.signedIn(), *access_.terminal()); },
               access_.signedIn(), access_.terminal()) {
    reportsGoTo = &database_;
    setFailureReporter(report);
}

Till::~Till() {
    setFailureReporter(nullptr);
    reportsGoTo = nullptr;
}

Task<> Till::sendSale() {
    sync_.push().startUnlessBackingOff();
    co_return;
}

void Till::start() {
    std::vector<TillModule> built = std::move(modules_);
    for (auto more : {catalog_.modules(), admin_.modules()})
        std::move(more.begin(), more.end(), std::back_inserter(built));
    built.push_back(access_.module());
    built.push_back(sync_.module());
    built.push_back(inventory_.module());
    built.push_back(sale_.module());
    built.push_back(checkout_.module());
    built.push_back(fiscal_.module());
    built.push_back(devices_.module());
    built.push_back(printing_.module());
    built.push_back(tables_.module());
    built.push_back(kitchen_.module());
    const auto open =
        writes<OpenMenuChange>([this](const OpenMenuChange& wanted) { wantedMenu_.set(wanted.id); });
    const auto send = hears<SaleKeptEvent>([this](SaleKeptEvent) { return sendSale(); });
    const auto settings = answers<DeviceSettingsQuery>([this](auto&) -> auto& { return settings_; });
    built.push_back({.id = u"settings"_s, .handlers = {open, send, settings}});
    built.push_back({.id = u"releases"_s, .roots = QStringList{u"/v1/terminal-release"_s}});
    host_.start(tillModules(std::move(built)));
    access_.start();
}

}  // namespace zeq

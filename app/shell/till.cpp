#include "app/shell/till.h"

#include "app/checkout/checkout.h"
#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/database/error_reports.h"
#include "app/database/outbox.h"
#include "app/fiscal/branch_setup.h"
#include "app/preview/preview.h"
#include "app/preview/preview_http.h"
#include "app/preview/preview_printers.h"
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

// Nothing that stands around leads a preview to the shop's own.
Till::Place inPreview(const Till::Place& place) {
    if (!isInMemory(place.folder)) return place;
    // What a shop's till would send waits behind an address that nobody can have.
    return {.folder = memoryFolder() + u'/' + newUuidV7(),
            .apiAddress = u"https://preview.invalid"_s,
            .printerFolder = place.printerFolder,
            .previewOf = place.previewOf,
            .http = std::make_shared<PreviewHttp>()};
}

}  // namespace

Till::Till(const Place& wanted, WindowChannel& windows) : Till(windows, inPreview(wanted)) {}

Till::Till(WindowChannel& windows, const Place& place)
    : windows_(windows),
      serverAddress_(place.apiAddress),
      database_(place.folder + u"/zeq_terminal.sqlite"_s),
      settings_(place.folder),
      secrets_(place.folder, place.profile),
      http_(place.http),
      access_(database_, secrets_, settings_, host_.routes(), place.apiAddress, *http_),
      sync_(database_, access_, settings_, host_),
      catalog_(database_, host_, access_.clientOf(u"catalog"_s)),
      admin_(database_),
      branches_(database_, host_, access_.clientOf(u"branches"_s), access_.clientOf(u"policies"_s)),
      staff_(database_, host_, access_.clientOf(u"staff"_s)),
      roles_(database_, host_, access_.clientOf(u"staff"_s)),
      inventory_(database_, host_, access_.clientOf(u"stock"_s)),
      counts_(database_, host_, access_.clientOf(u"stock"_s), place.folder),
      members_(database_, host_, access_.clientOf(u"customers"_s)),
      sale_(database_, host_),
      checkout_(database_, host_),
      fiscal_(database_, host_, access_.clientOf(u"fiscal"_s), *http_, place.taxService),
      map_(*http_, place.mapAddress, place.folder + u"/map"_s),
      receipts_(database_, host_, access_.clientOf(u"orders"_s), access_.clientOf(u"payments"_s)),
      devices_(place.folder),
      printing_(database_, host_, devices_.hardware(), settings_.shopName(),
                isPreview() ? std::make_shared<PreviewPrinters>(printersIn(place.printerFolder))
                            : printersIn(place.printerFolder)),
      drawer_(database_, host_, settings_.shopName()),
      tables_(database_, host_, access_.clientOf(u"sell"_s)),
      bookings_(database_, host_, access_.clientOf(u"booking"_s)),
      kitchen_(database_, host_, access_.clientOf(u"kitchen"_s)),
      orderNumbers_(database_, host_),
      reports_(database_, host_, access_.clientOf(u"reports"_s)),
      audit_(database_, host_, access_.clientOf(u"audit"_s)),
      update_(access_.clientOf(u"releases"_s), !place.apiAddress.isEmpty() && !isPreview()),
      session_([this] { return terminalSessionOf(*access_.signedIn(), *access_.terminal()); },
               access_.signedIn(), access_.terminal()) {
    reportsGoTo = &database_;
    setFailureReporter(report);
    if (!isPreview()) return;
    windows_.beginPreview();
    openPreview(database_, secrets_, settings_, devices_.hardware(), place.previewOf);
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
    for (auto more : {catalog_.modules(), admin_.modules(), receipts_.modules()})
        std::move(more.begin(), more.end(), std::back_inserter(built));
    const auto add = [&built](auto&... features) { (built.push_back(features.module()), ...); };
    add(access_, sync_, inventory_, members_, sale_, checkout_, fiscal_, devices_, printing_, drawer_,
        tables_, bookings_, kitchen_, orderNumbers_, reports_, audit_);
    const auto open =
        writes<OpenMenuChange>([this](const OpenMenuChange& wanted) { wantedMenu_.set(wanted.id); });
    const auto send = hears<SaleKeptEvent>([this](SaleKeptEvent) { return sendSale(); });
    const auto settings = answers<DeviceSettingsQuery>([this](auto&) -> auto& { return settings_; });
    const auto map = answers<MapPicturesQuery>([this](auto&) -> auto& { return map_; });
    built.push_back({.id = u"settings"_s, .handlers = {open, send, settings, map}});
    tellBranchFiscal(database_, access_.clientOf(u"branches"_s));
    const auto saveFiscal = writes<SaveBranchFiscalChange>([this](const SaveBranchFiscalChange& change) {
        requirePermission(host_, Permission::locationsWrite, true);
        saveBranchFiscal(database_, access_.clientOf(u"branches"_s), change);
    });
    built.push_back({.id = u"branches"_s, .handlers = {saveFiscal}});
    built.push_back({.id = u"staff"_s});
    built.push_back({.id = u"releases"_s, .roots = {{u"/v1/terminal-release"_s}}});
    if (isPreview()) built.push_back(previewModule(database_));
    host_.start(std::move(built));
    access_.start();
    receipts_.start();
    sale_.start();
    orderNumbers_.start();
    counts_.resume();
    customer_.emplace(host_, windows_);
}

}  // namespace zeq

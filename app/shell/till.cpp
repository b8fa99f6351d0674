#include "app/shell/till.h"

#include "app/admin/admin_module.h"
#include "app/admin/branch_office.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog_module.h"
#include "app/checkout/checkout.h"
#include "app/checkout/checkout_module.h"
#include "app/core/data_folder.h"
#include "app/core/device_settings.h"
#include "app/core/host.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/counts/counts_module.h"
#include "app/database/error_reports.h"
#include "app/database/outbox.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/map_picture_store.h"
#include "app/inventory/inventory_module.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/members/members_module.h"
#include "app/preview/past.h"
#include "app/preview/preview.h"
#include "app/preview/preview_http.h"
#include "app/preview/preview_printers.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing_module.h"
#include "app/receipts/receipts_module.h"
#include "app/reports/audit_log.h"
#include "app/reports/reports_module.h"
#include "app/sale/sale_module.h"
#include "app/server/till_access.h"
#include "app/shell/customer_publisher.h"
#include "app/shell/menu.h"
#include "app/shell/update_consent.h"
#include "app/shell/window_channel.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "platform/secret_store.h"

namespace zeq {

namespace {

// One for the whole process, like the reporter, so it serves one till at a time. While it is null,
// before start() and after the till is gone, failures reach the log alone.
Database* reportsGoTo = nullptr;

// To the log for whoever looks at this PC, and to the server for whoever mends the till.
void report(std::exception_ptr error, const QString& attempt) {
    // Taken off while it works, so that reportFailure() and a failure in the recording don't lead
    // back into this function without end.
    setFailureReporter(nullptr);
    reportFailure(error, attempt);
    if (reportsGoTo) recordAppError(*reportsGoTo, error);
    setFailureReporter(report);
}

// Nothing that stands around leads a preview to the shop's own.
Till::Place inPreview(const Till::Place& place) {
    // A folder on disk means a real till, whose place passes unchanged.
    if (!isInMemory(place.folder)) return place;
    // What a shop's till would send waits behind an address that nobody can have.
    return {.folder = memoryFolder() + u'/' + newUuidV7(),
            .apiAddress = u"https://preview.invalid"_s,
            .printerFolder = place.printerFolder,
            .previewOf = place.previewOf};
}

// It is tried for its calendar, which stands behind a tab otherwise.
void openCalendarOfSalon(const Host& host) {
    // Only where bookings are taken and no dishes are served: a restaurant that also books tables
    // keeps the mode it has.
    const SaleModeSetup& setup = *host.answer(SaleModeSetupQuery{});
    if (setup.has(SaleMode::booking) && !setup.servesDishes())
        host.answer(ChosenSaleModeState{}).set(SaleMode::booking);
}

}  // namespace

/// In the order in which they need each other.
struct Till::Parts {
    // Members are built in the order of their declaration and destroyed in the reverse one. A
    // member that takes another in the constructor must therefore stand below it, whatever the
    // order of the initializers says.
    Parts(const Place& place, WindowChannel& windows);
    void start();
    bool isPreview() const { return isInMemory(settings_.folder()); }
    /// A sale reaches the server at once when it can.
    Task<> sendSale();

    // Only a reference: the channel must outlive the till.
    WindowChannel& windows_;
    QString serverAddress_;
    // Stands above all that keep a reference to it, so it is also closed after they are gone.
    Database database_;
    // Must stay above http_ and printing_, whose initializers call isPreview(), which reads the
    // folder from here.
    DeviceSettings settings_;
    SecretStore secrets_;
    // The preview's one gets host_ before that is built, so its constructor may keep the reference
    // but not use what is behind it.
    std::shared_ptr<HttpClient> http_;
    Host host_;
    // Takes the host's routes and http_, and gives out the clients that most features below are
    // built with.
    TillAccess access_;
    Sync sync_;
    CatalogModule catalog_;
    AdminModule admin_;
    BranchOffice branches_;
    StaffOffice staff_;
    RoleOffice roles_;
    InventoryModule inventory_;
    CountsModule counts_;
    MembersModule members_;
    SaleModule sale_;
    CheckoutModule checkout_;
    FiscalModule fiscal_;
    MapPictureStore map_;
    ReceiptsModule receipts_;
    // Must stay above printing_, which is given its hardware.
    HardwareModule devices_;
    PrintingModule printing_;
    DrawerModule drawer_;
    TablesModule tables_;
    BookingsModule bookings_;
    KitchenModule kitchen_;
    OrderNumbersModule orderNumbers_;
    ReportsModule reports_;
    AuditLog audit_;
    UpdateConsent update_;
    // Worked out anew from the signed-in person and the terminal, both of which belong to access_;
    // so it has to stand below that.
    Derived<std::optional<TerminalSession>> session_;
    Observable<QString> wantedMenu_;
    // Holds what addModule() brings until start() takes it.
    std::vector<TillModule> modules_;
    // Empty until the end of start(), since it is built on a running host. As the last member it
    // is the first to go.
    std::optional<CustomerPublisher> customer_;
};

// Modules that share a client name, such as staff_ and roles_ with "staff", ask the server under
// the same name. UpdateConsent is switched on only for a till that has a server address and isn't
// a preview.
Till::Parts::Parts(const Place& place, WindowChannel& windows)
    : windows_(windows),
      serverAddress_(place.apiAddress),
      database_(place.folder + u"/zeq_terminal.sqlite"_s),
      settings_(place.folder),
      secrets_(place.folder, place.profile),
      http_(isPreview() ? std::make_shared<PreviewHttp>(host_, database_) : place.http),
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
    // From here on failures are logged; they go to the database too once start() has set
    // reportsGoTo.
    setFailureReporter(report);
    if (!isPreview()) return;
    windows_.beginPreview();
    // Done here, before start(), so that the features start with the preview's data already in
    // place.
    openPreview(database_, secrets_, settings_, devices_.hardware(), place.previewOf);
}

// The place is changed before Parts sees it, so every member gets the preview's own folder and
// address. Each preview has a new id in its folder, so two of them share no data.
Till::Till(const Place& place, WindowChannel& windows)
    : parts_(std::make_unique<Parts>(inPreview(place), windows)) {}

// This runs before parts_ is destroyed, so a failure while the parts go down isn't written to a
// database that is going too.
Till::~Till() {
    setFailureReporter(nullptr);
    reportsGoTo = nullptr;
}

// It ends as soon as the push is started, so the sale doesn't wait for the server's answer.
Task<> Till::Parts::sendSale() {
    sync_.push().startUnlessBackingOff();
    co_return;
}

void Till::Parts::start() {
    // Not before: to report there is to open the data.
    reportsGoTo = &database_;
    // Modules from outside come first in the list. The member is emptied here, so one that is
    // added later never reaches the host.
    std::vector<TillModule> built = std::move(modules_);
    for (auto more : {catalog_.modules(), admin_.modules(), receipts_.modules()})
        std::move(more.begin(), more.end(), std::back_inserter(built));
    // Calls module() on each feature and appends the results in the order of the arguments.
    const auto add = [&built](auto&... features) { (built.push_back(features.module()), ...); };
    add(access_, sync_, inventory_, members_, sale_, checkout_, fiscal_, devices_, printing_, drawer_,
        tables_, bookings_, kitchen_, orderNumbers_, reports_, audit_);
    // Only notes the wish. Whether the page may open is a question of its own, answered below from
    // the session as it is when asked.
    const auto open =
        writes<OpenMenuChange>([this](const OpenMenuChange& wanted) { wantedMenu_.set(wanted.id); });
    const auto refusal = answers<OpenMenuRefusalQuery>([this](const OpenMenuRefusalQuery& wanted) {
        return openingRefusal(menuFactsOf(host_, *session_), wanted.id);
    });
    const auto send = hears<SaleKeptEvent>([this](SaleKeptEvent) { return sendSale(); });
    // The return type is spelled out as a reference; without it the lambda would try to return a
    // copy.
    const auto settings = answers<DeviceSettingsQuery>([this](auto&) -> auto& { return settings_; });
    const auto map = answers<MapPicturesQuery>([this](auto&) -> auto& { return map_; });
    built.push_back({.id = u"settings"_s, .handlers = {open, refusal, send, settings, map}});
    tellBranchFiscal(database_, access_.clientOf(u"branches"_s));
    const auto saveFiscal = writes<SaveBranchFiscalChange>([this](const SaveBranchFiscalChange& change) {
        // Asked before anything is saved, so the right is checked here and not only where the
        // button is shown.
        requirePermission(host_, Permission::locationsWrite, true);
        saveBranchFiscal(database_, access_.clientOf(u"branches"_s), change);
    });
    built.push_back({.id = u"branches"_s, .handlers = {saveFiscal}});
    // StaffOffice and RoleOffice get their clients under this name but add no module above, so the
    // name is listed here alone.
    built.push_back({.id = u"staff"_s});
    built.push_back({.id = u"releases"_s, .roots = {{u"/v1/terminal-release"_s}}});
    if (isPreview()) built.push_back(previewModule(database_));
    // The list is handed over whole: a module or handler has to be in it by now. What follows may
    // ask the host.
    host_.start(std::move(built));
    if (isPreview())
        liveThroughPast({database_, host_, access_.staff(), drawer_, fiscal_, inventory_, tables_});
    // Set before access_ starts, so that no sign-in by PIN slips past while the catalog or the
    // members are still being read ahead.
    access_.pinSignIn().waitWhile([this] { return catalog_.isReadingAhead() || members_.isReadingAhead(); });
    access_.start();
    receipts_.start();
    sale_.start();
    if (isPreview()) openCalendarOfSalon(host_);
    // First, or it prints once more what the numbers' orders have just begun to.
    kitchen_.start();
    orderNumbers_.start();
    counts_.resume();
    // Last, when the features that were started above can already answer.
    customer_.emplace(host_, windows_);
}

// Has to be called before start(), which takes the list once.
void Till::addModule(TillModule module) {
    parts_->modules_.push_back(std::move(module));
}
void Till::start() {
    parts_->start();
}
void Till::lock() {
    parts_->access_.lock();
}
bool Till::isPreview() const {
    return parts_->isPreview();
}
// This reference and those that the methods below return point into parts_, so none may be kept
// longer than the till.
Host& Till::host() {
    return parts_->host_;
}
Database& Till::database() {
    return parts_->database_;
}
DeviceSettings& Till::settings() {
    return parts_->settings_;
}
TillAccess& Till::access() {
    return parts_->access_;
}
Sync& Till::sync() {
    return parts_->sync_;
}
MembersModule& Till::members() {
    return parts_->members_;
}
CatalogModule& Till::catalog() {
    return parts_->catalog_;
}
InventoryModule& Till::inventory() {
    return parts_->inventory_;
}
CountsModule& Till::counts() {
    return parts_->counts_;
}
FiscalModule& Till::fiscal() {
    return parts_->fiscal_;
}
HardwareModule& Till::devices() {
    return parts_->devices_;
}
PrintingModule& Till::printing() {
    return parts_->printing_;
}
DrawerModule& Till::drawer() {
    return parts_->drawer_;
}
TablesModule& Till::tables() {
    return parts_->tables_;
}
BookingsModule& Till::bookings() {
    return parts_->bookings_;
}
BranchOffice& Till::branches() {
    return parts_->branches_;
}
StaffOffice& Till::staff() {
    return parts_->staff_;
}
RoleOffice& Till::roles() {
    return parts_->roles_;
}
KitchenModule& Till::kitchen() {
    return parts_->kitchen_;
}
OrderNumbersModule& Till::orderNumbers() {
    return parts_->orderNumbers_;
}
ReportsModule& Till::reports() {
    return parts_->reports_;
}
AuditLog& Till::audit() {
    return parts_->audit_;
}
UpdateConsent& Till::update() {
    return parts_->update_;
}
WindowChannel& Till::windows() {
    return parts_->windows_;
}
// Given out for writing too, unlike session(), so a reader can also reset the wish.
Observable<QString>& Till::wantedMenu() {
    return parts_->wantedMenu_;
}
// For a preview this is the address that inPreview() put in, not the one the caller gave.
const QString& Till::serverAddress() const {
    return parts_->serverAddress_;
}
const Observable<std::optional<TerminalSession>>& Till::session() const {
    return parts_->session_;
}

}  // namespace zeq

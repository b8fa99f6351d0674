#pragma once

#include "app/admin/admin_module.h"
#include "app/admin/branch_office.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog_module.h"
#include "app/checkout/checkout_module.h"
#include "app/core/data_folder.h"
#include "app/core/device_settings.h"
#include "app/core/host.h"
#include "app/counts/counts_module.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/map_picture_store.h"
#include "app/inventory/inventory_module.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/members/members_module.h"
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

/// Everything that the till consists of behind its windows. It lives as long as the program: an open order
/// survives the lock, a push goes on while somebody signs in.
class Till {
  public:
    struct Place {
        /// Of the database, the device files and the secrets. With the folder in memory the till is a
        /// preview: a sample business to try, without a server, whatever else stands here.
        QString folder;
        QString profile;
        /// Empty: no server.
        QString apiAddress;
        /// Of a street map's pictures; empty: none.
        QString mapAddress = {};
        /// Takes the place of the system's printers, for trials.
        QString printerFolder = {};
        /// The sample business of a preview: "salon", else the café.
        QString previewOf = {};
        TaxServicePlace taxService = {};
        std::shared_ptr<HttpClient> http = std::make_shared<HttpClient>();
    };
    Till(const Place& place, WindowChannel& windows);
    ~Till();

    /// Adds what makes pages. Before `start`.
    void addModule(TillModule module) { modules_.push_back(std::move(module)); }
    void start();
    /// Nobody is signed in any more; orders, the membership and synchronisation stay.
    void lock() { access_.lock(); }

    bool isPreview() const { return isInMemory(settings_.folder()); }
    Host& host() { return host_; }
    Database& database() { return database_; }
    DeviceSettings& settings() { return settings_; }
    TillAccess& access() { return access_; }
    Sync& sync() { return sync_; }
    MembersModule& members() { return members_; }
    CatalogModule& catalog() { return catalog_; }
    InventoryModule& inventory() { return inventory_; }
    CountsModule& counts() { return counts_; }
    FiscalModule& fiscal() { return fiscal_; }
    HardwareModule& devices() { return devices_; }
    PrintingModule& printing() { return printing_; }
    DrawerModule& drawer() { return drawer_; }
    TablesModule& tables() { return tables_; }
    BookingsModule& bookings() { return bookings_; }
    BranchOffice& branches() { return branches_; }
    StaffOffice& staff() { return staff_; }
    RoleOffice& roles() { return roles_; }
    KitchenModule& kitchen() { return kitchen_; }
    OrderNumbersModule& orderNumbers() { return orderNumbers_; }
    ReportsModule& reports() { return reports_; }
    AuditLog& audit() { return audit_; }
    UpdateConsent& update() { return update_; }
    WindowChannel& windows() { return windows_; }
    /// Of the business's server; empty: none.
    const QString& serverAddress() const { return serverAddress_; }
    /// None: the sign-in screen shows.
    const Observable<std::optional<TerminalSession>>& session() const { return session_; }
    /// A page or section that another feature asked for; the shell takes it up and empties it.
    Observable<QString>& wantedMenu() { return wantedMenu_; }

  private:
    Till(WindowChannel& windows, const Place& place);
    /// A sale reaches the server at once when it can.
    Task<> sendSale();

    WindowChannel& windows_;
    QString serverAddress_;
    Database database_;
    DeviceSettings settings_;
    SecretStore secrets_;
    std::shared_ptr<HttpClient> http_;
    Host host_;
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
    Derived<std::optional<TerminalSession>> session_;
    Observable<QString> wantedMenu_;
    std::vector<TillModule> modules_;
    std::optional<CustomerPublisher> customer_;
};

}  // namespace zeq

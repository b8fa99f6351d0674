#pragma once

#include <memory>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/fiscal/service_health.h"
#include "app/shell/menu.h"

namespace zeq {

class AuditLog;
class BookingsModule;
class BranchOffice;
class CatalogModule;
class CountsModule;
class Database;
class DeviceSettings;
class DrawerModule;
class FiscalModule;
class HardwareModule;
class InventoryModule;
class KitchenModule;
class MembersModule;
class OrderNumbersModule;
class PrintingModule;
class ReportsModule;
class RoleOffice;
class StaffOffice;
class Sync;
class TablesModule;
class TillAccess;
class UpdateConsent;
class WindowChannel;

/// Everything that the till consists of behind its windows. It lives as long as the program: an open order
/// survives the lock, a push goes on while somebody signs in. Whoever asks for one of its features includes
/// that feature's own header.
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
    void addModule(TillModule module);
    void start();
    /// Nobody is signed in any more; orders, the membership and synchronisation stay.
    void lock();

    bool isPreview() const;
    Host& host();
    Database& database();
    DeviceSettings& settings();
    TillAccess& access();
    Sync& sync();
    MembersModule& members();
    CatalogModule& catalog();
    InventoryModule& inventory();
    CountsModule& counts();
    FiscalModule& fiscal();
    HardwareModule& devices();
    PrintingModule& printing();
    DrawerModule& drawer();
    TablesModule& tables();
    BookingsModule& bookings();
    BranchOffice& branches();
    StaffOffice& staff();
    RoleOffice& roles();
    KitchenModule& kitchen();
    OrderNumbersModule& orderNumbers();
    ReportsModule& reports();
    AuditLog& audit();
    UpdateConsent& update();
    WindowChannel& windows();
    /// Of the business's server; empty: none.
    const QString& serverAddress() const;
    /// None: the sign-in screen shows.
    const Observable<std::optional<TerminalSession>>& session() const;
    /// A page or section that another feature asked for; the shell takes it up and empties it.
    Observable<QString>& wantedMenu();

  private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace zeq

#pragma once

#include "app/core/host.h"
#include "app/database/database.h"

namespace zeq {

class DrawerModule;
class FiscalModule;
class InventoryModule;
class SignedInStaff;
class TablesModule;

/// The features of a till that live through the past.
struct LivingTill {
    Database& database;
    Host& host;
    SignedInStaff& staff;
    DrawerModule& drawer;
    FiscalModule& fiscal;
    InventoryModule& inventory;
    TablesModule& tables;
};

/// Gives a sample business two weeks of sales, deliveries, bookings and closed days behind it, and a day that
/// is open: kept by the till's own stores with their dates, so that all pages agree. Before anybody sees the
/// till; nobody is signed in afterwards.
void liveThroughPast(const LivingTill& till);

}  // namespace zeq

/*
 * Fills a database with a sample business, as if the device had been enrolled and had pulled
 * everything from a server. openPreview() turns the business into one feed page, which goes
 * through the same parsing and applying as a pulled one, and then adds what the feed doesn't
 * carry: members, points, a debt, a bundle and tax settings. previewModule() takes the server's
 * part afterwards and answers the operations of each new sale.
 */
#include "app/preview/preview.h"

#include "app/checkout/checkout.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/members.h"
#include "app/database/rows/preview.h"
#include "app/database/rows/sync.h"
#include "app/fiscal/merchant.h"
#include "app/members/points_entry.h"
#include "app/preview/preview_printers.h"
#include "app/sample/sample_business.h"
#include "app/sample/sample_catalog.h"
#include "app/server/device_credentials.h"
#include "app/server/device_enrollment.h"
#include "app/server/terminal_device.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/settlement.h"

namespace zeq {

const QString previewPin = u"1111"_s;

namespace {

using namespace sample;

/// One page of the server's feed, with all that the business has.
class WholeFeed {
  public:
    // The changes are collected first; the cursor, the end mark and the shop's name then complete
    // the page. With has_more false, this page is the whole feed.
    explicit WholeFeed(const SampleBusiness& business) {
        business.fill([this](const QString& kind, const QString& id, Json record) {
            add(kind, id, std::move(record));
        });
        page_.update({{"next_cursor", "preview"}, {"has_more", false}, {"shop_name", business.name}});
    }

    const Json& page() const { return page_; }
    /// The server tells them apart from its feed.
    const std::vector<Json>& members() const { return members_; }
    // The first branch of the business, or null if it has none. openPreview() reads its id, so a
    // business needs at least one.
    const Json& branch() const { return branch_; }

  private:
    void add(const QString& kind, const QString& id, Json record) {
        // What the past doesn't move has lain there for long.
        const Instant changed = kind == u"stock" ? now() - 45 * 24h : now();
        record.update({{"id", id}, {"version", 1}, {"updated_at", isoText(changed)}});
        // Members leave here and don't reach the page; openPreview() stores them in their own
        // table.
        if (kind == u".customer") return members_.push_back(std::move(record));
        // One PIN for all: whoever tries the till finds it on the screen.
        if (kind == u"staff") record["pin_hash"] = sampleStaff().front().pinHash;
        // The till would ask the server for what its categories leave open.
        if (kind == u"product_category") record["classification_code"] = classificationOf(record);
        // Copied before the record is moved into the page below.
        if (kind == u"branch" && branch_.is_null()) branch_ = record;
        Json& changes = page_["changes"];
        // The size is read before the new entry is in, so the sequence runs 1, 2, 3 without gaps.
        changes.push_back({{"seq", changes.size() + 1},
                           {"entity_type", kind},
                           {"entity_id", id},
                           {"op", "insert"},
                           {"entity", std::move(record)}});
    }

    /// Before the two weeks that the till lives through.
    const Instant writtenAt_ = startOfDay(today().addDays(-30));
    Json page_ = {{"changes", Json::array()}};
    std::vector<Json> members_;
    Json branch_;
};

// Goes through the enumeration itself, so a capability added later is granted without a change
// here.
QStringList allCapabilities() {
    QStringList names;
    for (const auto& name : namesOf<TerminalCapability>())
        names << wireText(name.value);
    return names;
}

// Writes the three things that make up an enrolled device: its credential, its enrollment and its
// access policy. The same device id has to stand in all of them, and the branch has to be one from
// the feed.
void join(Database& database, const SecretStore& secrets, const QString& business, const QString& branch) {
    const QString device = u"preview-terminal"_s;
    DeviceCredentials(secrets).writeDeviceCredential(device);
    storeDeviceEnrollment(database, {EnrollmentPhase::registered, business, device});
    storeDeviceAccessPolicy(database, {.tenantId = business,
                                       .deviceId = device,
                                       .branchId = branch,
                                       .displayName = u"Туршилтын касс"_s,
                                       .accessPreset = u"register"_s,
                                       .capabilities = allCapabilities(),
                                       .version = 1,
                                       .updatedAt = now()});
}

// Everything else that the sale has queued waits.
Task<> answerSale(Database& database, SaleKeptEvent sale) {
    // The sale was taken by value, so it lives in the coroutine and this reference stays valid as
    // long as the coroutine does.
    const QString& id = sale.receipt.id;
    database.transaction([&] {
        for (auto& operation : database.all<OutboxRecordRow>("WHERE group_id = ? AND operation_type IN "
                                                             "('order.create', 'payment.capture')",
                                                             id)) {
            // The two kinds expect different answers: an order gets back the sale's own id, a
            // payment gets a new attempt id.
            const bool isOrder = operation.operationType == u"order.create";
            operation.response =
                jsonText(isOrder ? Json{{"order_id", id}} : Json{{"attempt_id", newUuidV7()}});
            settle(database, std::move(operation), u"accepted"_s);
        }
    });
    co_return;
}

/// One for receipts, one for labels, and one for each station of the kitchen.
void addPrinters(Database& database, Hardware& hardware) {
    const auto add = [&](const QString& id, const QString& name, PrinterRole role) {
        hardware.putPrinter({.id = id,
                             .name = name,
                             .role = role,
                             .connection = SystemPrinter{PreviewPrinters::silentPrinter()}});
    };
    add(u"receipt"_s, labelOf(PrinterRole::receipt), PrinterRole::receipt);
    add(u"label"_s, labelOf(PrinterRole::label), PrinterRole::label);
    // Read from the applied feed, so this has to run after it. The station's name serves as both
    // the id and the name of its printer, and DISTINCT gives a station with many routes just one.
    Rows stations = database.query("SELECT DISTINCT station FROM mirror_kitchen_routes");
    while (stations.next()) {
        const QString station = stations.get<QString>(0);
        add(station, station, PrinterRole::kitchen);
    }
}

/// A coffee with something to it, where the business sells both.
void addBundle(Database& database) {
    // The row serves as a template: what isn't overwritten below, such as its category, stays that
    // of the coffee. Without the coffee there is no bundle.
    auto bundle = database.find<MirrorProductRow>(sampleId(u"product-Латте"_s));
    if (!bundle) return;
    bundle->id = sampleId(u"bundle"_s);
    bundle->kind = wireText(ItemKind::composite);
    bundle->sku = u"10900"_s;
    bundle->name = u"Латте, круассан"_s;
    bundle->priceAmount = 12'900;
    qint64 position = 0;
    // The parts take positions 1 and 2, one whole unit of each, as quantities are in thousandths.
    for (const QString& part : {u"product-Латте"_s, u"product-Круассан"_s})
        database.put(BundleComponentRow{bundle->id, ++position, sampleId(part), Thousandths(1000)});
    database.put(*bundle);
}

/// From the old book, a part of it repaid.
void addDebt(Database& database, const QString& business) {
    // The debt begins nine days ago and the repayment follows three days later, so both lie within
    // the past that the till lives through.
    const Instant taken = startOfDay(today().addDays(-9)) + 10h, repaid = taken + 72h;
    LocalLoanEntryRow entry{.id = newUuidV7(taken),
                            .customerId = sampleId(u"member-2"_s),
                            .amount = Tugriks(20'000),
                            .balanceAfter = Tugriks(20'000),
                            .type = u"openingBalance"_s,
                            .reason = u"Өмнөх дэвтрээс"_s,
                            .occurredAt = taken,
                            .recordedAt = taken,
                            .actorLabel = u"Касс 1"_s,
                            .registration = business};
    database.insert(entry);
    // The same row is used again, so the customer, the actor and the registration carry over. It
    // needs an id of its own, and its balance is the one before plus the amount: 20000 - 5000 =
    // 15000.
    entry.id = newUuidV7(repaid);
    entry.amount = Tugriks(-5'000);
    entry.balanceAfter = Tugriks(15'000);
    entry.type = u"repayment"_s;
    entry.reason.clear();
    entry.methodName = u"Бэлэн мөнгө"_s;
    entry.occurredAt = entry.recordedAt = repaid;
    database.insert(entry);
}

}  // namespace

// The handler keeps a reference to the database, which has to outlive the module.
TillModule previewModule(Database& database) {
    return {.id = u"preview"_s, .handlers = {hears<SaleKeptEvent>([&database](SaleKeptEvent sale) {
                                    return answerSale(database, std::move(sale));
                                })}};
}

void openPreview(Database& database, const SecretStore& secrets, DeviceSettings& settings, Hardware& hardware,
                 const QString& name) {
    const auto& all = sampleBusinesses();
    const auto named = std::ranges::find(all, name, &SampleBusiness::key);
    // An unknown name falls back to the first business instead of failing.
    const SampleBusiness& business = named == all.end() ? all.front() : *named;
    // Built before anything is written, because joining needs the branch's id.
    const WholeFeed feed(business);
    const QString branch = feed.branch()["id"].get<QString>();
    addPreviewTables(database);
    // One transaction for all of it: if a step throws, the database isn't left with half a
    // business.
    database.transaction([&] {
        join(database, secrets, business.id, branch);
        applySyncPullPage(database, parseSyncPullPage(feed.page()));
        for (const Json& member : feed.members())
            database.put(LocalMemberRow{member["id"].get<QString>(), jsonText(member), now(), business.id});
        database.insert(PointsEntryRow{.memberId = sampleId(u"member-1"_s),
                                       .points = 120,
                                       .kind = wireText(PointsEntryKind::earn),
                                       .reason = u"Борлуулалт"_s,
                                       .source = wireText(PointsSource::order),
                                       .createdAt = startOfDay(today().addDays(-2)) + 12h,
                                       .actorLabel = u"Касс 1"_s});
        addDebt(database, business.id);
        addBundle(database);
        // Only the first business has its till file receipts; the others are on trial. The
        // comparison is by address, which works because business refers to an element of that same
        // list.
        const Json taxes{{"filing", &business == &all.front() ? "till" : "trial"},
                         {"outage_policy", "block"},
                         {"credit_sale", "not_filed"},
                         {"branch_id", branch},
                         {"identity", fiscalIdentity(feed.branch())}};
        saveFiscalTerminalSettings(database, taxes, now());
    });
    // Comes after the transaction, as the kitchen's stations are read from the routes it stored.
    addPrinters(database, hardware);
    settings.setRegisterItemsHidden(false);
    settings.setShopName(business.name);
    settings.setLastPerson(sampleId(QString::fromLatin1(business.staff().front().id)));
}

}  // namespace zeq

/*
 * Runs the sale, kitchen and admin modules on one host and plays the rest of a till around them.
 * The modules' questions about goods, staff, table and printers go to a played module that answers
 * from public members, so a test changes the till by setting those members. Each print job comes
 * back to the same module, which either refuses it or records it as text that tests compare. The
 * constructor starts the host first and then writes the branch, routes and dishes.
 */
#pragma once

#include <set>

#include "app/admin/admin_module.h"
#include "app/admin/audit_event.h"
#include "app/catalog/catalog_states.h"
#include "app/catalog/item_pauses.h"
#include "app/core/open_page.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/sales.h"
#include "app/inventory/storage.h"
#include "app/kitchen/kitchen_module.h"
#include "app/printing/printing.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale_module.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"
#include "tests/support/office.h"

namespace zeq {

/// A restaurant's till, as far as its kitchen goes. Hot dishes are made in the kitchen, drinks at the bar,
/// bread nowhere.
struct KitchenTill : Office {
    CatalogStates catalog{database};
    AdminModule admin{database};
    SaleModule sale{database, host};
    KitchenModule kitchen{database, host, client()};

    // The signed-in person holds just these permissions. A test of someone who may not void sets
    // another StaffAccess here, and one of a locked till sets nothing.
    Observable<std::optional<StaffAccess>> staff{StaffAccess{
        .staffId = u"saraa"_s,
        .displayName = u"Сараа"_s,
        .permissions = {u"kitchen.void"_s, u"locations.write"_s, u"settings.read"_s, u"settings.write"_s}}};
    // Must hold a table whenever the table's name is asked for, because that answer calls value()
    // on the optional, which throws when it is empty.
    Observable<std::optional<CurrentTable>> table{CurrentTable{u"t5"_s, u"Ширээ 5"_s}};
    // The blank in the second name is deliberate input: printer() trims it for the id only, so
    // jobs name this printer "бар" while its name keeps the blank.
    Observable<std::vector<PrinterConfig>> printers{{printer(u"Гал тогоо"_s), printer(u" бар"_s)}};
    /// Printers that take nothing, by id.
    std::set<QString> broken;
    // What a refused job answers. With "away" the paper surely didn't come out; with "noPaper" it
    // may have, and the kitchen treats the two differently when goods come back.
    PrintProblem problem = PrintProblem::away;
    /// So many papers are left.
    std::optional<int> endsAfter;
    /// Papers that say that they may be second ones.
    QStringList repeated;
    /// What the last of them says of it.
    QString repeatedText;
    /// "Гал тогоо: ZEQ kitchen 1"
    QStringList jobs;
    /// Where the last paper says that its lines were ordered, if it does.
    QString orderedAt;
    /// Of the last paper.
    QString firstLine;
    /// "Ширээ 5: Бууз 2 ш, Шалтгаан Удсан"
    QStringList noted;
    /// Done once while the next paper comes out.
    std::function<void()> meanwhile;
    /// The table's guests, at another till.
    std::optional<GuestsElsewhere> elsewhere;
    // Counts the writes of ParkTableOrderChange; nothing is really put aside.
    int parked = 0;
    /// Cancel tickets that a power cut would have left when the order was last parked.
    size_t owedWhenParked = 0;

    KitchenTill() {
        std::vector<TillModule> modules = admin.modules();
        // An initializer list gives out const elements, so each module is copied into the loop
        // variable first, and that copy can be moved.
        for (auto module : {sale.module(), kitchen.module(), played()})
            modules.push_back(std::move(module));
        host.start(std::move(modules));
        // The modules already run when these rows arrive, and one transaction brings them in
        // together, so no dish stands there without its category or route.
        database.transaction([&] {
            database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"branch"_s});
            database.put(MirrorBranchRow{
                .id = u"branch"_s, .name = u"Төв"_s, .salesChannels = u"[\"table\"]"_s, .active = true});
            category(u"food"_s, {});
            // Soups have no route of their own, only their parent has one, so a soup finds its
            // station by going up from its category.
            category(u"soups"_s, u"food"_s);
            category(u"drinks"_s, {});
            category(u"bread"_s, {});
            // The stations are spelled unlike the printers, here with blanks around the name and
            // below with a capital letter. Tests still expect the papers at "Гал тогоо" and "бар",
            // so blanks and case must not matter in the match.
            route(u"r1"_s, u"food"_s, u" Гал тогоо "_s);
            route(u"r2"_s, u"drinks"_s, u"Бар"_s);
            dish(u"buuz"_s, u"Бууз"_s, u"food"_s, 2500);
            dish(u"soup"_s, u"Гурилтай шөл"_s, u"soups"_s, 12000);
            dish(u"tea"_s, u"Сүүтэй цай"_s, u"drinks"_s, 1500);
            dish(u"loaf"_s, u"Талх"_s, u"bread"_s, 2000);
        });
    }

    static PrinterConfig printer(const QString& name) {
        return {.id = name.trimmed(), .name = name, .role = PrinterRole::kitchen};
    }
    void category(const QString& id, std::optional<QString> parent) {
        database.put(MirrorProductCategoryRow{.id = id, .parentId = parent, .name = id, .active = true});
    }
    void route(const QString& id, const QString& category, const QString& station) {
        database.put(MirrorKitchenRouteRow{
            .id = id, .branchId = u"branch"_s, .categoryId = category, .station = station, .version = 3});
    }
    void dish(const QString& id, const QString& name, const QString& category, qint64 price) {
        database.put(MirrorProductRow{.id = id,
                                      .kind = u"good"_s,
                                      .sku = id,
                                      .name = name,
                                      .categoryId = category,
                                      .unit = u"pcs"_s,
                                      .priceAmount = price,
                                      .priceCurrency = u"MNT"_s,
                                      .active = true});
    }

    SaleOrderController& order() { return host.answer(CurrentOrderState{}); }
    // The quantity is in thousandths, so the default is one piece. The id must be one of the
    // dishes above, because what find returns is dereferenced at once.
    void add(const QString& id, qint64 quantity = 1000, const QString& note = {}) {
        editOrder(order(), addProductToOrder, *catalog.products->find(id));
        editOrder(order(), setOrderLineQuantity, id, Thousandths(quantity));
        editOrder(order(), setOrderLineNote, id, note);
    }
    /// "tea 3000/2000": ordered and sent.
    QString orderText() {
        QStringList lines;
        // Both figures are raw thousandths: three ordered and two sent read as 3000/2000.
        for (const OrderLine& line : order()->lines)
            lines << u"%1 %2/%3"_s.arg(line.product.id).arg(line.quantity.value).arg(line.sentQuantity.value);
        return lines.join(u", "_s);
    }
    // Refers to the kitchen's own state, which changes as tickets are sent. Whoever retries
    // entries while going through them needs a copy.
    const KitchenDispatchState& dispatch() { return *host.answer(KitchenDispatchQuery{}); }
    QStringList log() {
        QStringList lines;
        for (const KitchenDispatchEntry& entry : dispatch().entries)
            lines << entry.sentence();
        return lines;
    }
    bool send() { return waitFor(host.carryOut(SendTableOrderToKitchenCommand())); }

  private:
    // The job is taken by value because a coroutine may outlive its caller's variables.
    Task<PrintAnswer> print(PrintCommand job) {
        // A broken printer is checked first and so uses up no paper. With endsAfter at 1 the first
        // job passes and leaves 0, the second is refused, and so are the later ones, as the count
        // only falls further.
        if (broken.contains(job.printerId) || (endsAfter && (*endsAfter)-- <= 0)) co_return problem;
        jobs << job.printerId + u": ZEQ "_s + job.title;
        // The function is taken out before it is called, so a job that it sets off itself doesn't
        // run it again. It runs before the paper is built, which is the moment when an order can
        // change under a ticket on its way.
        if (const auto edit = std::exchange(meanwhile, {})) edit();
        const Paper paper = job.paper({});
        const QString again = textIn(paper.blocks, u"kitchen-ticket-repeated"_s);
        if (!again.isEmpty()) {
            repeated << u"ZEQ "_s + job.title;
            repeatedText = again;
        }
        // Overwritten by each paper, so a paper without such a block leaves an empty text here,
        // while the text about a repeated paper stays from an earlier one.
        orderedAt = textIn(paper.blocks, u"kitchen-ticket-ordered-at"_s);
        firstLine = textIn(paper.blocks, u"kitchen-ticket-line"_s);
        co_return std::nullopt;
    }
    // Searches depth first and returns the first block with the key, in the order of the paper. An
    // empty text found further inside counts as not found, and the search goes on with the next
    // block.
    static QString textIn(const std::vector<PaperBlock>& blocks, const QString& key) {
        for (const PaperBlock& block : blocks) {
            if (block.key == key) return block.content.at(0).text.text;
            if (const QString inside = textIn(block.inner, key); !inside.isEmpty()) return inside;
        }
        return {};
    }
    void park() {
        ++parked;
        // Read from the database at this very moment, since only what is already stored would
        // survive a power cut.
        owedWhenParked = readOwedTickets(database).size();
    }
    /// As tables keep what was sent.
    void mark(const MarkKitchenSentChange& change) {
        // The order is changed as a copy and put back in one step, so nobody sees it with some
        // lines marked and others not.
        SaleOrder changed = *order();
        for (OrderLine& line : changed.lines) {
            const auto send = change.sends.find(line.product.id);
            if (send == change.sends.end()) continue;
            // Never more than was ordered: with 3000 ordered, 2000 sent and another 2000 reported,
            // the sum of 4000 is cut to 3000. The send itself is kept uncut in the line's list.
            line.sentQuantity = std::min(line.sentQuantity + send->second.quantity, line.quantity);
            line.sends.push_back(send->second);
        }
        order().set(std::move(changed));
    }

    Task<> note(AuditEvent event) {
        QStringList details;
        for (const auto& [label, value] : event.details)
            details << label + u' ' + value;
        noted << event.subject + u": "_s + details.join(u", "_s);
        co_return;
    }
    TillModule played() {
        // Handlers with "-> auto&" give out the members themselves, so later changes reach whoever
        // asked. Without it a lambda would return a copy.
        return {.id = u"sell"_s,
                .handlers = {
                    answers<CatalogProductsQuery>([this](auto&) -> auto& { return catalog.products; }),
                    answers<CatalogCategoriesQuery>([this](auto&) -> auto& { return catalog.categories; }),
                    answers<GoodsIndexQuery>([this](auto&) -> auto& { return catalog.goodsIndex; }),
                    answers<StoragesQuery>([this](auto&) -> auto& { return storages; }),
                    answers<PausedItemsQuery>([this](auto&) -> auto& { return paused; }),
                    writes<PauseItemChange>([this](auto& change) {
                        // Goes to the database and not to the set of paused dishes, which is read
                        // from there again.
                        if (change.paused)
                            pauseItem(database, change.branchId, change.productId, now(), change.staffId);
                        else
                            resumeItem(database, change.branchId, change.productId, now());
                    }),
                    answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                    answers<OpenMenuRefusalQuery>([](auto&) { return QString(); }),
                    answers<CurrentActorQuery>([](auto&) {
                        return CurrentActor{ActorKind::device, u"Касс 1"_s};
                    }),
                    answers<CurrentTableQuery>([this](auto&) -> auto& { return table; }),
                    answers<GuestsElsewhereQuery>([this](auto&) { return elsewhere; }),
                    carriesOut<HearOfTableCommand>([](auto) -> Task<> { co_return; }),
                    answers<TableNameQuery>([this](auto&) { return std::optional(table->value().name); }),
                    answers<TableStaffNameQuery>([](auto&) { return std::optional<QString>(); }),
                    answers<TableGuestsQuery>([](auto&) { return std::optional(4); }),
                    writes<ParkTableOrderChange>([this](auto&) { park(); }),
                    hears<AuditEvent>([this](AuditEvent event) { return note(std::move(event)); }),
                    writes<MarkKitchenSentChange>([this](auto& change) { mark(change); }),
                    answers<PrintersQuery>([this](auto&) -> auto& { return printers; }),
                    carriesOut<PrintCommand>([this](auto job) { return print(std::move(job)); }),
                }};
    }
    /// None: its stock is nobody's concern.
    Live<std::vector<Storage>> storages{database, [](Database&) { return std::vector<Storage>(); }};
    // Sees pauses of the one branch that the constructor writes. It is built after the modules but
    // before the constructor's body starts the host that gives it out.
    Live<QSet<QString>> paused{database,
                               [](Database& from) { return itemPausesForBranch(from, u"branch"_s); }};
};

}  // namespace zeq

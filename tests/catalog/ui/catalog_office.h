/*
 * Builds a catalogue with its database, host and the modules the screens talk to, and plays the
 * remaining ones itself. The constructor starts the host with these modules and then stores taxes,
 * a storage, tags and a supplier; products come when a test calls fill(). Much of what a page asks
 * of the played module is answered from fields of the fixture, so a test changes a field to change
 * the answer, and what a page orders is noted in printed, synced and opened. type() and textOf()
 * write and read the text fields of a shown page by their keys.
 */
#pragma once

#include <gmock/gmock.h>

#include <QDir>
#include <QKeyEvent>

#include "app/admin/admin_module.h"
#include "app/catalog/new_item_tax.h"
#include "app/catalog/ui/catalog_desk.h"
#include "app/checkout/filing_settings.h"
#include "app/core/open_page.h"
#include "app/database/rows/stock.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/inventory_module.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/printing/printing.h"
#include "app/sample/sample_catalog.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"
#include "tests/catalog/sample_rows.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/office.h"

namespace zeq {

/// The catalogue of a café with its stock, for the catalogue's screens. Somebody is signed in who may change
/// it.
class CatalogOffice : public testing::Test {
  protected:
    // Stands first: the references and modules below take their database, host and client from it
    // while they are being constructed.
    Office office;
    Database& database = office.database;
    Host& host = office.host;
    CatalogModule catalog{database, host, office.client()};
    AdminModule admin{database};
    InventoryModule inventory{database, host, office.client()};
    // May write the catalogue but not read the stock; a test can set another value while a page is
    // open.
    Observable<std::optional<StaffAccess>> staff{
        StaffAccess{.staffId = u"bold"_s, .displayName = u"Болд"_s, .permissions = {u"catalog.write"_s}}};
    Observable<std::optional<PrinterConfig>> labelPrinter;
    // Three answers: yes, no and none. A plain field tells nobody of a change, so it is set before
    // the page is built.
    std::optional<bool> paysVat;
    std::vector<LabelJob> printed;
    /// "till": this one files its receipts.
    QString filedBy;
    // Reads filedBy when it is evaluated, and nothing announces a change of that text, so a test
    // sets it at its beginning.
    Live<FiscalTerminalSettings> filing{
        database, [this](Database&) { return FiscalTerminalSettings{.filing = filedBy}; }};
    /// "push" and "pull", as they were asked for.
    QStringList synced;
    /// Pages that somebody was led to.
    QStringList opened;
    TableChanges codes{database, tableSet("mirror_products") | tableSet("mirror_product_categories")};
    FiscalReferenceData reference{office.client()};
    CatalogDesk desk{catalog, host};

    CatalogOffice() {
        std::vector<TillModule> built{inventory.module(), played()};
        // Taken by value, because the elements of an initializer list are const and modules
        // couldn't be moved out of them.
        for (auto modules : {catalog.modules(), admin.modules()})
            std::ranges::move(modules, std::back_inserter(built));
        host.start(std::move(built));
        database.transaction([this] {
            database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s, u"НӨАТ"_s, {}, true});
            database.put(MirrorTaxCategoryRow{u"city"_s, u"CITY"_s, u"НХАТ"_s, {}, true});
            // 10/100 makes 1000 basis points. The rule is inclusive by default, so prices contain
            // the tax.
            database.put(taxRuleRow(u"vat"_s, 10, 100));
            database.put(taxRuleRow(u"city"_s, 2, 100));
            database.put(MirrorStorageRow{u"store"_s, u"branch"_s, {}, u"Төв агуулах"_s, true, true});
            database.put(MirrorTagRow{u"new"_s, u"Шинэ"_s});
            database.put(MirrorTagRow{u"fresh"_s, u"Эрүүл хүнс"_s});
            database.put(MirrorSupplierRow{.id = u"trade"_s, .name = u"Дээж Трейд"_s, .active = true});
        });
    }

    /// Products with readable ids: "Латте". `copies`: of the whole list, for long ones.
    void fill(int copies = 1) {
        database.transaction([&] {
            int place = 0;
            for (const sample::SampleCategory& category : sample::sampleCatalog()) {
                const QString name = QString::fromUtf8(category.name);
                // The name doubles as the id, which is what addProduct writes into categoryId.
                database.put(MirrorProductCategoryRow{name, {}, name, {}, ++place, true});
                int number = 0;
                for (int copy = 0; copy < copies; ++copy) {
                    // The third product of the second category gets 200003. The count goes on
                    // through the copies, so no two products share a number while a category has
                    // fewer than 100 000.
                    for (const sample::SampleProduct& product : category.products)
                        addProduct(category, product, copy, place * 100'000 + ++number);
                }
            }
        });
    }
    void addProduct(const sample::SampleCategory& category, const sample::SampleProduct& product, int copy,
                    int number) {
        const bool isService = category.sort == sample::SampleSort::service;
        QString name = QString::fromUtf8(product.name);
        // The name is the id too, so a copy without a suffix would replace the first product.
        if (copy > 0) name += u" №%1"_s.arg(copy);
        MirrorProductRow row = productRow(name, name);
        row.kind = isService ? u"service"_s : u"good"_s;
        row.sku = u"A-%1"_s.arg(number);
        row.categoryId = QString::fromUtf8(category.name);
        row.unit = QString::fromUtf8(category.unit);
        row.priceAmount = product.price;
        // Every third number has no cost. The others cost 61 to 104 percent of the price, so a
        // loss can occur: 100001 leaves 11 when divided by 45 and costs 71 percent, or 7100 for a
        // price of 10000.
        if (number % 3) row.costAmount = product.price * (60 + number % 45) / 100;
        if (number % 4 == 0) row.supplierId = u"trade"_s;
        if (number % 5 == 0) row.tagIds = u"[\"new\"]"_s;
        if (category.tax == sample::SampleTax::vatAndCity) row.cityTaxCategoryId = u"city"_s;
        if (isService) row.durationMinutes = product.minutes;
        row.trackStock = category.sort == sample::SampleSort::goods;
        database.put(row);
        if (row.trackStock) {
            // Padded to thirteen digits: number 100001 gives 4865000100001.
            const QString code = u"48650%1"_s.arg(number, 8, 10, QChar(u'0'));
            database.put(MirrorBarcodeRow{u"code-"_s + name, name, code, {}, true});
        }
    }

    // Looks in the present list at each call, so it shows what the last save left. The id must
    // exist.
    const Product& product(const QString& id) const { return *catalog.states().products->find(id); }

    /// In both themes and in the shapes that windows have. Where no pictures are wanted it only lays them
    /// out.
    void picture(ShownStage& window, const QString& name) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        const QSize usual = window.stage.size();
        for (const QSize size : {QSize(1366, 768), QSize(1024, 768), QSize(600, 960)}) {
            for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
                window.theme.choose(mode);
                window.stage.resize(size);
                settle();
                if (folder.isEmpty()) continue;
                QDir().mkpath(folder);
                const QString theme = mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s;
                window.stage.grab().save(u"%1/%2-%3-%4.png"_s.arg(folder, name, theme).arg(size.width()));
            }
        }
        window.theme.choose(ThemeModeChoice::light);
        window.stage.resize(usual);
        settle();
    }

  private:
    Task<ClassificationRows> readCodes() {
        co_return readClassificationRows(database, *host.answer(CatalogProductsQuery{}));
    }
    TillModule played() {
        // Coroutines as static functions with parameters: a coroutine keeps its parameters, but
        // not what a lambda captured, which could be gone when the task runs.
        struct Print {
            static Task<PrintAnswer> run(std::vector<LabelJob>* jobs, LabelJob job) {
                jobs->push_back(job);
                co_return std::nullopt;
            }
        };
        struct Sync {
            static Task<SyncPushRunResult> push(QStringList* synced) {
                *synced << u"push"_s;
                co_return SyncPushRunResult();
            }
            static Task<SyncPullResult> pull(QStringList* synced) {
                *synced << u"pull"_s;
                co_return SyncPullResult();
            }
        };
        // A handler that gives out something to be watched returns auto&, so that the page watches
        // the fixture's own object. Others give a value taken at the time of the question, such as
        // paysVat.
        return {.id = u"printing"_s,
                .handlers = {
                    answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                    answers<OpenMenuRefusalQuery>([](auto&) { return QString(); }),
                    answers<PaysVatQuery>([this](auto&) { return paysVat; }),
                    answers<CurrentActorQuery>([](auto&) { return CurrentActor{}; }),
                    answers<ClassificationChangesQuery>([this](auto&) -> auto& { return codes; }),
                    carriesOut<ReadClassificationRowsCommand>(
                        [this](ReadClassificationRowsCommand) { return readCodes(); }),
                    answers<ItemClassificationQuery>(
                        [this](auto& item) { return readItemClassification(database, item); }),
                    answers<FiscalReferenceDataQuery>([this](auto&) -> auto& { return reference; }),
                    answers<FiscalTerminalSettingsQuery>([this](auto&) -> auto& { return filing; }),
                    writes<OpenMenuChange>([this](auto& open) { opened << open.id; }),
                    answers<LabelPrinterQuery>([this](auto&) -> auto& { return labelPrinter; }),
                    carriesOut<PushNowCommand>([this](PushNowCommand) { return Sync::push(&synced); }),
                    carriesOut<SyncPullCommand>([this](SyncPullCommand) { return Sync::pull(&synced); }),
                    carriesOut<PrintLabelsCommand>(
                        [this](PrintLabelsCommand print) { return Print::run(&printed, print.job); }),
                }};
    }
};

/// As a person does: QTest knows Latin letters only.
inline void type(ShownStage& window, const QString& key, const QString& text) {
    // A failed ASSERT leaves this function and not the test, which goes on and is marked as
    // failed.
    const Spot spot = window.spot(key);
    ASSERT_TRUE(spot) << key.toStdString();
    auto* field = dynamic_cast<KitTextField*>(spot.widget);
    ASSERT_TRUE(field) << key.toStdString();
    field->input()->setFocus();
    field->input()->selectAll();
    // The whole text comes as one key press without a key code and replaces the selection. Empty
    // text would type nothing, so Delete is sent to clear it.
    QKeyEvent event(QEvent::KeyPress, text.isEmpty() ? Qt::Key_Delete : 0, {}, text);
    QCoreApplication::sendEvent(field->input(), &event);
    settle();
}
inline QString textOf(ShownStage& window, const QString& key) {
    const Spot spot = window.spot(key);
    // An ASSERT can't stand in a function that returns a value, so a missing field shows as a text
    // that names its key and fits no expectation.
    const auto* field = dynamic_cast<KitTextField*>(spot.widget);
    return field ? field->text() : u"no field "_s + key;
}

}  // namespace zeq

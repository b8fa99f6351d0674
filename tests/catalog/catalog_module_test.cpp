/*
 * Drives the catalogue module through its host, as its users do, with a database and a server that
 * the tests control. The fixture starts the module together with a small auth module that answers
 * from the fixture's own fields, so a test changes who is signed in by setting staff. Most results
 * are checked twice: in the local rows, and in the writes that wait in the queue for the server. A
 * refused or pointless change must leave both as they were.
 */
#include "app/catalog/catalog_module.h"

#include <gmock/gmock.h>

#include "app/catalog/new_item_tax.h"
#include "app/catalog/product_reader.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

using testing::ElementsAre;

// The order of the members counts: the module is built from the database, host and client of
// office, so office comes first.
class CatalogModuleTest : public testing::Test {
  protected:
    Office office;
    Database& database = office.database;
    CatalogModule module{database, office.host, office.client()};
    Host& host = office.host;
    // Begins with somebody who may change the catalogue. It can be watched, and that is how costs
    // that were put off get saved as soon as a test sets somebody with the right.
    Observable<std::optional<StaffAccess>> staff{StaffAccess{.permissions = {u"catalog.write"_s}}};

    std::optional<bool> paysVat;

    CatalogModuleTest() {
        std::vector<TillModule> modules = module.modules();
        // The written auto& hands out the observable itself. Without it the lambda would return a
        // copy, which hears nothing of what a test sets later.
        modules.push_back({.id = u"auth"_s,
                           .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                                        answers<PaysVatQuery>([this](auto&) { return paysVat; })}});
        host.start(std::move(modules));
    }

    // Without these rows quickAdd ends with notSaved, so a test that expects a product calls this
    // first.
    void addTaxes() {
        for (const auto& [id, code] : {std::pair(u"vat"_s, u"vat"_s), {u"exempt"_s, u"EXEMPT"_s}}) {
            database.put(MirrorTaxCategoryRow{id, code, id, {}, true});
            database.put(taxRuleRow(id, 1, 10));
        }
    }
    /// Products that cost 100, named by their ids.
    void addProducts(const QStringList& ids) {
        addTaxes();
        for (const QString& id : ids) {
            MirrorProductRow row = productRow(id, id);
            row.costAmount = 100;
            // Only the product with this id gets a second tax category. Its cost then can't be
            // changed.
            if (id == u"two taxes") row.cityTaxCategoryId = u"exempt"_s;
            database.put(row);
        }
    }
    /// Whoever takes goods in may not change what they cost. Gives who may.
    StaffAccess signInStorekeeper() {
        // Settled while the first person is still signed in, so what the event sets off is done
        // before the storekeeper comes.
        host.publish(WindowShownEvent{});
        settle();
        const StaffAccess owner = **staff;
        staff.set(StaffAccess{.staffId = u"bat"_s});
        return owner;
    }
    std::variant<Product, QuickAddError> quickAdd(const QuickAddProductCommand& command) {
        return waitFor(host.carryOut(command));
    }
};

// A command that lacks nothing but the taxes in the database. Tests spoil or change single fields
// of it. The price is text as somebody types it, with a space between the thousands.
QuickAddProductCommand milk() {
    return {{}, u"Сүү"_s, u"865"_s, u""_s, u"3 200"_s};
}

TEST_F(CatalogModuleTest, QuickAddMakesACountedGoodWithItsCategory) {
    addTaxes();
    database.put(MirrorProductCategoryRow{u"old"_s, {}, u"цагаан идээ"_s});
    database.put(MirrorProductCategoryRow{u"dairy"_s, {}, u"Цагаан Идээ"_s, {}, 1, true});
    QuickAddProductCommand command = milk();
    // Without the outer spaces and without regard to case this is the name of both rows above. The
    // one marked true is taken, and no third is made.
    command.newCategoryName = u" ЦАГААН ИДЭЭ "_s;
    // No such tax category exists, so the product gets vat.
    command.taxCategoryId = u"gone"_s;
    const auto product = std::get<Product>(quickAdd(command));
    EXPECT_EQ(product.categoryId, u"dairy"_s);
    EXPECT_THAT(product.taxCategoryIds, ElementsAre(u"vat"_s));
    EXPECT_TRUE(product.trackStock);
    EXPECT_EQ(host.answer(CatalogProductsQuery{})->withCode(u"865"_s).size(), 1u);

    // Another barcode, because the first product already has 865.
    command.barcode = u"866"_s;
    command.newCategoryName = u"Шинэ"_s;
    const auto other = std::get<Product>(quickAdd(command));
    const auto& categories = *host.answer(CatalogCategoriesQuery{});
    EXPECT_EQ(categories.back().id, other.categoryId);
    // A new category goes to the end: the highest place so far is 1, so it gets 2.
    EXPECT_EQ(categories.back().sortOrder, 2);
}

// The mistakes pile up in one command, which shows their order: with a blank name and a bad price
// at once, the name is reported.
TEST_F(CatalogModuleTest, QuickAddTellsWhatIsWrongAndLeavesNothingBehind) {
    QuickAddProductCommand command = milk();
    command.newCategoryName = u"Шинэ"_s;
    EXPECT_EQ(std::get<QuickAddError>(quickAdd(command)), QuickAddError::notSaved) << "no taxes yet";
    addTaxes();
    command.price = u"үнэгүй"_s;
    EXPECT_EQ(std::get<QuickAddError>(quickAdd(command)), QuickAddError::invalidPrice);
    command.name = u" "_s;
    EXPECT_EQ(std::get<QuickAddError>(quickAdd(command)), QuickAddError::requiredName);
    // The first try came as far as saving and also named a new category. That category must not
    // stay behind without its product.
    EXPECT_TRUE(host.answer(CatalogCategoriesQuery{})->empty());
    EXPECT_TRUE(office.queued().empty());
}

// Reading isn't enough for any of the three ways in. The lack of the right is thrown as a Failure
// and not given back as a QuickAddError.
TEST_F(CatalogModuleTest, OnlyWhoMayChangesTheCatalogue) {
    addTaxes();
    staff.set(StaffAccess{.permissions = {u"catalog.read"_s}});
    EXPECT_THROW(quickAdd(milk()), Failure);
    EXPECT_THROW(module.saveTag({{}, u"Шинэ"_s}), Failure);
    EXPECT_THROW(module.writer(), Failure);
    EXPECT_TRUE(office.queued().empty());
}

TEST_F(CatalogModuleTest, NewCostsPassOverWhatCannotBeChanged) {
    addProducts({u"changed"_s, u"same"_s, u"negative"_s, u"two taxes"_s, u"other"_s});
    const UpdateProductCostsChange change{{},
                                          {{u"changed"_s, Tugriks(250)},
                                           {u"same"_s, Tugriks(100)},
                                           {u"negative"_s, Tugriks(-1)},
                                           {u"two taxes"_s, Tugriks(250)}}};
    // Of the four costs one is written: 100 is what the product costs already, -1 is no cost, and
    // the product with two taxes can't be changed. The fifth product isn't in the list at all.
    EXPECT_EQ(host.write(change), 1);
    EXPECT_EQ(office.queued().size(), 1u);
    EXPECT_EQ(readProduct(database, u"changed"_s)->cost, Tugriks(250));
    EXPECT_EQ(readProduct(database, u"two taxes"_s)->cost, Tugriks(100));
}

TEST_F(CatalogModuleTest, TheCostsOfAStorekeepersDeliveryWaitForWhoMayChangeThem) {
    addProducts({u"milk"_s, u"bread"_s});
    const StaffAccess owner = signInStorekeeper();
    // Nothing is changed yet, so the count is 0, but the costs are remembered until somebody with
    // the right signs in.
    EXPECT_EQ(
        host.write(UpdateProductCostsChange{{}, {{u"milk"_s, Tugriks(250)}, {u"bread"_s, Tugriks(300)}}}), 0);
    EXPECT_TRUE(office.queued().empty());
    // Somebody has taken in newer bread meanwhile.
    MirrorProductRow bread = *database.find<MirrorProductRow>(u"bread"_s);
    // The bread cost 100 when the delivery's 300 was put off. Now it costs 400, so the 300 is out
    // of date and is dropped. Only the milk goes out, as the single write in the queue.
    bread.costAmount = 400;
    database.put(bread);
    staff.set(owner);
    EXPECT_EQ(office.queued().size(), 1u);
    EXPECT_EQ(readProduct(database, u"milk"_s)->cost, Tugriks(250));
    EXPECT_EQ(readProduct(database, u"bread"_s)->cost, Tugriks(400));
}

TEST_F(CatalogModuleTest, TheLastOfAStorekeepersDeliveriesGivesTheCost) {
    addProducts({u"milk"_s});
    const StaffAccess owner = signInStorekeeper();
    // Dearer once, then as before.
    for (const int cost : {250, 100})
        host.write(UpdateProductCostsChange{{}, {{u"milk"_s, Tugriks(cost)}}});
    staff.set(owner);
    EXPECT_EQ(readProduct(database, u"milk"_s)->cost, Tugriks(100));
    EXPECT_TRUE(office.queued().empty());
}

TEST_F(CatalogModuleTest, WhoWatchesHearsOfASoldOutDish) {
    const auto& paused = host.answer(PausedItemsQuery{{}, u"b"_s});
    int changes = 0;
    // Has to be held in a variable: the watching ends with this object.
    const Watch watch = paused.watch([&] { ++changes; });
    for (const bool isPaused : {true, false}) {
        host.write(PauseItemChange{{}, u"b"_s, u"soup"_s, isPaused, u"bold"_s});
        // Watchers are told later and not within the write, so the test lets the waiting work run
        // first. Each of the two writes then counts as one change.
        settle();
        EXPECT_EQ(paused->contains(u"soup"_s), isPaused);
    }
    EXPECT_EQ(changes, 2);
}

// Each odd answer has to give an empty suggestion and no error: a code that is too short with a
// number sent as text, a list in place of the object, and nothing at all.
TEST_F(CatalogModuleTest, ASuggestionThatMakesNoSenseIsNone) {
    const std::pair<const char*, ClassificationSuggestion> cases[] = {
        {R"({"suggestion":{"classification_code":"2211100","items":5,"barcoded_items":3}})",
         {u"2211100"_s, 5, 3}},
        {R"({"suggestion":{"classification_code":"22111","items":"5"}})", {}},
        {R"({"suggestion":[]})", {}},
        {R"({})", {}},
    };
    for (const auto& [text, suggestion] : cases) {
        office.http.setAnswer([&](const HttpCall&) { return ScriptedHttp::json(200, text); });
        // The slash in the id has to go out as %2F, or the server would read it as one more step
        // of the path.
        EXPECT_EQ(waitFor(host.carryOut(SuggestClassificationCommand{{}, u"a/b"_s})), suggestion) << text;
    }
    // Nobody has signed in at the server: it reads for the member of staff.
    EXPECT_THAT(office.http.calls().back().body.toStdString(),
                testing::HasSubstr("/catalog/categories/a%2Fb/classification-suggestion"));
}

}  // namespace
}  // namespace zeq

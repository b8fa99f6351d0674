/*
 * Two people change the same records at two tills before either hears of the other, and the tests
 * check what the tills and the played server hold afterwards. Many go through tryEachPair, which
 * takes an EditedRecord, plays its field edits against each other and compares the stored rows
 * with a merge worked out by withBoth. Others use lambdas of their own for lists, whole sets,
 * refusals, power cuts and records deleted meanwhile. Where everything should have gone through,
 * expectNothingStands looks for operations that are left in either outbox.
 */
#include <gtest/gtest.h>

#include "app/admin/branch_office.h"
#include "app/admin/branch_reader.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/database/mirrors.h"
#include "app/database/stored_row.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/branch_setup.h"
#include "app/inventory/inventory_module.h"
#include "app/kitchen/kitchen_module.h"
#include "app/members/members_module.h"
#include "app/sale/order_edits.h"
#include "app/server/outbox_probes.h"
#include "app/server/till_access.h"
#include "app/sync/swept_changes.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Changes one field of the record. `by` tells the two people apart.
using FieldEdit = std::function<void(Till& till, int by)>;

// The edits find their record by themselves, with the id they were built with; kind and id here
// serve rowIn, so they have to name the same record.
struct EditedRecord {
    /// As mirrors name it.
    QString kind;
    QString id;
    std::vector<FieldEdit> fields;
};

QString textBy(int by) {
    return u"Шинэ %1"_s.arg(by);
}

/// Two managers with a till each, who change the same records between two pulls.
class TwoEditors : public testing::Test {
  protected:
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7};
    PlayedTill& first = *business.tills()[0];
    PlayedTill& second = *business.tills()[1];
    const QString cola = sampleId(u"product-Кола 0.5 л"_s);

    void SetUp() override {
        first.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        second.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    }

    // Reads the till's stored copy with all its columns, so the comparison also catches a column
    // that no field edit was meant to touch. Gives an empty Json when the till has no such row.
    static Json rowIn(PlayedTill& till, const EditedRecord& record) {
        return storedRow(till.database(), mirrorTableFor(record.kind), record.id).value_or(Json());
    }
    /// What the record must be when both have changed it: where both mean one field, as the later one wrote
    /// it.
    static Json withBoth(Json row, const Json& first, const Json& second) {
        // Takes over the columns in which either row differs from before, the second one's last.
        // With a price of 1000 before, 1001 in the first row and 1002 in the second, 1002 comes
        // out; a name changed in the first row alone stays changed, because the second row's old
        // name equals before. before is const, so its row must have each column that the others
        // have.
        const Json before = row;
        for (const Json* changed : {&first, &second}) {
            for (const auto& [column, value] : changed->items())
                if (value != before[column]) row[column] = value;
        }
        return row;
    }
    /// The played server keeps an empty text where the sample had none.
    static Json content(Json row) {
        // The expected row is put together before the synchronise, so the columns that change with
        // a server's write are left out on both sides.
        for (const char* own : {"version", "generation", "server_updated_at"})
            row.erase(own);
        for (Json& value : row)
            if (value == "") value = nullptr;
        return row;
    }

    // Plays each field of the first till against each field of the second, also a field against
    // itself: five edits make 25 rounds on the same record. A round relies on the synchronise of
    // the one before, as the old row is read at the first till alone.
    void tryEachPair(const EditedRecord& record) {
        // The first write of a record also fills in what the sample left out.
        record.fields[0](first.till(), 0);
        business.synchronise();
        for (size_t one = 0; one < record.fields.size(); ++one) {
            for (size_t other = 0; other < record.fields.size(); ++other) {
                SCOPED_TRACE(record.kind.toStdString() + ' ' + std::to_string(one) + '/' +
                             std::to_string(other));
                const Json before = rowIn(first, record);
                // The numbers tell rounds and people apart: with one = 2 and other = 1 the first
                // till writes 121 and the second 122.
                record.fields[one](first.till(), int(1 + 10 * one + 100 * other));
                record.fields[other](second.till(), int(2 + 10 * one + 100 * other));
                // Has to be worked out before the synchronise, while each till's row shows its own
                // change and not yet the other's.
                const Json expected = content(withBoth(before, rowIn(first, record), rowIn(second, record)));
                business.synchronise();
                EXPECT_EQ(content(rowIn(first, record)), expected);
                EXPECT_EQ(content(rowIn(second, record)), expected);
                expectNothingStands();
            }
        }
    }
    /// The second one takes cola in for 950 each.
    void takeColaIn() {
        const GoodsReceipt delivery{.storageId = sampleId(u"storage-peace"_s),
                                    .lines = {{cola, Thousandths(10'000), Tugriks(950)}},
                                    .receivedAt = now()};
        ASSERT_TRUE(std::holds_alternative<ReceivedGoods>(second->inventory().receiveGoods(delivery)));
    }
    // Saves the whole product as the till knows it, with another price; what is stale in the rest
    // must not win over the other till's changes.
    static void setPrice(PlayedTill& till, const QString& id, Tugriks price) {
        Product product = till.product(id);
        product.price = price;
        till->catalog().products().save(product);
    }
    // Demands that nothing in either outbox is refused or waiting and that queued_changes is
    // empty. If a till has fresh changes, ten seconds pass first. group_concat over no rows is
    // null, hence nullopt; otherwise the failure shows state, reason and payload of what is left.
    // The reason is wrapped in COALESCE because joining a null would make the whole entry null,
    // and group_concat would pass over it.
    void expectNothingStands() {
        const auto isWatched = [](const auto& till) { return hasFreshChanges(till->database()); };
        if (std::ranges::any_of(business.tills(), isWatched)) business.pass(10s);
        for (const auto& till : business.tills()) {
            EXPECT_EQ(
                till->database().value<QString>(
                    "SELECT group_concat(state || ' ' || COALESCE(reason_code, '') || ' ' || payload) FROM "
                    "outbox_records WHERE state NOT IN ('accepted', 'duplicate')"),
                std::nullopt)
                << till->number();
            EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM queued_changes"), 0);
        }
    }
};

// The id must be there, as the end isn't checked. Returns a copy, which the edits change freely
// before they save it.
template <class Records>
auto find(const Records& records, const QString& id) {
    return *std::ranges::find_if(records, [&](const auto& record) { return record.id == id; });
}

/// Each of `changes` takes the record and who changes it; `read` gives it, `save` keeps it.
template <class Read, class Save, class... Change>
std::vector<FieldEdit> edits(Read read, Save save, Change... changes) {
    // Expands to one FieldEdit for each change, all with copies of the same read and save. The
    // record is read when the edit runs, so it holds what that till knows then.
    return {FieldEdit([=](Till& till, int by) {
        auto record = read(till);
        changes(record, by);
        save(till, record);
    })...};
}

// The same as edits for a single change of a product. It works on the Till and not on the
// PlayedTill, hence the query instead of PlayedTill::product.
template <class Change>
FieldEdit ofProduct(const QString& id, Change change) {
    return [=](Till& till, int by) {
        Product product = find(*till.host().answer(CatalogProductsQuery{}), id);
        change(product, by);
        till.catalog().products().save(product);
    };
}

TEST_F(TwoEditors, BothChangesOfAProductStay) {
    const QString id = sampleId(u"product-Латте"_s);
    tryEachPair(
        {u"product"_s,
         id,
         {ofProduct(id, [](Product& product, int by) { product.name = textBy(by); }),
          ofProduct(id, [](Product& product, int by) { product.price = Tugriks(1000 + by); }),
          ofProduct(id, [](Product& product, int by) { product.cost = Tugriks(500 + by); }),
          [id](Till& till, int by) {
              // The two classification edits go through a call of their own and name one part
              // each. by 121 gives 10 + 31, so 6340041; the code keeps seven digits whatever by
              // is.
              till.catalog().products().setClassification(id, {.code = u"63400%1"_s.arg(10 + by % 90)});
          },
          [id](Till& till, int by) {
              till.catalog().products().setClassification(id, {.taxProductCode = QString::number(by)});
          }}});
}

TEST_F(TwoEditors, WhatEitherPutsIntoAListOrTakesOutHolds) {
    const QString id = sampleId(u"product-Латте"_s);
    // Sorted, because the tills may hold the same codes in different orders.
    const auto codes = [&](PlayedTill& till) {
        QStringList list = find(*till->host().answer(CatalogProductsQuery{}), id).barcodes;
        list.sort();
        return list.join(u' ');
    };
    const auto add = [](const char16_t* code) {
        return [=](Product& product, int) { product.barcodes << QString::fromUtf16(code); };
    };
    ofProduct(id, add(u"4870001"))(first.till(), 1);
    ofProduct(id, add(u"4870002"))(second.till(), 2);
    business.synchronise();
    const QString both = codes(first);
    EXPECT_TRUE(both.contains(u"4870001") && both.contains(u"4870002")) << both.toStdString();
    EXPECT_EQ(codes(second), both);

    // One takes a code out while the other brings one and a price.
    ofProduct(id, [](Product& product, int) { product.barcodes.removeAll(u"4870001"_s); })(first.till(), 1);
    // This till hasn't heard of the removal, so the list it saves still has 4870001 in it. What
    // counts is the difference to what it knew: 4870003 and the price.
    ofProduct(id, [&](Product& product, int) {
        product.barcodes << u"4870003"_s;
        product.price = Tugriks(7777);
    })(second.till(), 2);
    business.synchronise();
    EXPECT_EQ(codes(first), codes(second));
    EXPECT_FALSE(codes(first).contains(u"4870001"));
    EXPECT_TRUE(codes(first).contains(u"4870003"));
    EXPECT_EQ(first.product(id).price, Tugriks(7777));
    expectNothingStands();
}

/// The server gives codes ids of its own, and tells a till only what there is by now.
TEST_F(TwoEditors, ACodeThatSomebodyTookOutSoonIsNowhere) {
    const QString id = sampleId(u"product-Латте"_s);
    ofProduct(id, [](Product& product, int) { product.barcodes << u"4870010"_s; })(first.till(), 1);
    business.finish(first->host().carryOut(PushNowCommand()));
    // Goes down after the push and before a pull, so the first till knows the code as it made it
    // itself.
    first.line().state = PlayedLine::down;
    business.finish(second->host().carryOut(SyncPullCommand()));
    // The removal comes some time after the arrival, so that it is taken as meant;
    // AStationThatBothGaveIsTakenAwayEverywhere waits for the same reason.
    business.pass(15s);
    ofProduct(id, [](Product& product, int) { product.barcodes.removeAll(u"4870010"_s); })(second.till(), 2);
    business.finish(second->host().carryOut(PushNowCommand()));
    business.synchronise();
    EXPECT_EQ(first.product(id).barcodes, second.product(id).barcodes);
    EXPECT_FALSE(first.product(id).barcodes.contains(u"4870010"_s));
    expectNothingStands();
}

// The second till's removal waits behind a dead line while the first till takes the code from one
// product and gives it to another. When the removal is sent at last it must concern the first
// product alone, though the code is by then in use elsewhere.
TEST_F(TwoEditors, ACodeThatWentToAnotherProductIsTakenOutOfTheFirstOnly) {
    const QString id = sampleId(u"product-Латте"_s), other = sampleId(u"product-Американо"_s);
    const auto add = [](Product& product, int) { product.barcodes << u"4870011"_s; };
    const auto takeOut = [](Product& product, int) { product.barcodes.removeAll(u"4870011"_s); };
    ofProduct(id, add)(first.till(), 1);
    business.synchronise();
    second.line().state = PlayedLine::down;
    ofProduct(id, takeOut)(second.till(), 2);
    ofProduct(id, takeOut)(first.till(), 1);
    ofProduct(other, add)(first.till(), 1);
    business.finish(first->host().carryOut(PushNowCommand()));
    second.line().state = PlayedLine::up;
    business.finish(second->host().carryOut(SyncPullCommand()));
    EXPECT_TRUE(second.product(other).barcodes.contains(u"4870011"_s));
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        EXPECT_TRUE(till->product(other).barcodes.contains(u"4870011"_s));
        EXPECT_FALSE(till->product(id).barcodes.contains(u"4870011"_s));
    }
    expectNothingStands();
}

// The code belongs to the other product by the time the second till's changes arrive, so it can't
// have it. The prices saved along with it and after it must not be lost for that: 7777 and then
// 8888 are written, and 8888 has to be at both tills.
TEST_F(TwoEditors, ACodeThatAnotherTillTookFirstCostsNoPrice) {
    const QString id = sampleId(u"product-Латте"_s), other = sampleId(u"product-Американо"_s);
    ofProduct(other, [](Product& product, int) { product.barcodes << u"4870009"_s; })(first.till(), 1);
    business.finish(first->host().carryOut(PushNowCommand()));
    ofProduct(id, [](Product& product, int) {
        product.barcodes << u"4870009"_s;
        product.price = Tugriks(7777);
    })(second.till(), 2);
    // Before the server has said anything to it.
    ofProduct(id, [](Product& product, int) { product.price = Tugriks(8888); })(second.till(), 2);
    business.synchronise();
    EXPECT_EQ(first.product(id).price, Tugriks(8888));
    EXPECT_EQ(second.product(id).price, Tugriks(8888));
    EXPECT_FALSE(second.product(id).barcodes.contains(u"4870009"_s));
}

TEST_F(TwoEditors, BothChangesOfACategoryStay) {
    const QString id = sampleId(u"category-Кофе"_s);
    EditedRecord record{
        u"product_category"_s, id,
        edits([=](Till& till) { return find(*till.host().answer(CatalogCategoriesQuery{}), id); },
              [](Till& till, const ProductCategory& category) { till.catalog().writer().save(category); },
              [](ProductCategory& category, int by) { category.name = textBy(by); },
              [](ProductCategory& category, int by) { category.description = textBy(by); })};
    record.fields.push_back([=](Till& till, int by) {
        till.catalog().writer().setCategoryClassification(id, u"63%1"_s.arg(by));
    });
    tryEachPair(record);
}

TEST_F(TwoEditors, BothChangesOfADiscountStay) {
    // Made at one till and synchronised, because both must have the rule before they can edit it.
    const QString id = first->catalog().writer().save(DiscountRule{.name = u"Хямдрал"_s, .value = 500}).id;
    business.synchronise();
    tryEachPair({u"discount_rule"_s, id,
                 edits([=](Till& till) { return find(*till.catalog().states().discountRules, id); },
                       [](Till& till, const DiscountRule& rule) { till.catalog().writer().save(rule); },
                       [](DiscountRule& rule, int by) { rule.name = textBy(by); },
                       [](DiscountRule& rule, int by) { rule.endsOn = QDate(2026, 6, 1).addDays(by); },
                       [](DiscountRule& rule, int by) { rule.value = 100 + by; })});
}

// The second deletion meets something that is already gone. It has to be settled as accepted or
// duplicate, which is what expectNothingStands lets pass, and must not come up as a refusal.
TEST_F(TwoEditors, WhatBothDeleteIsGone) {
    const QString rule = first->catalog().writer().save(DiscountRule{.name = u"Хямдрал"_s, .value = 500}).id;
    const QString tag = first->catalog().writer().save(Tag{.name = u"Шошго"_s}).id;
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        (*till)->catalog().writer().deleteDiscountRule(rule);
        (*till)->catalog().writer().deleteTag(tag);
    }
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        EXPECT_EQ(
            std::ranges::count((*till)->catalog().states().discountRules.value(), rule, &DiscountRule::id),
            0);
        EXPECT_EQ(std::ranges::count((*till)->catalog().states().tags.value(), tag, &Tag::id), 0);
    }
    expectNothingStands();
}

TEST_F(TwoEditors, BothChangesOfPeopleAndTheirRolesStay) {
    const QString id = sampleId(u"staff-cashier"_s);
    tryEachPair({u"staff"_s, id,
                 edits([=](Till& till) { return find(*till.staff().staff(), id); },
                       [this](Till& till, const StaffMember& member) {
                           EXPECT_EQ(business.finish(till.staff().save({.member = member})), std::nullopt);
                       },
                       [](StaffMember& member, int by) { member.displayName = textBy(by); },
                       [](StaffMember& member, int by) { member.phone = QString::number(99000000 + by); },
                       [](StaffMember& member, int by) { member.jobTitle = textBy(by); })});

    Role role{.name = u"Туслах"_s, .permissions = {u"menu.sell"_s, u"sales.write"_s}};
    EXPECT_EQ(first->roles().save(role), std::nullopt);
    business.synchronise();
    const auto& roles = *first->roles().roles();
    // Found by name now and by id from here on, because the second till renames the role.
    const QString roleId = std::ranges::find(roles, role.name, &Role::name)->id;
    const auto edit = [&](PlayedTill& till, auto change) {
        Role present = find(*till->roles().roles(), roleId);
        change(present);
        EXPECT_EQ(till->roles().save(present), std::nullopt);
    };
    // Both tills start from menu.sell and sales.write. One adds menu.stock; the other, which
    // doesn't know of it, drops sales.write and adds menu.reports. Rights are merged one by one,
    // so menu.sell, menu.stock and menu.reports must remain.
    edit(first, [](Role& present) { present.permissions.insert(u"menu.stock"_s); });
    edit(second, [](Role& present) {
        present.name = u"Шинэ туслах"_s;
        present.permissions.erase(u"sales.write"_s);
        present.permissions.insert(u"menu.reports"_s);
    });
    business.synchronise();
    for (const auto& till : business.tills()) {
        const Role present = find(*till->till().roles().roles(), roleId);
        EXPECT_EQ(present.name, u"Шинэ туслах"_s);
        EXPECT_EQ(present.permissions, (std::set{u"menu.sell"_s, u"menu.stock"_s, u"menu.reports"_s}));
    }
    expectNothingStands();
}

TEST_F(TwoEditors, BothChangesOfABranchAndItsRulesStay) {
    const QString id = first->host().answer(CurrentBranchQuery{})->id;
    EditedRecord branch{
        u"branch"_s, id,
        edits([=](Till& till) { return find(readBranches(till.database()), id); },
              [](Till& till, const Branch& each) { EXPECT_EQ(till.branches().save(each), std::nullopt); },
              [](Branch& each, int by) { each.name = textBy(by); },
              [](Branch& each, int by) { each.phone = QString::number(77000000 + by); })};
    // The number is saved through the branch's fiscal settings and not through save. It is padded
    // to three digits: 1 becomes 001, and the largest here, 222, still fits.
    branch.fields.push_back([=](Till& till, int by) {
        auto settings = till.host().answer(MerchantSettingsQuery{{}, id});
        settings.branchNo = u"%1"_s.arg(by, 3, 10, QChar(u'0'));
        till.host().write(SaveBranchFiscalChange{{}, id, settings});
    });
    tryEachPair(branch);

    // The branch has had the business's rules until now.
    const auto rules = [=](PlayedTill& till) { return *till->host().answer(BranchPoliciesQuery{{}, id}); };
    // The first round gives the branch rules of its own from two sides at once, the second changes
    // rules that are there. The values grow with the round, so neither round passes on what the
    // one before left.
    for (int round = 1; round <= 2; ++round) {
        BranchPolicies one = rules(first), other = rules(second);
        one.maxManualDiscount = BasisPoints(1000 + round);
        other.serviceCharge = BasisPoints(100 * round);
        first->branches().savePolicies(one, {});
        second->branches().savePolicies(other, {});
        business.synchronise();
        for (const auto& till : business.tills()) {
            EXPECT_EQ(rules(*till).maxManualDiscount, one.maxManualDiscount) << round;
            EXPECT_EQ(rules(*till).serviceCharge, other.serviceCharge) << round;
        }
        expectNothingStands();
    }
}

TEST_F(TwoEditors, BothChangesOfPlacesAndSuppliersStay) {
    const QString storage = first->host().answer(StoragesQuery{})->front().id;
    tryEachPair({u"storage"_s, storage,
                 edits([=](Till& till) { return find(*till.host().answer(StoragesQuery{}), storage); },
                       [](Till& till, Storage each) {
                           EXPECT_EQ(till.inventory().places().save(each), std::nullopt);
                       },
                       [](Storage& each, int by) { each.name = textBy(by); },
                       [](Storage& each, int by) { each.code = u"A%1"_s.arg(by); })});
    const QString supplier = first->host().answer(SuppliersQuery{})->front().id;
    tryEachPair({u"supplier"_s, supplier,
                 edits([=](Till& till) { return find(*till.host().answer(SuppliersQuery{}), supplier); },
                       [](Till& till, Supplier each) {
                           EXPECT_EQ(till.inventory().places().save(each), std::nullopt);
                       },
                       [](Supplier& each, int by) { each.name = textBy(by); },
                       [](Supplier& each, int by) { each.phone = QString::number(88000000 + by); })});
}

// Seats stay between 2 and 41 and the colour keeps six digits: by 121 gives 3 seats and #000041,
// 122 gives 4 seats and #000042. So the two people never write the same value in one round.
TEST_F(TwoEditors, BothChangesOfTablesAndBookablePeopleStay) {
    const QString table = sampleId(u"table-1"_s);
    tryEachPair({u"dining_table"_s, table,
                 edits([=](Till& till) { return find(*till.tables().open().tables(), table); },
                       [](Till& till, const DiningTable& each) {
                           EXPECT_EQ(till.tables().store().save(each), std::nullopt);
                       },
                       [](DiningTable& each, int by) { each.name = textBy(by); },
                       [](DiningTable& each, int by) { each.seats = 2 + by % 40; },
                       [](DiningTable& each, int by) { each.x = by; })});
    const QString room = sampleId(u"resource-meeting"_s);
    tryEachPair({u"booking_resource"_s, room,
                 edits([=](Till& till) { return find(*till.bookings().resources(), room); },
                       [](Till& till, const BookingResource& each) {
                           EXPECT_EQ(till.bookings().saveResource(each), std::nullopt);
                       },
                       [](BookingResource& each, int by) { each.name = textBy(by); },
                       [](BookingResource& each, int by) { each.color = u"#0000%1"_s.arg(10 + by % 90); })});
}

/// The till is locked while the form waits for the server's word.
TEST_F(TwoEditors, AGuestWhoseTableIsTakenIsNamedThoughTheFormHasGone) {
    Reservation wish{.tableId = sampleId(u"table-4"_s),
                     .guestName = u"Болд"_s,
                     .phone = u"99112233"_s,
                     .startsAt = now() + 8h,
                     .partySize = 2};
    EXPECT_EQ(business.finish(first->tables().reservations().bookForSure(wish)), std::nullopt);
    wish.guestName = u"Дорж"_s;
    // The form's flow has no use for a result, so the answer of the booking is awaited and dropped
    // here.
    const auto ignore = [](Task<std::optional<Refusal>> booking) -> Task<> { co_await std::move(booking); };
    {
        // The form's flows are destroyed at the end of this block, before the server has answered.
        // Nobody is left to take the result, so the refusal has to turn up in the list of refused
        // reservations.
        Flows form;
        form.start(ignore(second->tables().reservations().bookForSure(wish)));
    }
    business.synchronise();
    ASSERT_EQ(second->tables().reservations().refused()->size(), 1u);
    EXPECT_TRUE(second->tables().reservations().refused()->front().text.startsWith(u"Дорж · 99112233"));
}

/// They tell the server by an operation of their own.
TEST_F(TwoEditors, ReservationsAreChangedByBothAndPromisedOnce) {
    const Instant evening = now() + 8h;
    const Reservation wish{.tableId = sampleId(u"table-4"_s),
                           .guestName = u"Болд"_s,
                           .phone = u"99112233"_s,
                           .startsAt = evening,
                           .partySize = 2};
    const auto book = [&](PlayedTill& till, const Reservation& reservation) {
        const auto refusal = business.finish(till->tables().reservations().bookForSure(reservation));
        return refusal ? refusal->text : QString();
    };
    EXPECT_EQ(book(first, wish), QString());
    business.synchronise();
    // Two copies of one booking, each with one field changed, so a save that overwrote the whole
    // reservation would lose either the name or the party size.
    Reservation one = first->tables().reservations().list()->front(), other = one;
    one.guestName = u"Болдбаатар"_s;
    other.partySize = 3;
    EXPECT_EQ(book(first, one), QString());
    EXPECT_EQ(book(second, other), QString());
    business.synchronise();
    for (const auto& till : business.tills()) {
        const Reservation booked = till->till().tables().reservations().list()->front();
        EXPECT_EQ(booked.guestName, u"Болдбаатар"_s);
        EXPECT_EQ(booked.partySize, 3);
    }
    expectNothingStands();

    // Both ring within seconds.
    Reservation saraa = wish, dorj = wish;
    saraa.startsAt = dorj.startsAt = evening + 3h;
    saraa.guestName = u"Сараа"_s;
    dorj.guestName = u"Дорж"_s;
    EXPECT_EQ(book(first, saraa), QString());
    EXPECT_EQ(book(second, dorj), u"Дорж: Энэ ширээ тэр цагт аль хэдийн захиалагдсан"_s);
    EXPECT_TRUE(second->tables().reservations().refused()->empty()) << "they were told already";
    // Without a line nobody can tell: later it is said, with the number to ring.
    second.line().state = PlayedLine::down;
    dorj.startsAt = evening + 3h;
    EXPECT_EQ(book(second, dorj), QString());
    business.synchronise();
    const auto& refused = *second->tables().reservations().refused();
    ASSERT_EQ(refused.size(), 1u);
    EXPECT_TRUE(refused[0].text.startsWith(u"Дорж · 99112233 · "_s)) << refused[0].text.toStdString();
}

/// The claim waited, and its guests have paid and gone: nobody may hold the table for ever.
TEST_F(TwoEditors, ATableIsFreeOnceItsGuestsHaveLeft) {
    const QString table = sampleId(u"table-4"_s);
    second->drawer().openDay(Tugriks());
    // The till leaves the table while its claim is still waiting, at first for the line and then
    // for a server that answers deferred. The late claim must not take the table after all.
    business.server().judge(u"table.claim"_s, u"deferred"_s, u"later"_s);
    second.line().state = PlayedLine::down;
    EXPECT_FALSE(second->tables().open().open(table));
    second->tables().open().leave();
    business.synchronise();
    business.synchronise();
    for (const auto& till : business.tills())
        EXPECT_FALSE(till->till().tables().open().state()->occupancyOf(table)) << till->number();
    // Who was counted sits there without an order, too.
    EXPECT_FALSE(second->tables().open().open(table, 4));
    business.synchronise();
    business.synchronise();
    EXPECT_TRUE(second->tables().open().state()->isHeldHere(table));
}

TEST_F(TwoEditors, ADishThatTheOfficeDeletesIsPaidByWhoHadIt) {
    const QString dish = sampleId(u"product-Цуйван"_s);
    ASSERT_FALSE(editOrder(first.order(), addProductToOrder, first.product(dish)));
    // Removed from the server's book directly, so no till has a part in it, and after the order
    // was begun, so the dish is in the order but no longer in the catalogue.
    business.book().remove(u"product"_s, dish);
    business.synchronise();
    EXPECT_FALSE(first->host().answer(CatalogProductsQuery{})->find(dish));
    const SaleOutcome outcome = first.sell();
    // Null unless the sale was refused; the text is read only when the expectation fails, and then
    // it is there.
    const auto* refusal = std::get_if<SaleRefusal>(&outcome);
    EXPECT_FALSE(refusal) << refusal->text.toStdString();
}

/// They replace a whole set, and name no version.
TEST_F(TwoEditors, OpeningHoursAndStationsOfBothStay) {
    // Times are minutes of the day, so 7 * 60 is seven o'clock. The whole week is saved each time,
    // and the days that aren't set here go out as the till knows them.
    const auto setDay = [](PlayedTill& till, int weekday, int opens) {
        WeeklyHours hours = *till->bookings().hours();
        hours.days[size_t(weekday)] = {opens, 20 * 60};
        EXPECT_EQ(till->bookings().saveHours(hours), std::nullopt);
    };
    const auto route = [](PlayedTill& till, const char* category, const char16_t* station) {
        auto routes = *till->kitchen().routes();
        const QString id = sampleId(QString::fromUtf8(category));
        // Takes out what the category had before, so that it goes to one station and saving the
        // same route again adds no second entry.
        std::erase_if(routes, [&](const KitchenRoute& each) { return each.categoryId == id; });
        routes.push_back({.categoryId = id, .station = QString::fromUtf16(station)});
        till->kitchen().saveRoutes(routes);
    };
    setDay(first, 0, 7 * 60);
    // Saved before the first till's day 0 has come over, so this week still has the old one; day 0
    // has to end up as the first till set it.
    setDay(second, 6, 11 * 60);
    route(first, "category-Кофе", u"Кофе");
    route(second, "category-Амттан", u"Амттан");
    business.synchronise();
    for (const auto& till : business.tills()) {
        const WeeklyHours hours = *till->till().bookings().hours();
        EXPECT_EQ(hours.days[0].opens, 7 * 60);
        EXPECT_EQ(hours.days[6].opens, 11 * 60);
        QStringList stations;
        for (const KitchenRoute& each : *till->till().kitchen().routes())
            stations << each.station;
        EXPECT_TRUE(stations.contains(u"Кофе"_s) && stations.contains(u"Амттан"_s))
            << stations.join(u' ').toStdString();
    }
    expectNothingStands();
}

/// The till has no copies of members: their list is read from the server.
TEST_F(TwoEditors, BothChangesOfMembersAndTheirTermsStay) {
    for (const auto& till : business.tills())
        business.finish(till->till().members().members().read());
    const auto& all = *first->members().members().profiles();
    ASSERT_FALSE(all.empty());
    const QString id = all.front().id;
    // The draft is filled from the list that this till has read, so the second one's still has the
    // old name. Its new phone is the one change it may make.
    const auto edit = [&](PlayedTill& till, auto change) {
        const MemberProfile present = find(*till->members().members().profiles(), id);
        MemberDraft draft{id, present.name, present.phone, present.email, present.tierId};
        change(draft);
        EXPECT_EQ(till->members().editing().save(draft, true), std::nullopt);
    };
    edit(first, [](MemberDraft& draft) { draft.name = u"Шинэ нэр"_s; });
    edit(second, [](MemberDraft& draft) { draft.phone = u"88112233"_s; });
    business.synchronise();
    business.synchronise();
    for (const auto& till : business.tills()) {
        // Read anew, since a synchronise doesn't by itself bring the members' list up to date.
        business.finish(till->till().members().members().read());
        const MemberProfile present = find(*till->till().members().members().profiles(), id);
        EXPECT_EQ(present.name, u"Шинэ нэр"_s);
        EXPECT_EQ(present.phone, u"88112233"_s);
    }

    const QString tier =
        find(*first->host().answer(MemberTiersQuery{}), first->host().answer(MemberTiersQuery{})->front().id)
            .id;
    // Turning pointsEnabled over ignores by. When both do it in one round, each starts from the
    // same value, so from on both arrive at off, and off is expected rather than on again.
    tryEachPair({u"member_tier"_s, tier,
                 edits([=](Till& till) { return find(*till.host().answer(MemberTiersQuery{}), tier); },
                       [](Till& till, const MemberTier& each) {
                           EXPECT_EQ(till.members().editing().saveTier(each), std::nullopt);
                       },
                       [](MemberTier& each, int by) { each.name = textBy(by); },
                       [](MemberTier& each, int) { each.pointsEnabled = !each.pointsEnabled; })});

    for (const auto& till : business.tills())
        business.finish(till->till().members().loanPolicy().read());
    // Both copies start from the same terms, and each changes another part: the limit in one, the
    // warning in the other.
    LoanPolicy one = **first->members().loanPolicy().policy(), other = one;
    one.defaultLimit = Tugriks(123000);
    other.warnsAtLimit = !other.warnsAtLimit;
    EXPECT_EQ(first->members().loanPolicy().save(one), QString());
    EXPECT_EQ(second->members().loanPolicy().save(other), QString());
    business.synchronise();
    business.synchronise();
    // Read from the server once more, so the check is about what it has kept from both and not
    // about what the first till saved.
    business.finish(first->members().loanPolicy().read());
    EXPECT_EQ((*first->members().loanPolicy().policy())->defaultLimit, one.defaultLimit);
    EXPECT_EQ((*first->members().loanPolicy().policy())->warnsAtLimit, other.warnsAtLimit);
    expectNothingStands();
}

/// The goods come in at one till while the other, unseen, changes what they are sold for.
TEST_F(TwoEditors, TheCostOfADeliveryArrivesAndTheNewPriceStays) {
    setPrice(first, cola, Tugriks(4321));
    // The second till hasn't heard of 4321 when it takes the goods in. The delivery may bring the
    // cost of 950 with it but not the old price.
    takeColaIn();
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        EXPECT_EQ(till->product(cola).price, Tugriks(4321));
        EXPECT_EQ(till->product(cola).cost, Tugriks(950));
    }
    expectNothingStands();
}

/// The storekeeper could change the catalogue until a moment ago, and this till hasn't heard yet.
TEST_F(TwoEditors, TheCostOfADeliveryOutlivesTheRightToChangeIt) {
    const QString cola = sampleId(u"product-Кола 0.5 л"_s);
    second->host().publish(WindowShownEvent{});
    second->lock();
    second.signIn(sampleId(u"staff-storekeeper"_s), u"3333"_s);
    const auto roles = business.book().rows(u"roles"_s);
    for (const auto& [id, role] : std::remove_cvref_t<decltype(roles)>(roles)) {
        if (role.at("code") != "storekeeper") continue;
        Json changed = role;
        // Leaves no right to write to the catalogue. It is changed in the server's book alone, so
        // the till still goes by the former rights when the delivery is taken in.
        changed["permissions"] = {"catalog.read", "inventory.read", "purchasing.write"};
        business.book().put(u"roles"_s, id, changed);
    }
    const GoodsReceipt delivery{.storageId = sampleId(u"storage-peace"_s),
                                .lines = {{cola, Thousandths(10'000), Tugriks(950)}},
                                .receivedAt = now()};
    ASSERT_TRUE(std::holds_alternative<ReceivedGoods>(second->inventory().receiveGoods(delivery)));
    business.synchronise();
    business.synchronise();
    // A refusal here would lose the cost. It may wait until the owner has signed in again, and
    // must be at both tills after that.
    EXPECT_EQ(second->sync().summary()->refused, 0);
    second->lock();
    second.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    business.synchronise();
    business.synchronise();
    for (PlayedTill* till : {&first, &second})
        EXPECT_EQ(till->product(cola).cost, Tugriks(950));
    EXPECT_EQ(second->sync().summary()->refused, 0);
}

/// Labels are printed for goods that are being taken in elsewhere.
TEST_F(TwoEditors, ADeliveryAndANewPriceLeaveTheCodesThatWereJustMade) {
    // Codes made at two tills must not come out alike, or the same label could end up on two
    // products.
    EXPECT_NE(first->catalog().ownBarcodes(), second->catalog().ownBarcodes());
    const QString latte = sampleId(u"product-Латте"_s);
    // Both products get a code here while the other till saves a price for one and a delivery for
    // the other, from copies that lack the code. The lists of codes must not be set back to those
    // copies.
    first->catalog().addBarcodes({{cola, u"2000000000015"_s}, {latte, u"2000000000022"_s}});
    setPrice(second, latte, Tugriks(4321));
    takeColaIn();
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        EXPECT_TRUE(till->product(cola).barcodes.contains(u"2000000000015"_s));
        EXPECT_TRUE(till->product(latte).barcodes.contains(u"2000000000022"_s));
        EXPECT_EQ(till->product(latte).price, Tugriks(4321));
        EXPECT_EQ(till->product(cola).cost, Tugriks(950));
    }
    expectNothingStands();
}

/// What it means is said by the kind: a percentage never becomes so many tugriks, and its server is told one
/// value.
TEST_F(TwoEditors, ADiscountsValueIsOfItsKind) {
    const auto edit = [&](PlayedTill& till, const QString& id, DiscountKind kind, qint64 value) {
        DiscountRule rule = find(*till->catalog().states().discountRules, id);
        rule.kind = kind;
        rule.value = value;
        till->catalog().writer().save(rule);
    };
    // The second time the tills change places, so the kind amount is once written by the first
    // till and once by the second.
    for (const bool kindComesLast : {false, true}) {
        SCOPED_TRACE(kindComesLast);
        const QString id =
            first->catalog().writer().save(DiscountRule{.name = u"Хямдрал"_s, .value = 500}).id;
        business.synchronise();
        edit(kindComesLast ? second : first, id, DiscountKind::amount, 5000);
        edit(kindComesLast ? first : second, id, DiscountKind::percent, 1000);
        business.synchronise();
        const Json* rule = business.book().find(u"discount_rule"_s, id);
        ASSERT_TRUE(rule);
        // Either kind may win. What counts is that the value lies in the column of that kind and
        // the other column is null, so 5000 tugriks never turn up as 5000 basis points, that is 50
        // percent.
        const bool isPercent = (*rule)["kind"] == "percent";
        EXPECT_EQ((*rule)["percent_bp"].is_null(), !isPercent) << rule->dump();
        EXPECT_EQ((*rule)["amount_minor"].is_null(), isPercent) << rule->dump();
        expectNothingStands();
    }
}

TEST_F(TwoEditors, OpeningHoursThatWereNeverSetAreSetByBoth) {
    // Takes the hours out of the server's book, so after the synchronise both tills begin without
    // any and each has to make the whole week.
    const auto rows = business.book().rows(u"branch_hours"_s);
    for (const auto& [id, row] : std::remove_cvref_t<decltype(rows)>(rows))
        business.book().remove(u"branch_hours"_s, id);
    business.synchronise();
    const auto setDay = [](PlayedTill& till, int weekday, int opens) {
        WeeklyHours hours = *till->bookings().hours();
        hours.days[size_t(weekday)] = {opens, 20 * 60};
        EXPECT_EQ(till->bookings().saveHours(hours), std::nullopt);
    };
    setDay(first, 0, 7 * 60);
    setDay(second, 6, 11 * 60);
    business.synchronise();
    business.synchronise();
    // A week is seven rows. Two tills that each add their own must not leave fourteen, neither in
    // the book nor in a till's mirror.
    EXPECT_EQ(business.book().rows(u"branch_hours"_s).size(), 7u);
    for (const auto& till : business.tills()) {
        const WeeklyHours hours = *till->till().bookings().hours();
        EXPECT_EQ(hours.days[0].opens, 7 * 60);
        EXPECT_EQ(hours.days[6].opens, 11 * 60);
        EXPECT_EQ(till->database().value<qint64>("SELECT COUNT(*) FROM mirror_branch_hours"), 7);
    }
    expectNothingStands();
}

/// Whoever comes next at the same till changes the record as the server has it.
TEST_F(TwoEditors, ARefusedChangeCostsTheNextPersonNothing) {
    const QString latte = sampleId(u"product-Латте"_s), cashier = sampleId(u"staff-cashier"_s);
    const auto ofStaff = [&](auto change) {
        return [=, this](Till& till, int by) {
            StaffMember member = find(*till.staff().staff(), cashier);
            change(member, by);
            EXPECT_EQ(business.finish(till.staff().save({.member = member})), std::nullopt);
        };
    };
    const EditedRecord records[]{
        {u"product"_s,
         latte,
         {ofProduct(latte, [](Product& product, int by) { product.price = Tugriks(1000 + by); }),
          ofProduct(latte, [](Product& product, int by) { product.name = textBy(by); })}},
        {u"staff"_s,
         cashier,
         {ofStaff([](StaffMember& member, int by) { member.displayName = textBy(by); }),
          ofStaff([](StaffMember& member, int by) { member.phone = QString::number(99000000 + by); })}}};
    for (const EditedRecord& record : records) {
        SCOPED_TRACE(record.kind.toStdString());
        record.fields[0](first.till(), 0);
        business.synchronise();
        const Json before = rowIn(first, record);
        record.fields[0](first.till(), 1);
        const Json withFirst = rowIn(first, record);
        record.fields[1](first.till(), 2);
        Json expected = rowIn(first, record);
        // Undoes the columns that the first change altered. For the product the price goes 1000,
        // 1001 and back to 1000, while the name that came second stays.
        for (const auto& [column, value] : withFirst.items())
            if (value != before[column]) expected[column] = before[column];
        // The verdict has to hit the change that was made first; the second one waits behind it
        // and must go through.
        business.server().judge(u"api.call"_s, u"rejected"_s, u"authz.permission_denied"_s);
        business.synchronise();
        for (const auto& till : business.tills())
            EXPECT_EQ(content(rowIn(*till, record)), content(expected)) << till->number();
    }
    EXPECT_EQ(first->sync().summary()->refused, 2);
}

/// The power fails between the server's "somebody was faster" and the pull that brings what they changed.
TEST_F(TwoEditors, AnOvertakenChangeOutlivesAPowerCut) {
    const QString id = sampleId(u"product-Латте"_s);
    ofProduct(id, [](Product& product, int) { product.name = u"Их латте"_s; })(first.till(), 1);
    ofProduct(id, [](Product& product, int) { product.price = Tugriks(7777); })(second.till(), 2);
    business.finish(first->host().carryOut(PushNowCommand()));
    business.finish(second->host().carryOut(PushNowCommand()));
    // Comes after the second till's push and before it pulls. What the till knew in memory alone
    // is gone, so the new price has to be carried on from its database.
    second.restart();
    business.synchronise();
    for (PlayedTill* till : {&first, &second}) {
        EXPECT_EQ(till->product(id).name, u"Их латте");
        EXPECT_EQ(till->product(id).price, Tugriks(7777));
    }
    expectNothingStands();
}

/// Both sent the same category to the same station. When it no longer goes there, no till may remember it.
TEST_F(TwoEditors, AStationThatBothGaveIsTakenAwayEverywhere) {
    // Saves the whole set with or without this one route and returns it, so that the last check
    // can compare the numbers of routes.
    const auto route = [](PlayedTill& till, bool isThere) {
        std::vector<KitchenRoute> routes = *till->kitchen().routes();
        const QString id = sampleId(u"category-Амттан"_s);
        std::erase_if(routes, [&](const KitchenRoute& each) { return each.categoryId == id; });
        if (isThere) routes.push_back({.categoryId = id, .station = u"Амттан"_s});
        till->kitchen().saveRoutes(routes);
        return routes;
    };
    route(first, false);
    business.synchronise();
    route(first, true);
    route(second, true);
    business.synchronise();
    // So soon nobody takes back on purpose what has just come.
    business.pass(10s);
    const auto left = route(first, false);
    business.synchronise();
    // Both have sent the same route. If either's copy were kept apart, the second till would have
    // one route more than the first saved.
    EXPECT_EQ(second->kitchen().routes()->size(), left.size());
    expectNothingStands();
}

TEST_F(TwoEditors, TheLaterCreditTermsOfAMemberHold) {
    for (const auto& till : business.tills())
        business.finish(till->till().members().members().read());
    const QString id = first->members().members().profiles()->front().id;
    const auto save = [&](PlayedTill& till, bool enabled, qint64 limit) {
        const auto refusal =
            business.finish(till->members().editing().saveCreditTerms(id, enabled, Tugriks(limit)));
        EXPECT_EQ(refusal, std::nullopt);
    };
    save(first, true, 100'000);
    business.synchronise();
    // Both have read the version before either is sent.
    save(first, true, 200'000);
    save(second, true, 300'000);
    business.synchronise();
    business.synchronise();
    const Json* balance = business.book().find(u"customer_loan_balance"_s, id);
    ASSERT_TRUE(balance);
    EXPECT_EQ((*balance)["credit_limit_minor"], 300'000) << balance->dump();
    // The terms before are on with 300'000. The first till turns them off and sets 0; the second
    // writes on, which is no change, and 400'000, which is a later one. So off and 400'000 remain.
    save(first, false, 0);
    save(second, true, 400'000);
    business.synchronise();
    business.synchronise();
    balance = business.book().find(u"customer_loan_balance"_s, id);
    // Two fields: neither undoes the other's.
    EXPECT_EQ((*balance)["loan_enabled"], false);
    EXPECT_EQ((*balance)["credit_limit_minor"], 400'000);
    expectNothingStands();
}

/// A colleague deletes the member before the till has read whose terms were newer.
TEST_F(TwoEditors, TermsOfAMemberWhoIsGoneDontWaitForEver) {
    for (const auto& till : business.tills())
        business.finish(till->till().members().members().read());
    const auto& all = *first->members().members().profiles();
    // A member without a balance row counts as owing nothing. Someone with a debt isn't picked, as
    // the removal below is expected to go through.
    const auto owesNothing = [&](const MemberProfile& member) {
        const Json* balance = business.book().find(u"customer_loan_balance"_s, member.id);
        return !balance || (*balance)["balance_minor"] == 0;
    };
    const QString id = std::ranges::find_if(all, owesNothing)->id;
    // The comparison is turned into the limit: 1 tugrik at the first till, 0 at the second, so the
    // two terms differ.
    for (PlayedTill* till : {&first, &second})
        business.finish((*till)->members().editing().saveCreditTerms(id, true, Tugriks(till == &first)));
    business.finish(first->host().carryOut(PushNowCommand()));
    business.finish(second->host().carryOut(PushNowCommand()));
    // The member goes after the second till has sent its terms and before it synchronises, so the
    // newer terms it would have to read are no longer to be had.
    ASSERT_EQ(first->members().editing().remove(id), std::nullopt);
    business.finish(first->host().carryOut(PushNowCommand()));
    business.synchronise();
    business.synchronise();
    // The operation must end as a refusal instead of being tried again without end.
    EXPECT_EQ(countPendingOperations(second->database()), 0);
    EXPECT_EQ(second->sync().summary()->refused, 1) << "whoever changed them hears of it";
}

/// Who is signed in by now may not see phone numbers: what was changed before goes on all the same.
TEST_F(TwoEditors, AChangeOfAMemberDoesntWaitForWhoMaySeeTheirPhone) {
    for (const auto& till : business.tills())
        business.finish(till->till().members().members().read());
    const MemberProfile present = first->members().members().profiles()->front();
    const MemberDraft draft{present.id, u"Шинэ нэр"_s, present.phone, present.email, present.tierId};
    EXPECT_EQ(second->members().editing().save(draft, true), std::nullopt);
    // From now on the server has this member with a masked phone and a note that the till hasn't
    // read. The waiting change may bring over the name alone: the full phone of the draft must not
    // be written back, and the note must not be lost.
    Json masked = *business.book().find(u".customer"_s, present.id);
    masked["contact_masked"] = true;
    masked["phone"] = "****1122";
    masked["note"] = "VIP";
    business.book().put(u".customer"_s, present.id, masked);
    business.synchronise();
    business.synchronise();
    const Json& member = *business.book().find(u".customer"_s, present.id);
    EXPECT_EQ(member["name"], "Шинэ нэр");
    EXPECT_EQ(member["phone"], "****1122");
    EXPECT_EQ(member["note"], "VIP");
    expectNothingStands();
}

/// Somebody else has deleted the member meanwhile.
TEST_F(TwoEditors, AChangeOfADeletedMemberDoesntWaitForEver) {
    for (const auto& till : business.tills())
        business.finish(till->till().members().members().read());
    const MemberProfile present = first->members().members().profiles()->front();
    // Builds the draft from the profile read at the start, so both renames rest on the same member
    // and the second one pushed is overtaken.
    const auto rename = [&](PlayedTill& till, const QString& name) {
        const MemberDraft draft{present.id, name, present.phone, present.email, present.tierId};
        EXPECT_EQ(till->members().editing().save(draft, true), std::nullopt);
    };
    rename(first, u"Нэг"_s);
    rename(second, u"Хоёр"_s);
    business.finish(first->host().carryOut(PushNowCommand()));
    business.finish(second->host().carryOut(PushNowCommand()));
    // Gone before the second till could read what the first had changed, so there is nothing left
    // to lay its own change upon.
    business.book().remove(u".customer"_s, present.id);
    business.synchronise();
    business.synchronise();
    EXPECT_EQ(second->sync().summary()->pending, 0);
    EXPECT_EQ(second->sync().summary()->refused, 1) << "it is said, by name";
}

}  // namespace
}  // namespace zeq

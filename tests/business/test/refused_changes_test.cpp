/*
 * Two tills change one record while the server refuses one of three changes; afterwards both tills
 * must hold the other two and nothing of the refused one. A test describes its record as a list of
 * ChangedField, built by field or textField from one lambda that loads the record and one that
 * saves it. tryOften settles the record and then calls tryOnce again and again, which mixes
 * changes, pushes and pulls into some order and works out the expected text of each field as it
 * goes. The tries of a test share one business, one random generator and one running stamp.
 */
#include <gtest/gtest.h>

#include "app/admin/branch_office.h"
#include "app/admin/branch_reader.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/inventory/inventory_module.h"
#include "app/members/members_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// A field of a record. `change` gives it a value that it never had, or turns it over; `read` is what a
/// person sees in it.
struct ChangedField {
    // Gets a stamp that grows with each change, so a written value can be told from earlier ones.
    // A change that turns a flag or a list entry over ignores it.
    std::function<void(PlayedTill& till, int stamp)> change;
    std::function<QString(PlayedTill& till)> read;
};

// A change loads the whole record afresh from the till, alters one field and saves all of it. The
// other fields therefore go out as this till knows them at that moment, which may be older than
// what the other till has written. Everything is captured by copy because the ChangedField
// outlives this call.
template <class Load, class Save, class Change, class Read>
ChangedField field(Load load, Save save, Change change, Read read) {
    return {[=](PlayedTill& till, int stamp) {
                auto record = load(till);
                change(record, stamp);
                save(till, record);
            },
            [=](PlayedTill& till) { return read(load(till)); }};
}

// The member pointer tells the record type, so a call such as textField(load, save,
// &Product::name) needs no template arguments. Stamp 5 writes 88000005, digits that are used for
// names, phones, emails and codes alike.
template <class Load, class Save, class Record>
ChangedField textField(Load load, Save save, QString Record::*member) {
    return field(
        load, save, [=](Record& record, int stamp) { record.*member = QString::number(88000000 + stamp); },
        [=](const Record& record) { return record.*member; });
}

// The id has to be among the records, as the iterator is dereferenced without a look at the end.
// The record is returned by value, so it may be taken out of a temporary answer.
template <class Records>
auto find(const Records& records, const QString& id) {
    return *std::ranges::find_if(records, [&](const auto& record) { return record.id == id; });
}

/// One record is changed twice at one till and once at another one, and the server refuses one of the three,
/// whatever comes first. The other two have to hold everywhere.
class RefusedChanges : public testing::Test {
  protected:
    using Fields = std::vector<ChangedField>;

    // Has to be declared before first and second, because members are initialised in this order
    // and both refer to tills in it.
    PlayedBusiness business{startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7};
    PlayedTill& first = *business.tills()[0];
    PlayedTill& second = *business.tills()[1];
    // An unset variable reads as 0, so ordinary runs draw the same orders each time; another
    // number gives other orders, and the same number repeats them.
    QRandomGenerator random{quint32(qEnvironmentVariableIntValue("ZEQ_EDITORS_SEED"))};
    int stamp = 0;

    void SetUp() override {
        for (const auto& till : business.tills())
            till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business.synchronise();
    }

    Fields productFields() {
        const auto load = [](PlayedTill& till) { return till.product(sampleId(u"product-Латте"_s)); };
        const auto save = [](PlayedTill& till, const Product& product) {
            till->catalog().products().save(product);
        };
        const auto price = [](const Product& product) { return QString::number(product.price.value); };
        Fields fields{
            textField(load, save, &Product::name), textField(load, save, &Product::description),
            field(
                load, save, [](Product& product, int by) { product.price = Tugriks(1000 + by); }, price)};
        // A barcode counts as a field of its own: a change puts the code in or takes it out, and
        // the reader gives 1 or 0. So one till can change 4870001 while the other changes 4870002
        // in the same list.
        for (const QString& code : {u"4870001"_s, u"4870002"_s}) {
            fields.push_back(field(
                load, save,
                [=](Product& product, int) {
                    if (!product.barcodes.removeOne(code)) product.barcodes << code;
                },
                [=](const Product& product) { return QString::number(product.barcodes.contains(code)); }));
        }
        return fields;
    }
    // Works on the role that the test has saved and synchronised beforehand; it is looked up by
    // name because its id isn't known here.
    Fields roleFields() {
        const auto load = [](PlayedTill& till) {
            const auto& roles = *till->roles().roles();
            return *std::ranges::find(roles, u"Туслах"_s, &Role::name);
        };
        const auto save = [](PlayedTill& till, const Role& role) {
            EXPECT_EQ(till->roles().save(role), std::nullopt);
        };
        Fields fields;
        for (const QString& right : {u"menu.stock"_s, u"menu.reports"_s, u"sales.write"_s}) {
            fields.push_back(field(
                load, save,
                [=](Role& role, int) {
                    if (role.permissions.erase(right) == 0) role.permissions.insert(right);
                },
                [=](const Role& role) { return QString::number(role.permissions.contains(right)); }));
        }
        return fields;
    }
    Fields staffFields() {
        const auto load = [](PlayedTill& till) {
            return find(*till->staff().staff(), sampleId(u"staff-cashier"_s));
        };
        const auto save = [this](PlayedTill& till, const StaffMember& member) {
            EXPECT_EQ(business.finish(till->staff().save({.member = member})), std::nullopt);
        };
        return {textField(load, save, &StaffMember::displayName), textField(load, save, &StaffMember::phone),
                textField(load, save, &StaffMember::jobTitle)};
    }
    Fields supplierFields() {
        const QString id = first->host().answer(SuppliersQuery{})->front().id;
        const auto load = [=](PlayedTill& till) { return find(*till->host().answer(SuppliersQuery{}), id); };
        const auto save = [](PlayedTill& till, Supplier supplier) {
            EXPECT_EQ(till->inventory().places().save(supplier), std::nullopt);
        };
        return {textField(load, save, &Supplier::name), textField(load, save, &Supplier::phone),
                textField(load, save, &Supplier::email)};
    }
    Fields memberFields() {
        // The members' lists have to be read at both tills first, or there might be no profile to
        // pick and no member to load.
        for (const auto& till : business.tills())
            business.finish(till->till().members().members().read());
        const QString id = first->members().members().profiles()->front().id;
        const auto load = [=](PlayedTill& till) {
            const ServerMember member = *till->members().members().member(id);
            return MemberDraft{id, member.name, member.phone, member.email, member.tierId};
        };
        const auto save = [](PlayedTill& till, const MemberDraft& draft) {
            EXPECT_EQ(till->members().editing().save(draft, true), std::nullopt);
        };
        return {textField(load, save, &MemberDraft::name), textField(load, save, &MemberDraft::phone),
                textField(load, save, &MemberDraft::email)};
    }

    Fields reservationFields() {
        const auto load = [](PlayedTill& till) { return till->tables().reservations().list()->front(); };
        const auto save = [this](PlayedTill& till, const Reservation& reservation) {
            // It may be refused at once.
            business.finish(till->tables().reservations().bookForSure(reservation));
        };
        return {textField(load, save, &Reservation::guestName), textField(load, save, &Reservation::phone),
                textField(load, save, &Reservation::note)};
    }

    /// Whether the operation is this one, under whatever id it is sent by now.
    bool isSentAs(PlayedTill& till, qint64 seq, const Json& operation) {
        // The left join keeps an operation without a decision: sent_as is null then, and its own
        // operation_id counts. A seq that isn't in the outbox gives no value, which equals no id.
        return till.database().value<QString>(
                   "SELECT COALESCE(sent_as, operation_id) FROM outbox_records LEFT JOIN "
                   "refusal_decisions USING (operation_id) WHERE seq = ?",
                   seq) == operation["operation_id"].get<QString>();
    }
    qint64 lastQueued(PlayedTill& till) {
        return till.database().value<qint64>("SELECT MAX(seq) FROM outbox_records").value_or(0);
    }

    void tell(PlayedTill& till) {
        till.line().state = PlayedLine::up;
        business.finish(till->host().carryOut(PushNowCommand()));
        // Reservations have no versions: two that are read and written within the same second aren't told
        // apart.
        business.pass(2s);
    }
    void hear(PlayedTill& till) {
        // Whether a pull knows of an answer is told by the second.
        business.pass(2s);
        till.line().state = PlayedLine::up;
        business.finish(till->host().carryOut(SyncPullCommand()));
        business.finish(till->members().members().read());
    }

    // Plays two changes at the first till and one at the second, mixed with pushes and pulls, and
    // has the server refuse one of them. Both tills must agree when it begins, since the expected
    // values are read at the first alone and then replaced as changes are made that will not be
    // refused.
    void tryOnce(const Fields& fields) {
        std::vector<QString> expected;
        for (const ChangedField& each : fields)
            expected.push_back(each.read(first));
        const int refused = random.bounded(3);
        const auto anyField = [&] { return random.bounded(int(fields.size())); };
        const int alone = anyField();
        std::string story;
        const auto change = [&](PlayedTill& till, int number) {
            // Change 2 takes the field set apart for it. Changes 0 and 1 draw until they get
            // another one, which needs a list of at least two fields to come to an end; they may
            // well share a field with each other.
            int place = alone;
            // Two people who mean the same field are another matter.
            while (number < 2 && place == alone)
                place = anyField();
            // With the line down the change waits in the outbox, so its seq is known and the
            // refusal is in place before the server can see it.
            till.line().state = PlayedLine::down;
            fields[size_t(place)].change(till, ++stamp);
            const qint64 seq = lastQueued(till);
            // A change that will be refused leaves expected as it is; another one is read back
            // from the till that made it. Example: change 0 writes 88000011 and change 1 writes
            // 88000012 to the same field. If 1 is refused, 88000011 is expected; if 0 is refused,
            // 88000012.
            if (number == refused)
                business.server().refuses = [this, &till, seq](const Json& operation) {
                    // The id is looked up when an operation arrives and not when the change is
                    // made, because the same record may by then be sent under another id.
                    return isSentAs(till, seq, operation);
                };
            else
                expected[size_t(place)] = fields[size_t(place)].read(till);
            story += " change " + std::to_string(number) + " of " + std::to_string(place);
        };
        // The first two by the first till, in this order.
        std::vector<std::function<void()>> steps{[&] { change(second, 2); },
                                                 [&] { tell(second), story += " tell 2"; },
                                                 [&] { hear(first), story += " hear 1"; },
                                                 [&] { tell(first), story += " tell 1"; },
                                                 [&] { hear(second), story += " hear 2"; },
                                                 [&] { hear(first), story += " hear 1"; }};
        // Both zero puts changes 0 and 1 in front of the fixed order: 0, 1, 2, tell 2, hear 1,
        // tell 1, hear 2, hear 1.
        std::vector<size_t> places{0, 0};
        // Every other time as it goes wrong most easily: both changes wait while the other till's comes.
        if (random.bounded(2)) {
            std::shuffle(steps.begin(), steps.end(), random);
            places = {random.bounded(4U), random.bounded(4U)};
        }
        // Sorted, with the number added to the place, so change 0 stays ahead of change 1 and the
        // first insertion is allowed for. Places 1 and 3 give step, change 0, step, step, change 1
        // and then the last three steps; 2 and 2 put the changes side by side.
        std::ranges::sort(places);
        for (const int number : {0, 1})
            steps.insert(steps.begin() + qsizetype(places[size_t(number)]) + number,
                         [&change, this, number] { change(first, number); });
        for (const auto& step : steps)
            step();
        SCOPED_TRACE("refused: " + std::to_string(refused) + ":" + story);
        // The refusal stays in force through both rounds, so the operation is turned down however
        // often it comes back. A till whose last step was a change arrives here with its line
        // down; hear puts it up.
        for (int round = 0; round < 2; ++round) {
            business.synchronise();
            for (const auto& till : business.tills())
                hear(*till);
        }
        business.server().refuses = {};
        for (const auto& till : business.tills()) {
            for (size_t place = 0; place < fields.size(); ++place)
                EXPECT_EQ(fields[place].read(*till), expected[place])
                    << "field " << place << " at till " << till->number();
            // Neither the refused change nor one that was queued behind it may be left waiting.
            EXPECT_EQ(till->till().sync().summary()->pending, 0);
            for (const RefusedOperation& refusal : readRefusals(till->database()))
                till->till().sync().putAside({refusal.record.operationId});
        }
    }
    void tryOften(const Fields& fields) {
        // The first write of a record also fills in what the sample left out.
        fields[0].change(first, ++stamp);
        business.synchronise();
        // An unset variable or a number below 8 gives 8 tries; 100 gives 100. The loop ends at the
        // first failure, because a further try would start from tills that may no longer agree.
        const int times = std::max(8, qEnvironmentVariableIntValue("ZEQ_REFUSED_CHANGES"));
        for (int time = 0; time < times && !HasFailure(); ++time) {
            SCOPED_TRACE(time);
            tryOnce(fields);
        }
    }
};

TEST_F(RefusedChanges, OfAProductTakeNoOtherWithThem) {
    tryOften(productFields());
}

TEST_F(RefusedChanges, OfARoleTakeNoOtherWithThem) {
    EXPECT_EQ(first->roles().save({.name = u"Туслах"_s, .permissions = {u"menu.sell"_s, u"sales.write"_s}}),
              std::nullopt);
    business.synchronise();
    tryOften(roleFields());
}

TEST_F(RefusedChanges, OfAPersonTakeNoOtherWithThem) {
    tryOften(staffFields());
}

TEST_F(RefusedChanges, OfASupplierTakeNoOtherWithThem) {
    tryOften(supplierFields());
}

TEST_F(RefusedChanges, OfAReservationTakeNoOtherWithThem) {
    const Reservation wish{.tableId = sampleId(u"table-4"_s),
                           .guestName = u"Болд"_s,
                           .phone = u"99112233"_s,
                           .startsAt = now() + 8h,
                           .partySize = 2};
    EXPECT_EQ(business.finish(second->tables().reservations().bookForSure(wish)), std::nullopt);
    business.synchronise();
    tryOften(reservationFields());
}

TEST_F(RefusedChanges, OfAMemberTakeNoOtherWithThem) {
    tryOften(memberFields());
}

TEST_F(RefusedChanges, OfADiscountTakeNoOtherWithThem) {
    const QString id = first->catalog().writer().save(DiscountRule{.name = u"Хямдрал"_s, .value = 500}).id;
    business.synchronise();
    const auto load = [=](PlayedTill& till) { return find(*till->catalog().states().discountRules, id); };
    const auto save = [](PlayedTill& till, const DiscountRule& rule) { till->catalog().writer().save(rule); };
    tryOften(
        {textField(load, save, &DiscountRule::name),
         field(
             load, save, [](DiscountRule& rule, int by) { rule.value = 100 + by; },
             [](const DiscountRule& rule) { return QString::number(rule.value); }),
         field(
             load, save, [](DiscountRule& rule, int by) { rule.endsOn = QDate(2026, 6, 1).addDays(by); },
             [](const DiscountRule& rule) { return rule.endsOn ? rule.endsOn->toString() : QString(); })});
}

TEST_F(RefusedChanges, OfACategoryTakeNoOtherWithThem) {
    const auto load = [](PlayedTill& till) {
        return find(*till->host().answer(CatalogCategoriesQuery{}), sampleId(u"category-Кофе"_s));
    };
    const auto save = [](PlayedTill& till, const ProductCategory& category) {
        till->catalog().writer().save(category);
    };
    tryOften({textField(load, save, &ProductCategory::name),
              textField(load, save, &ProductCategory::description)});
}

TEST_F(RefusedChanges, OfAStorageTakeNoOtherWithThem) {
    const QString id = first->host().answer(StoragesQuery{})->front().id;
    const auto load = [=](PlayedTill& till) { return find(*till->host().answer(StoragesQuery{}), id); };
    const auto save = [](PlayedTill& till, Storage storage) {
        EXPECT_EQ(till->inventory().places().save(storage), std::nullopt);
    };
    tryOften({textField(load, save, &Storage::name), textField(load, save, &Storage::code)});
}

TEST_F(RefusedChanges, OfATableTakeNoOtherWithThem) {
    const auto load = [](PlayedTill& till) {
        return find(*till->tables().open().tables(), sampleId(u"table-1"_s));
    };
    const auto save = [](PlayedTill& till, const DiningTable& table) {
        EXPECT_EQ(till->tables().store().save(table), std::nullopt);
    };
    // seats stays between 2 and 41: stamp 39 gives 41 and stamp 40 gives 2 again, so stamps that
    // follow each other still differ. x is optional; 0 stands for unset, as stamps begin at 1.
    tryOften({textField(load, save, &DiningTable::name),
              field(
                  load, save, [](DiningTable& table, int by) { table.seats = 2 + by % 40; },
                  [](const DiningTable& table) { return QString::number(table.seats); }),
              field(
                  load, save, [](DiningTable& table, int by) { table.x = by; },
                  [](const DiningTable& table) { return QString::number(table.x.value_or(0)); })});
}

TEST_F(RefusedChanges, OfARoomTakeNoOtherWithThem) {
    const auto load = [](PlayedTill& till) {
        return find(*till->bookings().resources(), sampleId(u"resource-meeting"_s));
    };
    const auto save = [](PlayedTill& till, const BookingResource& room) {
        EXPECT_EQ(till->bookings().saveResource(room), std::nullopt);
    };
    tryOften({textField(load, save, &BookingResource::name),
              field(
                  load, save, [](BookingResource& room, int by) { room.color = u"#%1"_s.arg(100000 + by); },
                  [](const BookingResource& room) { return room.color; })});
}

TEST_F(RefusedChanges, OfABranchTakeNoOtherWithThem) {
    const QString id = first->host().answer(CurrentBranchQuery{})->id;
    const auto load = [=](PlayedTill& till) { return find(readBranches(till.database()), id); };
    const auto save = [](PlayedTill& till, const Branch& branch) {
        EXPECT_EQ(till->branches().save(branch), std::nullopt);
    };
    Fields fields{textField(load, save, &Branch::name), textField(load, save, &Branch::phone)};
    // The rules are loaded and saved apart from the branch, so they get a run of their own below;
    // a run is about the fields of one record.
    const auto rules = [=](PlayedTill& till) { return *till->host().answer(BranchPoliciesQuery{{}, id}); };
    const auto rule = [=](PlayedTill& till, const BranchPolicies& policies) {
        till->branches().savePolicies(policies, {});
    };
    tryOften(fields);
    tryOften({field(
                  rules, rule, [](BranchPolicies& each, int by) { each.maxManualDiscount = BasisPoints(by); },
                  [](const BranchPolicies& each) { return QString::number(each.maxManualDiscount.value); }),
              field(
                  rules, rule, [](BranchPolicies& each, int by) { each.serviceCharge = BasisPoints(by); },
                  [](const BranchPolicies& each) { return QString::number(each.serviceCharge.value); })});
}

TEST_F(RefusedChanges, OfATierTakeNoOtherWithThem) {
    const QString id = first->host().answer(MemberTiersQuery{})->front().id;
    const auto load = [=](PlayedTill& till) { return find(*till->host().answer(MemberTiersQuery{}), id); };
    const auto save = [](PlayedTill& till, const MemberTier& tier) {
        EXPECT_EQ(till->members().editing().saveTier(tier), std::nullopt);
    };
    // With two fields, both changes of the first till fall on the one that the second leaves
    // alone. If that is pointsEnabled, on becomes off and on again; when the later of the two is
    // refused, off is expected.
    tryOften({textField(load, save, &MemberTier::name),
              field(
                  load, save, [](MemberTier& tier, int) { tier.pointsEnabled = !tier.pointsEnabled; },
                  [](const MemberTier& tier) { return QString::number(tier.pointsEnabled); })});
}

}  // namespace
}  // namespace zeq

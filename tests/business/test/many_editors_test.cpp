/*
 * Lets three tills make random edits amid disturbances and then compares each of them with a till
 * that has just joined. The edit methods return lists of functions, which the test pours into one
 * vector to draw from. An edit reads the records of the till it is given, changes a copy and saves
 * it, so it may well start from stale data. After each edit happen() may disturb lines, server,
 * till or clock. At the end of an hour the queues are drained, and shownAt() turns each till into
 * Json for the comparison.
 */
#include <gtest/gtest.h>

#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog_module.h"
#include "app/database/mirrors.h"
#include "app/database/stored_row.h"
#include "app/inventory/inventory_module.h"
#include "app/kitchen/kitchen_module.h"
#include "app/members/members_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Three people change the same few records for an hour, with lines that break, tills that lose their power
/// and a server that refuses now and then. Whatever comes of it must be the same everywhere.
class ManyEditors : public testing::Test {
  protected:
    using Edit = std::function<void(Till& till)>;

    // Everybody is signed in before the member lists are read. The member edit picks from those
    // lists and does nothing at a till where fewer than three profiles are loaded.
    ManyEditors() {
        for (const auto& till : business_.tills())
            signIn(*till);
        for (const auto& till : business_.tills())
            business_.finish(till->till().members().members().read());
        business_.synchronise();
    }
    static void signIn(PlayedTill& till) { till.signIn(sampleId(u"staff-owner"_s), u"1111"_s); }

    // The id must be among the records, as the result of the search is used without a test. The
    // record is returned by value, so edits can change it without touching the till's own list.
    template <class Records>
    static auto find(const Records& records, const QString& id) {
        return *std::ranges::find_if(records, [&](const auto& record) { return record.id == id; });
    }
    // One counter serves all tills, so two of them never write the same text for the same prefix,
    // and a lost or swapped value shows up as a difference. With the counter at 41, "member"
    // becomes "member42".
    QString next(const char16_t* what) { return QString::fromUtf16(what) + QString::number(++stamp_); }
    quint32 oneOf(size_t count) { return random_.bounded(quint32(count)); }

    // Wraps a change to one field into a full read and save of the same product. The change is
    // captured by value because the returned function outlives this call, and the product is
    // looked up only when the edit runs, at whichever till was drawn.
    Edit ofProduct(std::function<void(Product&)> change) {
        return [this, change](Till& till) {
            Product product = find(*till.host().answer(CatalogProductsQuery{}), latte_);
            change(product);
            till.catalog().products().save(product);
        };
    }
    std::vector<Edit> productEdits() {
        return {ofProduct([this](Product& product) { product.name = next(u"Латте "); }),
                ofProduct([this](Product& product) { product.price = Tugriks(5000 + ++stamp_); }),
                ofProduct([this](Product& product) { product.barcodes << next(u"48700"); }),
                // One of few, which others add and take out as well.
                [this](Till& till) {
                    const ProductList& all = *till.host().answer(CatalogProductsQuery{});
                    // Either the usual product or the fourth in the till's list, so the same code
                    // can be claimed for two products at different tills.
                    Product product = find(all, oneOf(2) ? latte_ : std::next(all.begin(), 3)->id);
                    const QString code = u"4890%1"_s.arg(oneOf(3));
                    // Works as a switch: a code that is there is taken out, a missing one is
                    // added. With only "48900", "48901" and "48902" to draw from, tills often add
                    // and remove the same one.
                    if (!product.barcodes.removeOne(code)) product.barcodes << code;
                    till.catalog().products().save(product);
                },
                ofProduct([this](Product& product) {
                    // Without codes there is no valid place to remove from.
                    if (!product.barcodes.isEmpty())
                        product.barcodes.removeAt(oneOf(size_t(product.barcodes.size())));
                }),
                [this](Till& till) {
                    till.catalog().products().setClassification(
                        latte_, {.code = QString::number(6340010 + ++stamp_)});
                }};
    }
    std::vector<Edit> tagEdits() {
        return {[this](Till& till) { till.catalog().writer().save(Tag{.name = next(u"Шошго ")}); },
                [this](Till& till) {
                    const std::vector<Tag> tags = *till.catalog().states().tags;
                    // The list was copied above, so it stays as it was while the tag is deleted.
                    if (!tags.empty()) till.catalog().writer().deleteTag(tags[oneOf(tags.size())].id);
                },
                [this](Till& till) {
                    const std::vector<Tag> tags = *till.catalog().states().tags;
                    if (tags.empty()) return;
                    Product product = find(*till.host().answer(CatalogProductsQuery{}), latte_);
                    // Replaces whatever tags the product had by a single one, which another till
                    // may be deleting at the same time.
                    product.tagIds = {tags[oneOf(tags.size())].id};
                    till.catalog().products().save(product);
                }};
    }
    std::vector<Edit> newGoodsEdits() {
        // Picks among the last five categories, or among all if there are fewer: of 12 it takes
        // one at places 7 to 11. There must be at least one. The edits below capture this helper
        // by value, since it is gone once the method returns.
        const auto anyCategory = [this](Till& till) {
            const auto& all = *till.host().answer(CatalogCategoriesQuery{});
            return all[all.size() - 1 - oneOf(std::min<size_t>(all.size(), 5))];
        };
        return {
            [this](Till& till) { till.catalog().writer().save(ProductCategory{.name = next(u"Ангилал ")}); },
            [=, this](Till& till) {
                ProductCategory category = anyCategory(till);
                category.description = next(u"Тайлбар ");
                till.catalog().writer().save(category);
            },
            [=, this](Till& till) {
                Product product = find(*till.host().answer(CatalogProductsQuery{}), latte_);
                // The old product only lends its tax categories, which are read before the
                // assignment replaces it. The fields are filled in the order written, so the price
                // uses the stamp just raised for the name: stamp 31 gives the price 131, and the
                // barcode then takes 32 and becomes "4880032".
                product = {.name = next(u"Бараа "),
                           .categoryId = anyCategory(till).id,
                           .taxCategoryIds = product.taxCategoryIds,
                           .price = Tugriks(100 + stamp_),
                           .barcodes = {next(u"48800")}};
                till.catalog().products().save(product);
            },
            [this](Till& till) {
                const ProductList& all = *till.host().answer(CatalogProductsQuery{});
                Product product = *std::next(all.begin(), oneOf(all.size()));
                // Other edits look this product up without testing for its absence, so it must not
                // be deactivated here.
                if (product.id == latte_) return;
                if (oneOf(2)) return till.catalog().products().deactivate(product.id);
                product.price = Tugriks(100 + ++stamp_);
                till.catalog().products().save(product);
            },
            [this](Till& till) {
                const std::vector<DiscountRule> rules = *till.catalog().states().discountRules;
                // The first rule has to be created. After that a third of the draws add a rule,
                // two ninths delete one and four ninths rename one.
                if (rules.empty() || oneOf(3) == 0) {
                    till.catalog().writer().save(DiscountRule{.name = next(u"Хямдрал "), .value = 500});
                    return;
                }
                DiscountRule rule = rules[oneOf(rules.size())];
                if (oneOf(3) == 0) return till.catalog().writer().deleteDiscountRule(rule.id);
                rule.name = next(u"Хямдрал ");
                till.catalog().writer().save(rule);
            }};
    }
    std::vector<Edit> officeEdits() {
        return {[this](Till& till) {
                    // This edit and the next save the same person with a different field changed,
                    // so two tills can each hold a copy that lacks the other's change.
                    StaffMember member = find(*till.staff().staff(), cashier_);
                    member.displayName = next(u"Номин ");
                    business_.finish(till.staff().save({.member = member}));
                },
                [this](Till& till) {
                    StaffMember member = find(*till.staff().staff(), cashier_);
                    member.phone = QString::number(99000000 + ++stamp_);
                    business_.finish(till.staff().save({.member = member}));
                },
                [this](Till& till) {
                    Storage storage = find(*till.host().answer(StoragesQuery{}), storage_);
                    storage.name = next(u"Агуулах ");
                    EXPECT_EQ(till.inventory().places().save(storage), std::nullopt);
                },
                [this](Till& till) {
                    DiningTable table = find(*till.tables().open().tables(), table_);
                    // The remainder is taken first, so seats stay between 2 and 31: stamp 65 gives
                    // 7. Unlike the texts, these numbers can repeat.
                    table.seats = 2 + ++stamp_ % 30;
                    EXPECT_EQ(till.tables().store().save(table), std::nullopt);
                },
                [this](Till& till) {
                    WeeklyHours hours = *till.bookings().hours();
                    // The opening value runs from 360 to 660 and so stays below the closing 1200:
                    // stamp 65 leaves 5, which gives 660. The other six days are sent along as
                    // this till knows them.
                    hours.days[oneOf(7)] = {(6 + ++stamp_ % 6) * 60, 20 * 60};
                    EXPECT_EQ(till.bookings().saveHours(hours), std::nullopt);
                },
                [this](Till& till) {
                    std::vector<KitchenRoute> routes = *till.kitchen().routes();
                    const auto& categories = *till.host().answer(CatalogCategoriesQuery{});
                    const QString id = categories[oneOf(std::min<size_t>(categories.size(), 4))].id;
                    // Removes the routes of the drawn category and adds a new one if there was
                    // none, or else half of the time. The edit therefore adds, replaces or removes
                    // a route, and never leaves two for that category.
                    const auto gone = std::erase_if(
                        routes, [&](const KitchenRoute& route) { return route.categoryId == id; });
                    if (!gone || oneOf(2)) routes.push_back({.categoryId = id, .station = next(u"Бар ")});
                    till.kitchen().saveRoutes(routes);
                }};
    }

    std::vector<Edit> storeroomEdits() {
        return {[this](Till& till) {
                    const QString item = oneOf(2) ? cola_ : water_;
                    const StockQuantityLine line{item, Thousandths(1000 * (1 + oneOf(9))),
                                                 Tugriks(500 + ++stamp_)};
                    const auto result = till.inventory().receiveGoods(
                        {.storageId = storage_, .lines = {line}, .receivedAt = now()});
                    EXPECT_TRUE(std::holds_alternative<ReceivedGoods>(result));
                },
                [this](Till& till) {
                    const Members& all = *till.members().members().profiles();
                    // The draw below takes one of the first three places, so a shorter list is
                    // left alone.
                    if (all.size() < 3) return;
                    const MemberProfile& member = all[oneOf(3)];
                    MemberDraft draft{member.id, member.name, member.phone, member.email, member.tierId};
                    QString* const texts[] = {&draft.name, &draft.email};
                    *texts[oneOf(2)] = next(u"member");
                    EXPECT_EQ(till.members().editing().save(draft, true), std::nullopt);
                }};
    }

    // Draws one of 40 numbers: 4 switch the line, 2 make the server reject, 1 makes it defer, 2
    // switch the breaks, 1 restarts the till, 1 clears the book's history and 6 let time pass. The
    // remaining 23 do nothing, so edits often follow each other with no time between them.
    void happen(PlayedTill& till) {
        const quint32 what = oneOf(40);
        PlayedLine& line = till.line();
        if (what < 4) {
            line.state = line.state == PlayedLine::up ? PlayedLine::down : PlayedLine::up;
        } else if (what < 6) {
            business_.server().judge(u"api.call"_s, u"rejected"_s, u"authz.permission_denied"_s);
        } else if (what < 7) {
            business_.server().judge(u"api.call"_s, u"deferred"_s, u"later"_s);
        } else if (what < 9) {
            line.breaks = line.breaks ? 0 : 30;
        } else if (what < 10) {
            // The till needs somebody signed in again before further edits are drawn for it.
            till.restart();
            signIn(till);
        } else if (what < 11) {
            business_.book().forgetHistory();
        } else if (what < 17) {
            // Between 1 and 40 seconds.
            business_.pass(std::chrono::seconds(1 + oneOf(40)));
        }
    }

    /// All rows of these kinds, as the till shows them.
    Json shownAt(PlayedTill& till) {
        // Combines rows read straight from the database with stock and members, which are asked
        // for through the till's own queries. The result must depend on nothing that may rightly
        // differ between a till that lived through the hour and one that has just joined.
        Json all;
        for (const char* kind : {"product", "barcode", "product_category", "tag", "discount_rule", "staff",
                                 "storage", "dining_table", "branch_hours", "kitchen_route"}) {
            const Table& table = mirrorTableFor(QString::fromUtf8(kind));
            Rows ids = till.database().query("SELECT id FROM " + table.name());
            while (ids.next()) {
                const QString id = ids.get<QString>(0);
                Json row = *storedRow(till.database(), table, id);
                // These columns are left out because they may differ between tills that hold the
                // same record.
                for (const char* own : {"generation", "server_updated_at"})
                    row.erase(own);
                // Sets that are replaced as a whole name no versions.
                if (table.name() == "mirror_branch_hours" || table.name() == "mirror_kitchen_routes")
                    row.erase("version");
                // Rows are filed under their kind and id, so the order in which the query returns
                // them does not matter.
                all[kind][id.toStdString()] = std::move(row);
            }
        }
        for (const QString& item : {cola_, water_})
            all["stock"][item.toStdString()] =
                till->host().answer(StockOfItemsQuery{{}, storage_, {item}}).value(item).value;
        // The profiles are read anew, as the list in memory may be older than the last
        // synchronisation.
        business_.finish(till->members().members().read());
        for (const MemberProfile& member : *till->members().members().profiles())
            all["members"][member.id.toStdString()] = {member.name, member.phone, member.email};
        return all;
    }

    PlayedBusiness business_{startOfDay(QDate(2026, 5, 1)) + 9h, 3, 7};
    QRandomGenerator random_{quint32(qEnvironmentVariableIntValue("ZEQ_EDITORS_SEED"))};
    const QString latte_ = sampleId(u"product-Латте"_s), cashier_ = sampleId(u"staff-cashier"_s),
                  storage_ = sampleId(u"storage-peace"_s), table_ = sampleId(u"table-1"_s),
                  cola_ = sampleId(u"product-Кола 0.5 л"_s), water_ = sampleId(u"product-Цэвэр ус 0.5 л"_s);
    // Shared by all tills and never set back, so values from earlier hours do not come up again in
    // the texts.
    int stamp_ = 0;
};

TEST_F(ManyEditors, AllSeeTheSameInTheEnd) {
    std::vector<Edit> edits;
    // All edits end up in one list with equal chances, so a group with more edits is drawn more
    // often.
    for (const auto& some : {productEdits(), tagEdits(), newGoodsEdits(), officeEdits(), storeroomEdits()})
        edits.insert(edits.end(), some.begin(), some.end());
    // Two hours are the least, so that editing also goes on after the tills have once been brought
    // level.
    const int hours = std::max(2, qEnvironmentVariableIntValue("ZEQ_EDITORS_HOURS"));
    for (int hour = 1; hour <= hours && !HasFailure(); ++hour) {
        SCOPED_TRACE(hour);
        for (int step = 0; step < 150; ++step) {
            PlayedTill& till = *business_.tills()[oneOf(3)];
            edits[oneOf(edits.size())](till.till());
            happen(till);
        }
        const auto hasWork = [](const auto& till) { return till->till().sync().summary()->pending > 0; };
        int rounds = 0;
        // Putting a refusal aside may let further work go out, so synchronising is repeated until
        // no till has anything pending. The limit of 20 rounds keeps a queue that never empties
        // from hanging the test; the check for pending work below then fails instead.
        do {
            business_.synchronise();
            // What waits for somebody's decision on a refusal goes on.
            for (const auto& till : business_.tills()) {
                for (const RefusedOperation& refused : readRefusals(till->database()))
                    till->till().sync().putAside({refused.record.operationId});
            }
        } while (++rounds < 20 && std::ranges::any_of(business_.tills(), hasWork));
        business_.synchronise();
        // A set that somebody may yet sweep away is watched for some seconds.
        business_.pass(10s);
        business_.synchronise();
        // This till has taken no part in the edits, so what it shows must have come from the
        // server. Its number grows with the hour, 101 and then 102, and so differs from those of
        // earlier hours.
        PlayedTill fresh(business_, 100 + hour, 7);
        signIn(fresh);
        const Json truth = shownAt(fresh);
        for (const auto& till : business_.tills()) {
            SCOPED_TRACE(till->number());
            // The difference is a list of patch steps, empty when both are equal. Comparing it
            // instead of the two documents makes a failure name just the places that differ.
            EXPECT_EQ(Json::diff(truth, shownAt(*till)), Json::array());
            // Equal rows are not enough: an edit still waiting in the summary or in one of the two
            // tables could change the picture later.
            EXPECT_EQ(till->till().sync().summary()->pending, 0);
            for (const char* table : {"queued_changes", "pending_mirror_edits"})
                EXPECT_EQ(till->database().value<qint64>(QByteArray("SELECT COUNT(*) FROM ") + table), 0);
        }
    }
}

}  // namespace
}  // namespace zeq

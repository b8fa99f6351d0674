/*
 * Plays random edits at two tills and keeps a ledger of them beside, so that what the tills hold
 * later can be compared with what was entered. The edit methods change a till and the ledger
 * together: prices, texts and costs go to words_, barcodes to codes_, deliveries to stock_ and
 * receipts_. After the business has synchronised, check() reads a till and holds it against that
 * ledger. Barcodes, stock and receipts add up across tills and must match in full, while a plain
 * field may hold either till's last word. Both tests end in check() for each till.
 */
#include <gtest/gtest.h>

#include "app/catalog/catalog_module.h"
#include "app/inventory/inventory_module.h"
#include "app/members/members_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two people at two tills change prices, codes, deliveries and members for an hour, one of them without a
/// line half of the time. Whatever either has entered is there in the end, at both.
class HourOfGoods : public testing::Test {
  protected:
    // The ledger starts from what the first till shows after synchronising, so stock and receipts
    // already in the sample data are counted in and later deliveries are only added on top. The
    // member list has to be read before its first three ids are taken.
    HourOfGoods() {
        for (const auto& till : business_.tills()) {
            till->signIn(sampleId(u"staff-owner"_s), u"1111"_s);
            business_.finish(till->till().members().members().read());
        }
        business_.synchronise();
        const Members& all = *first()->members().members().profiles();
        for (size_t place = 0; place < 3; ++place)
            members_ << all[place].id;
        for (const QString& item : goods_)
            stock_[item] = level(first(), item);
        receipts_ = first()->inventory().receipts().count();
    }
    PlayedTill& first() { return *business_.tills()[0]; }
    quint32 oneOf(qsizetype count) { return random_.bounded(quint32(count)); }

    /// Of several people whoever reached the server last has the last word on a field.
    void write(PlayedTill& till, const QString& field, const QString& value) {
        // There is one slot for each field and till, so a later entry at the same till replaces
        // the earlier one. With two tills a field has at most two acceptable values.
        words_[field][till.number()] = value;
    }
    // Saves the whole product with one part changed, starting from this till's own copy, which may
    // lack what the other till has just entered. The stamp makes the value unique: stamp 12 gives
    // the price 1012 and the word "1012".
    void changeProduct(PlayedTill& till, const QString& item) {
        Product product = till.product(item);
        const int number = ++stamp_;
        switch (oneOf(3)) {
            case 0:
                product.price = Tugriks(1000 + number);
                write(till, item + u" price"_s, QString::number(1000 + number));
                break;
            case 1:
                product.description = u"Тайлбар %1"_s.arg(number);
                write(till, item + u" about"_s, product.description);
                break;
            default:
                // Codes are gathered in a list instead of going through write(), because a code
                // added at one till must not displace one added at the other.
                product.barcodes << u"48700%1"_s.arg(number);
                codes_[item] << product.barcodes.back();
        }
        till->catalog().products().save(product);
    }
    /// In the office, for labels.
    void makeCodes(PlayedTill& till) {
        std::vector<std::pair<QString, QString>> made;
        for (const QString& item : goods_) {
            made.emplace_back(item, u"20990%1"_s.arg(++stamp_));
            codes_[item] << made.back().second;
        }
        till->catalog().addBarcodes(made);
    }
    // Each item is left out about half of the time. A draw of 3 from oneOf(9) gives 4000
    // thousandths, that is 4 whole units. The stamp is raised while the line is built and only
    // read for the word, so the cost 521 is noted as "521".
    void takeDelivery(PlayedTill& till) {
        GoodsReceipt delivery{.storageId = storage_, .receivedAt = now()};
        for (const QString& item : goods_) {
            if (oneOf(2)) continue;
            const Thousandths quantity(1000 * (1 + oneOf(9)));
            delivery.lines.push_back({item, quantity, Tugriks(500 + ++stamp_)});
            stock_[item] += quantity;
            write(till, item + u" cost"_s, QString::number(500 + stamp_));
        }
        // Both items may have been skipped. Nothing has been added to the ledger by then, so
        // returning here keeps it in step.
        if (delivery.lines.empty()) return;
        const auto result = till->inventory().receiveGoods(delivery);
        ASSERT_TRUE(std::holds_alternative<ReceivedGoods>(result))
            << std::get<Refusal>(result).text.toStdString();
        EXPECT_EQ(std::get<ReceivedGoods>(result).oldCosts, 0);
        ++receipts_;
    }
    void changeMember(PlayedTill& till) {
        const QString id = members_[oneOf(members_.size())];
        const MemberProfile member = *till->members().members().profiles()->find(id);
        MemberDraft draft{id, member.name, member.phone, member.email, member.tierId};
        const int number = ++stamp_;
        const std::pair<QString, QString*> fields[] = {
            {u" name"_s, &draft.name}, {u" phone"_s, &draft.phone}, {u" email"_s, &draft.email}};
        const auto& [what, text] = fields[oneOf(3)];
        *text = text == &draft.phone ? QString::number(88000000 + number) : u"m%1@shop.mn"_s.arg(number);
        write(till, id + what, *text);
        EXPECT_EQ(till->members().editing().save(draft, true), std::nullopt);
    }
    void change(PlayedTill& till) {
        // Draws 3, 4 and 5 all fall to the default, so half of the changes go to products and a
        // sixth to each other kind.
        switch (oneOf(6)) {
            case 0:
                return makeCodes(till);
            case 1:
                return takeDelivery(till);
            case 2:
                return changeMember(till);
            default:
                return changeProduct(till, goods_[oneOf(goods_.size())]);
        }
    }
    Thousandths level(PlayedTill& till, const QString& item) {
        return till->host().answer(StockOfItemsQuery{{}, storage_, {item}}).value(item);
    }

    // Accepts the last word of either till, since a till without a line may deliver its entry
    // later than the other. If they wrote 1012 and 1015, both pass and 1003 fails. A field nobody
    // wrote has no words and passes with any value.
    void expectWord(const QString& field, const QString& value) {
        const auto& words = words_[field];
        const bool isSomebodys =
            std::ranges::any_of(words, [&](const auto& word) { return word.second == value; });
        EXPECT_TRUE(words.empty() || isSomebodys)
            << field.toStdString() << ": " << value.toStdString() << " is nobody's last word";
    }
    void check(PlayedTill& till) {
        SCOPED_TRACE(till.number());
        // None of the edits played here is expected to be refused, so a single refusal fails the
        // test, with its payload shown.
        for (const RefusedOperation& refused : readRefusals(till.database()))
            ADD_FAILURE() << refused.subject.toStdString() << " " << refused.record.payload.toStdString();
        for (const QString& item : goods_) {
            const Product& product = till.product(item);
            expectWord(item + u" price"_s, QString::number(product.price.value));
            expectWord(item + u" about"_s, product.description);
            expectWord(item + u" cost"_s, QString::number(product.cost.value_or(Tugriks()).value));
            // Only the entered codes are looked for, so codes from the sample data do no harm.
            for (const QString& code : codes_[item])
                EXPECT_TRUE(product.barcodes.contains(code)) << code.toStdString() << " is gone";
            EXPECT_EQ(level(till, item), stock_[item]) << item.toStdString();
        }
        EXPECT_EQ(till->inventory().receipts().count(), receipts_);
        // Profiles are a list that was read earlier, so they are read anew before they are
        // compared.
        business_.finish(till->members().members().read());
        for (const QString& id : members_) {
            const MemberProfile member = *till->members().members().profiles()->find(id);
            expectWord(id + u" name"_s, member.name);
            expectWord(id + u" phone"_s, member.phone);
            expectWord(id + u" email"_s, member.email);
        }
    }

    // An unset variable reads as 0, which makes the default run repeatable. This member must stay
    // above business_ and random_, as both are initialised from it.
    const quint32 seed_ = quint32(qEnvironmentVariableIntValue("ZEQ_EDITORS_SEED"));
    PlayedBusiness business_{startOfDay(QDate(2026, 5, 4)) + 9h, 2, 7 + seed_};
    QRandomGenerator random_{seed_};
    const QStringList goods_{sampleId(u"product-Кола 0.5 л"_s), sampleId(u"product-Цэвэр ус 0.5 л"_s)};
    const QString storage_ = sampleId(u"storage-peace"_s);
    QStringList members_;
    // From the field, such as an item id followed by " price", to the till number and that till's
    // last text.
    std::map<QString, std::map<int, QString>> words_;
    std::map<QString, QStringList> codes_;
    std::map<QString, Thousandths> stock_;
    int receipts_ = 0, stamp_ = 0;
};

/// Whoever has no line makes codes, prints their labels, and changes the price of the same goods.
TEST_F(HourOfGoods, CodesStayWhenTheirProductIsChangedBehindThem) {
    // This test notes no words, so check() looks at the codes, the stock, the receipts and the
    // refusals but passes any price.
    first().line().state = PlayedLine::down;
    makeCodes(first());
    for (const QString& item : goods_) {
        Product product = first().product(item);
        product.price = Tugriks(4321);
        first()->catalog().products().save(product);
    }
    // The line is back, and the news come before this till's own has gone.
    first().line().state = PlayedLine::up;
    business_.finish(first()->host().carryOut(SyncPullCommand()));
    business_.synchronise();
    for (const auto& till : business_.tills())
        check(*till);
}

TEST_F(HourOfGoods, NothingThatWasEnteredIsGone) {
    // By default it is a quarter of one.
    const int hours = qEnvironmentVariableIntValue("ZEQ_EDITORS_HOURS"), rounds = hours > 0 ? 120 : 30;
    for (int hour = 0; hour < std::max(1, hours) && !HasFailure(); ++hour) {
        SCOPED_TRACE(hour);
        for (int round = 0; round < rounds; ++round) {
            // The second till has its line in rounds 0 to 9, loses it in 10 to 19, has it again in
            // 20 to 29, and so on.
            business_.tills()[1]->line().state = round / 10 % 2 ? PlayedLine::down : PlayedLine::up;
            for (const auto& till : business_.tills()) {
                change(*till);
                // Longer steps would pass in jumps, which no line takes.
                business_.pass(std::chrono::seconds(5 + oneOf(20)));
            }
        }
        business_.synchronise();
        business_.synchronise();
        for (const auto& till : business_.tills())
            check(*till);
        // Later hours must show words of their own: a value from an earlier hour would otherwise
        // still pass for a field that has been rewritten since. Codes, stock and receipts are
        // kept, as they only grow.
        words_.clear();
    }
}

}  // namespace
}  // namespace zeq

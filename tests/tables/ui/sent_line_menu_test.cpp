/*
 * Checks which entries the menu of a sent line offers for a quantity, a note and a possible
 * refusal, and what they do. Each case runs the work of all its entries and adds up what they
 * took, so texts, enabled state and effect are checked in one pass.
 */
#include "app/tables/ui/sent_line_menu.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

using namespace zeq;

TEST(SentLineMenu, OffersWhatTheQuantityAllows) {
    struct {
        qint64 quantity;
        QString note;
        QString refusal;
        QStringList texts;
    } const cases[] = {
        {1000, {}, {}, {u"Цуцлах"_s, u"Мөр шилжүүлэх"_s}},
        {1500, {}, {}, {u"Нэгийг цуцлах"_s, u"Бүгдийг цуцлах"_s, u"Мөр шилжүүлэх"_s}},
        {2000,
         u"Хурдан, 1 × Сонгиногүй"_s,
         {},
         {u"Нэгийг цуцлах"_s, u"Нэгийг цуцлах – Сонгиногүй"_s, u"Бүгдийг цуцлах"_s, u"Мөр шилжүүлэх"_s}},
        {3000, {}, u"Цуцлах эрх алга"_s, {u"Цуцлах"_s, u"Цуцлах эрх алга"_s, u"Мөр шилжүүлэх"_s}},
    };
    for (const auto& one : cases) {
        Thousandths taken;
        int moves = 0;
        const auto take = [&](Thousandths quantity, const QString& remark) {
            // An entry may hand over just a remark that the note really has. Those with a remark
            // aren't added up, which keeps the sum below the same with and without a note.
            EXPECT_TRUE(one.note.contains(remark));
            if (remark.isEmpty()) taken += quantity;
        };
        const SentLineActions actions{take, [&] { ++moves; }};
        QStringList texts;
        for (const auto& entry : sentLineEntries(
                 {.note = one.note, .quantity = Thousandths(one.quantity), .refusal = one.refusal},
                 actions)) {
            texts << entry.row.text;
            // An entry without work has to look disabled, as the refused cancelling and the line
            // with its reason do.
            EXPECT_EQ(entry.row.enabled, bool(entry.work));
            if (entry.work) entry.work();
        }
        EXPECT_EQ(texts, one.texts);
        EXPECT_EQ(moves, 1);
        // Running all entries takes one and then the whole line: for 1500 that is 1000 + 1500 =
        // 2500. A single piece has one entry for both, so it is counted once, and a refusal leaves
        // 0. Moving the line is offered in each case.
        const qint64 both = one.quantity > 1000 ? one.quantity + 1000 : one.quantity;
        EXPECT_EQ(taken.value, one.refusal.isEmpty() ? both : 0);
    }
}

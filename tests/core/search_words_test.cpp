/*
 * Tests the product search: whether typed words fit a text at all, and how well, as a rank where a
 * smaller number is better.
 */
#include "app/core/search_words.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "app/core/literals.h"

namespace zeq {

TEST(SearchWords, FindWhatWasMeant) {
    struct Case {
        QString typed, text;
        bool fits;
    };
    // Words may stand in another order, and a hyphen counts as a space. With several words each
    // must begin a word of the text, while a single one may lie inside: "алх" finds "талх", "алх
    // атар" doesn't. A 5 is not found in 0.5. All words must stand in one line of the text, and a
    // blank search fits.
    for (const Case& each : std::vector<Case>{{u" СҮҮ 1 л"_s, u"Сүү 3.2% 1 л"_s, true},
                                              {u"сүү 1л"_s, u"Сүү 3.2% 1 л"_s, true},
                                              {u"1 л сүү"_s, u"Сүү 3.2% 1л"_s, true},
                                              {u"сүү 2"_s, u"Сүү 3.2% 1 л"_s, false},
                                              {u"цэвэр 0.5"_s, u"Цэвэр ус 0.5 л"_s, true},
                                              {u"цэвэр 5"_s, u"Цэвэр ус 0.5 л"_s, false},
                                              {u"кока кола"_s, u"Кока-Кола"_s, true},
                                              {u"кока-кола"_s, u"Кока Кола"_s, true},
                                              {u"талх атар"_s, u"Атар талх"_s, true},
                                              {u"алх атар"_s, u"Атар талх"_s, false},
                                              {u"алх"_s, u"Атар талх"_s, true},
                                              {u"сүү ундаа"_s, u"Сүү\nУндаа"_s, false},
                                              {u"ундаа"_s, u"Сүү\nУндаа"_s, true},
                                              {u"%"_s, u"Сүү 1 л"_s, false},
                                              {u" "_s, u"Сүү"_s, true}}) {
        EXPECT_EQ(SearchWords(each.typed).fit(each.text), each.fits)
            << each.typed.toStdString() << ": " << each.text.toStdString();
        // The text is already lowercase here and "СҮҮ" still fits, so SearchWords lowers what was
        // typed.
        EXPECT_EQ(SearchWords(each.typed, Qt::CaseSensitive).fit(each.text.toLower()), each.fits);
    }
}

TEST(SearchWords, TellWhichNameFitsBest) {
    const SearchWords words(u"сүү 1 л"_s);
    int last = -1;
    for (const QString& name : {u"Сүү 1 л"_s, u"Сүү 1 литр"_s, u"Сүү 3.2% 1 л"_s, u"Бүйлсний сүү 1 л"_s,
                                u"Үнээний сүү 3.2% 1 л"_s, u"Айраг, хусүү 1 л"_s, u"Талх"_s}) {
        const int fit = int(words.fitOf(name));
        // Ranks run from 0 for the same name to 6 for no fit, without a gap.
        EXPECT_EQ(fit, last + 1) << name.toStdString();
        last = fit;
    }
}

}  // namespace zeq

/*
 * Tests the product code helpers: which typed digits become an EAN-13, where its bars stand, and
 * how large a QR code gets. Expected values are written out, and a text that can't be coded must
 * give an empty result.
 */
#include "app/codes/codes.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"

namespace zeq {

TEST(Ean13, NormalisesCodes) {
    // An empty second value means refused. 590123412345 lacks its check digit: the weighted sum is
    // 83, so 7 is added. 036000291452 already ends in a valid UPC-A check digit, so it gets a
    // leading 0 instead.
    const std::pair<QString, QString> cases[] = {{u"5901234123457"_s, u"5901234123457"_s},
                                                 {u" 590123 412345"_s, u"5901234123457"_s},
                                                 {u"590123412345"_s, u"5901234123457"_s},
                                                 {u"036000291452"_s, u"0036000291452"_s},
                                                 {u"5901234123458"_s, {}},
                                                 {u"590123412345a"_s, {}},
                                                 {u"12345"_s, {}}};
    for (const auto& [code, digits] : cases)
        EXPECT_EQ(normalizeEan13(code).value_or(QString()), digits) << code.toStdString();
}

TEST(Ean13, HasTheBarsOfTheStandard) {
    const auto bars = ean13Bars(u"5901234123457"_s);
    ASSERT_TRUE(bars);
    std::string modules(Ean13Bars::modules, '0');
    for (const CodeBar& bar : bars->bars)
        modules.replace(size_t(bar.start), size_t(bar.width), size_t(bar.width), '1');
    EXPECT_EQ(modules,
              "101"
              "000101101001110110011001001101111010011101"
              "01010"
              "110011011011001000010101110010011101000100"
              "101");
    EXPECT_EQ(std::ranges::count_if(bars->bars, &CodeBar::guard), 6);
    EXPECT_EQ(ean13Caption(bars->digits), u"5 901234 123457"_s);
}

TEST(QrCode, GrowsWithItsTextAndRefusesTooMuch) {
    const auto little = qrModules(u"ZEQ"_s);
    ASSERT_TRUE(little);
    EXPECT_EQ(little->size, 21);
    // The upper left finder pattern.
    for (int i = 0; i < 7; ++i)
        EXPECT_TRUE(little->at(0, i) && little->at(i, 0));
    EXPECT_FALSE(little->at(1, 1));
    // In UTF-8 this is 49 bytes. A side is 17 + 4 × version, so 33 means version 4.
    EXPECT_EQ(qrModules(u"Өргөө дэлгүүр, Улаанбаатар"_s)->size, 33);
    EXPECT_FALSE(qrModules(QString(3000, u'Ө')));
}

}  // namespace zeq

/*
 * Checks the text of the bill that guests see before they pay, line by line, and that parts
 * without a value leave no empty line or label behind. The paper is described as data, turned into
 * lines by a test helper and also kept as pictures in two widths. The sums come ready-made in the
 * data.
 */
#include "app/tables/bill_paper.h"

#include <gmock/gmock.h>

#include "app/printing/paper_painter.h"
#include "tests/printing/papers.h"

using namespace zeq;
using testing::Contains;

TEST(BillPaper, LeavesOutWhatThereIsNot) {
    // The amounts fit together: 10% of 21 500 is 2 150, leaving 19 350; 5% of that is 967.5,
    // rounded to 968; together 20 318. The discount is given as a positive amount and gets its
    // minus on the paper.
    BillPaperData bill{.branchName = u"Төв салбар"_s,
                       .branchAddress = u"Сөүлийн гудамж 3"_s,
                       .tableName = u"7"_s,
                       .printTime = u"12:05"_s,
                       .guests = 4,
                       .waiter = u"Сараа"_s,
                       .lines = {{u"2 × Хуушуур"_s, Tugriks(9000)}, {u"Шөл"_s, Tugriks(12500)}},
                       .itemsTotal = Tugriks(21500),
                       .discount = BillPaperData::Amount{u"Хөнгөлөлт 10%"_s, Tugriks(2150)},
                       .serviceCharge = BillPaperData::Amount{u"Үйлчилгээ 5%"_s, Tugriks(968)},
                       .due = Tugriks(20318)};
    EXPECT_EQ(
        linesOf(billPaper(bill, {})),
        (QStringList{u"Төв салбар"_s, u"Сөүлийн гудамж 3"_s, u"ТООЦОО"_s, u"Төлбөрийн баримт биш"_s,
                     u"Ширээ: 7 · 4 зочин | 12:05"_s, u"Ажилтан: Сараа"_s, u"2 × Хуушуур | 9 000"_s,
                     u"Шөл | 12 500"_s, u"Дүн | 21 500"_s, u"Хөнгөлөлт 10% | -2 150"_s,
                     u"Үйлчилгээ 5% | 968"_s, u"Төлөх | 20 318₮"_s, u"QR ба И-баримт төлсний дараа."_s}));
    keepPicture(u"bill-80"_s, billPaper(bill, {}));
    keepPicture(u"bill-58"_s, billPaper(bill, {PaperWidth::mm58}));

    // Zero guests means that the number isn't known, so the table's line loses that part but keeps
    // table and time.
    bill.guests = 0;
    bill.waiter.reset();
    bill.discount.reset();
    const QStringList lines = linesOf(billPaper(bill, {}));
    EXPECT_THAT(lines, Contains(u"Ширээ: 7 | 12:05"_s));
    EXPECT_TRUE(lines.filter(u"Хөнгөлөлт"_s).isEmpty());
}

/*
 * Checks report tabs against figures worked out from the books by plain loops. A month of business
 * is lived through, then `compareAll` takes the tabs with different days, searches and filters,
 * and `compare` sets what the board shows beside what `ExpectedFigures` says. This happens first
 * with the server's books and then, with the server stopped, with the till's own database.
 * `isOnline` must match the server's state, since both the waiting and the expected texts depend
 * on it. At the end, sums read day by day must equal those read at once.
 */
#include "app/database/database.h"
#include "app/reports/report_board.h"
#include "app/reports/reports_module.h"
#include "app/server/till_access.h"
#include "tests/reports/busy_month.h"
#include "tests/reports/expected_figures.h"

namespace zeq {
namespace {

class ReportFigures : public BusyMonth {
  protected:
    /// What the tab shows once its figures are there.
    std::multiset<QString> shown(const ReportTabDefinition& tab, const ReportTab& choice) {
        ReportBoard board(till->reports(), nullptr);
        board.show(tab, choice);
        // Content alone isn't enough: its source must fit, too. Online, content marked as this
        // till's is waited out; offline, it is the one wanted. Otherwise figures of one source
        // could be compared with the books of the other.
        until([&] {
            const auto& content = *board.content();
            // What no server is asked for is this till's.
            return content && !content->isWaiting &&
                   (!tab.requests || content->source.isEmpty() ||
                    content->source.startsWith(u"Энэ касс"_s) != isOnline);
        });
        return figuresOf(**board.content());
    }

    void compare(const PlainBooks& books, const QString& name, const ReportTabDefinition& tab,
                 const ReportTab& choice) {
        QStringList trace{name, formatDateRange(choice.days), choice.search};
        for (auto each = choice.choices.begin(); each != choice.choices.end(); ++each)
            trace += each.key() + u'=' + each.value();
        SCOPED_TRACE(trace.join(u' ').toStdString());
        const auto expected = ExpectedFigures(books, till->host(), choice, isOnline).of(name);
        ASSERT_TRUE(expected) << "nobody worked out what this tab should show";
        const auto found = shown(tab, choice);
        QStringList missing, unexpected;
        // Both sets are sorted, as `set_difference` needs, and repeats count: a row expected once
        // but shown twice is listed as unexpected once.
        std::ranges::set_difference(*expected, found, std::back_inserter(missing));
        std::ranges::set_difference(found, *expected, std::back_inserter(unexpected));
        EXPECT_TRUE(missing.isEmpty()) << missing.join(u'\n').toStdString();
        EXPECT_TRUE(unexpected.isEmpty()) << unexpected.join(u'\n').toStdString();
    }

    /// Every tab: of the month, a week, a day and nothing, and of what each filter and a search leave.
    void compareAll(const PlainBooks& books) {
        const DateRange month{firstDay, lastDay};
        for (const ReportDefinition& report : reportDefinitions()) {
            for (const ReportTabDefinition& tab : report.tabs) {
                if (!tab.content) continue;
                const QString name = report.id + u'-' + tab.slug;
                // The week runs from nine to three days before the last day. The last range ends
                // before the first day, so it shows how tabs look with nothing in them.
                for (const DateRange& days :
                     {month, DateRange{lastDay.addDays(-9), lastDay.addDays(-3)}, DateRange{lastDay, lastDay},
                      DateRange{firstDay.addDays(-9), firstDay.addDays(-2)}})
                    compare(books, name, tab, {.days = days});
                if (!tab.searchHint.isEmpty()) compare(books, name, tab, {.days = month, .search = u"ал"_s});
                for (const ReportFilter& filter :
                     tab.filters ? tab.filters(till->host()) : std::vector<ReportFilter>()) {
                    for (const PickerOption& option : filter.options)
                        compare(books, name, tab, {.days = month, .choices = {{filter.key, option.value}}});
                }
            }
        }
    }

    /// The other branch sells, too: no report of this one may tell of it.
    void sellElsewhere() {
        shop::Book& book = server.cafe().book;
        const auto orders = book.rows(u".order"_s);
        int left = 5;
        for (const auto& [id, order] : orders) {
            if (order.contains("returns") || !left--) continue;
            // The copy gets a key of its own, so it stands beside the original, and gives up the
            // original's receipt. Orders with returns are passed over.
            Json copy = order;
            copy.erase("receipt_id");
            copy["branch_id"] = shop::sampleId(u"branch-zaisan"_s);
            book.put(u".order"_s, id + u"-copy"_s, copy);
        }
    }

    bool isOnline = true;
};

TEST_F(ReportFigures, AreThoseOfTheBooks) {
    liveThrough();
    sellElsewhere();
    {
        SCOPED_TRACE("from the server");
        PlainBooks books = booksOf(server.cafe().book);
        books.days = days;
        const auto hasService = [](const PlainReturn& back) { return back.lines.size() > 1; };
        // Makes sure the month holds a return of more than one line; without one, the comparison
        // would pass without trying that case.
        EXPECT_TRUE(std::ranges::any_of(books.returns, hasService)) << "no service charge went back";
        compareAll(books);
    }
    server.stop();
    // Changes together with the server, before anything is compared again. The till is opened
    // anew, and its staff must be there before anyone can sign in.
    isOnline = false;
    till.reset();
    openTill();
    until([&] { return till->access().staffOffered()->size() > 0; });
    signIn();
    // A refund that never went counts no more.
    const auto refund = till->database().first<LocalPaymentRequestRow>("WHERE purpose = 'refund'");
    ASSERT_TRUE(refund);
    // Must come before the books are read from the database, so that both sides see the refund as
    // not gone.
    till->host().write(CheckPaymentRequestChange{{}, refund->reference, false});
    {
        SCOPED_TRACE("from this till");
        PlainBooks books = booksOf(till->database());
        books.days = days;
        compareAll(books);
    }

    // Days, thirds of months and months have sums of their own: they tell the same.
    TillSums& sums = till->reports().sums();
    const auto amountsIn = [&sums](std::map<QString, qint64>& amounts, SumTopic topic, DateRange days) {
        // Amount and quantity go into one number, which means nothing by itself: it only has to
        // come out the same both ways.
        for (const TillSum& sum : waitFor(sums.read(topic, days)))
            amounts[sum.key + sum.part] += sum.amount.value + sum.quantity.value;
    };
    for (const SumTopic topic : {SumTopic::products, SumTopic::stock, SumTopic::taxes, SumTopic::payments}) {
        std::map<QString, qint64> byDay, atOnce;
        for (QDate day = firstDay; day <= lastDay.addDays(1); day = day.addDays(1))
            amountsIn(byDay, topic, {day, day});
        amountsIn(atOnce, topic, {firstDay, lastDay.addDays(1)});
        // Two empty maps would be equal, too, so there must be something to compare.
        EXPECT_FALSE(atOnce.empty());
        EXPECT_EQ(byDay, atOnce);
    }
}

}  // namespace
}  // namespace zeq

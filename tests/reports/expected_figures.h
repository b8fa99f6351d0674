#pragma once

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/members/member.h"
#include "app/members/member_tier.h"
#include "app/reports/report_content.h"
#include "tests/reports/plain_books.h"

namespace zeq {

/// All that a report shows, a text for each figure, bar and row: "vat: 1 200 ₮", "Латте | Кофе | 2 ш".
std::multiset<QString> figuresOf(const ReportContent& content);

/// The same worked out from the books by plain loops.
class ExpectedFigures {
  public:
    using Figures = std::multiset<QString>;

    /// `isOnline`: the books are the server's.
    ExpectedFigures(const PlainBooks& books, const Host& host, ReportTab tab, bool isOnline);

    /// `tab`: "finance-overview". None: nobody has worked it out.
    std::optional<Figures> of(const QString& tab);

  private:
    struct Taxes {
        qint64 vat = 0, city = 0;
    };
    enum Flow { inbound = 1, outbound = -1 };

    void finance();
    void discounts();
    void payments();
    void closes();
    void taxes();
    void itemsSold();
    void stockFlow(Flow flow);
    void membersOverview();
    void purchases();
    void credit();
    void suppliersOverview();
    void suppliers();
    void deliveries();
    void supplierItems();
    void cashiers();
    void workDays();
    void branches();
    void tills();

    void figure(const QString& name, const QString& value) { figures_.insert(name + u": "_s + value); }
    void row(const QStringList& cells) { figures_.insert(cells.join(u" | "_s)); }
    void bar(const QString& chart, const QString& label, qint64 value, const QString& text);
    void moneyBars(const QString& chart, const std::map<QString, qint64>& values);
    void cashierShares();

    const Product& product(const QString& id) const;
    QString supplierOf(const QString& productId) const;
    bool findsSupplier(const QString& name) const;
    std::optional<QStringList> wantedMember(const QString& id) const;
    /// A line's own taxes, in hundredths, each rounded.
    Taxes taxesOf(const PlainLine& line) const;
    /// Those of a receipt: what each line's come to exactly, rounded once.
    Taxes taxesOf(const std::vector<PlainLine>& lines) const;
    /// What a receipt declares when goods have come back.
    std::vector<PlainLine> linesLeftOf(const PlainSale& sale) const;

    PlainBooks all_;
    const Host& host_;
    ReportTab tab_;
    bool isOnline_;
    /// Of the tab's days and the till's branch.
    PlainBooks books_;
    Figures figures_;
};

}  // namespace zeq

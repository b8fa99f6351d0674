/*
 * Works out what the tabs on members, cashiers, branches and tills should show. Sums of the tab's
 * days come from `books_`; `all_` serves where the past or the whole matters, such as a member's
 * first purchase, last visit or present debt. `wantedMember` gives the name cells of a member and
 * applies the search and the tier filter for the members' tables. `cashierShares` writes the
 * figures and bars that the two cashier tabs have in common.
 */
#include "app/admin/branch.h"
#include "tests/reports/expected_figures.h"
#include "tests/reports/expected_texts.h"

namespace zeq {

// Gives name, phone and tier, or nothing when the id is unknown or the search or the chosen tier
// leaves the member out. Callers take nothing as "no row".
std::optional<QStringList> ExpectedFigures::wantedMember(const QString& id) const {
    for (const MemberProfile& member : *host_.answer(MembersQuery{})) {
        if (member.id != id || !tab_.finds({member.name, member.phone})) continue;
        QString tier = u"Түвшингүй"_s;
        for (const MemberTier& each : *host_.answer(MemberTiersQuery{})) {
            if (each.id == member.tierId) tier = each.name;
        }
        const QString wanted = tab_.choices.value(u"tier"_s);
        if (wanted.isEmpty() || member.tierId == wanted) return QStringList{member.name, member.phone, tier};
    }
    return {};
}

void ExpectedFigures::membersOverview() {
    std::map<QString, qint64> bought;
    qint64 receipts = 0, charged = 0, repaid = 0, sum = 0, added = 0;
    for (const PlainSale& sale : books_.sales) {
        if (sale.member.isEmpty()) continue;
        bought[sale.member] += sale.due;
        ++receipts;
        sum += sale.due;
    }
    for (const auto& [id, amount] : bought) {
        // Dereferenced without a check, so this tab must come without a search or a tier, and
        // every buyer must be among the host's members.
        bar(u"members-overview-top"_s, wantedMember(id)->front(), amount, money(amount));
        // A member is new when `all_` has no sale to them before the first of the tab's days. One
        // earlier purchase, however old, makes them a returning one.
        added += std::ranges::none_of(all_.sales, [&, id = id](const PlainSale& sale) {
            return sale.member == id && sale.time < startOfDay(tab_.days.start);
        });
    }
    for (const PlainDebt& entry : books_.debts) {
        charged += entry.type == u"sale" ? entry.amount : 0;
        // Repayments are below zero in the books, so taking them away gives a positive sum.
        repaid -= entry.type == u"repayment" ? entry.amount : 0;
    }
    moneyBars(u"members-overview-share"_s,
              {{u"Гишүүн"_s, sum}, {u"Гишүүн биш"_s, dueOf(books_.sales) - sum}});
    // Whoever bought is either new or returning: of 10 buyers with 3 new, 7 came back.
    const qint64 again = qint64(bought.size()) - added;
    bar(u"members-overview-new-returning"_s, u"Шинэ"_s, added, count(added));
    bar(u"members-overview-new-returning"_s, u"Давтан"_s, again, count(again));
    figure(u"members-receipts"_s, count(receipts));
    figure(u"members-charged"_s, money(charged));
    figure(u"members-repaid"_s, money(repaid));
}

void ExpectedFigures::purchases() {
    std::map<QString, std::vector<const PlainSale*>> bought;
    // Sales without a member gather under the empty id, and it is `wantedMember` finding nobody
    // for it that keeps them out of the table.
    for (const PlainSale& sale : books_.sales)
        bought[sale.member].push_back(&sale);
    for (const auto& [id, sales] : bought) {
        const auto names = wantedMember(id);
        if (!names) continue;
        Instant last{};
        // The last purchase is looked up in all sales, so its date can lie after the tab's days.
        for (const PlainSale& sale : all_.sales)
            last = sale.member == id ? std::max(last, sale.time) : last;
        qint64 sum = 0;
        for (const PlainSale* sale : sales)
            sum += sale->due;
        row(*names +
            QStringList{count(qint64(sales.size())), money(sum), formatSlashDate(businessDay(last))});
    }
}

void ExpectedFigures::credit() {
    for (const MemberProfile& member : *host_.answer(MembersQuery{})) {
        const auto names = wantedMember(member.id);
        qint64 owed = 0, charged = 0, repaid = 0;
        // What is owed is the sum of all entries ever, charges above zero and repayments below: 8
        // 000 charged and 5 000 repaid leave 3 000. The tab's days limit only the two sums after
        // it.
        for (const PlainDebt& entry : all_.debts)
            owed += entry.member == member.id ? entry.amount : 0;
        for (const PlainDebt& entry : books_.debts) {
            if (entry.member != member.id) continue;
            charged += entry.type == u"sale" ? entry.amount : 0;
            repaid -= entry.type == u"repayment" ? entry.amount : 0;
        }
        // A member who may not buy on credit is still listed while anything is owed, charged or
        // repaid.
        if (!names || (!member.loanEnabled && !owed && !charged && !repaid)) continue;
        // The till writes nothing as "—", the server as 0.
        const auto text = [this](qint64 sum) { return sum || isOnline_ ? money(sum) : dash; };
        // A limit of zero means no limit, not that nothing may be owed.
        const QString limit = member.creditLimit.isZero() ? u"Хязгааргүй"_s : money(member.creditLimit.value);
        row(*names + QStringList{money(owed), limit, text(charged), text(repaid)});
    }
}

// Ignores the search: it narrows the table of either tab, but the shares stay those of all
// cashiers' sales.
void ExpectedFigures::cashierShares() {
    std::map<QString, qint64> sales;
    for (const PlainSale& sale : books_.sales)
        sales[sale.cashier] += sale.due;
    const qint64 all = dueOf(books_.sales);
    figure(u"staff-sales"_s, QString::number(sales.size()));
    figure(u"Нэг кассчны дундаж"_s, average(all, qint64(sales.size())));
    for (const auto& [name, sum] : sales)
        bar(u"staff-bars"_s, name, sum, share(sum, all));
}

void ExpectedFigures::cashiers() {
    struct Sum {
        qint64 receipts = 0, discounts = 0, returns = 0, sales = 0;
    };
    std::map<QString, Sum> sums;
    for (const PlainSale& sale : books_.sales) {
        ++sums[sale.cashier].receipts;
        sums[sale.cashier].sales += sale.due;
        sums[sale.cashier].discounts += discountOf(sale);
    }
    // A return counts for the cashier who took it back, who may have sold nothing in these days.
    // Such an entry has no receipts and gets no row.
    for (const PlainReturn& back : books_.returns)
        sums[back.cashier].returns += paidFor(back);
    for (const auto& [name, sum] : sums) {
        if (tab_.finds({name}) && sum.receipts)
            row({name, count(sum.receipts), money(-sum.discounts), money(-sum.returns),
                 average(sum.sales, sum.receipts), money(sum.sales)});
    }
    cashierShares();
}

void ExpectedFigures::workDays() {
    // One row for each cashier and business day, so two cashiers on one day make two rows.
    std::map<std::pair<QDate, QString>, std::vector<PlainSale>> days;
    for (const PlainSale& sale : books_.sales)
        days[{businessDay(sale.time), sale.cashier}].push_back(sale);
    for (const auto& [place, sales] : days) {
        // Starting from the far ends lets the first sale set both times. No group is empty, as a
        // sale creates it.
        Instant first = Instant::max(), last{};
        for (const PlainSale& sale : sales) {
            first = std::min(first, sale.time);
            last = std::max(last, sale.time);
        }
        if (tab_.finds({place.second}))
            row({formatSlashDate(place.first), place.second, clockText(first), clockText(last),
                 count(qint64(sales.size())), money(dueOf(sales))});
    }
    cashierShares();
}

void ExpectedFigures::branches() {
    if (!isOnline_) {
        figures_.insert(u"Салбаруудыг харьцуулахад сервертэй холбогдсон байх ёстой."_s);
        return;
    }
    // An empty id stands for all branches together. That row is worked out from the sales again,
    // so its average is over all receipts and not an average of the branches' averages. It gets no
    // bar.
    const auto compare = [this](const QString& name, const QString& id) {
        qint64 receipts = 0, sum = 0, returned = 0, taxes = 0;
        for (const PlainSale& sale : books_.sales) {
            if (!id.isEmpty() && sale.branch != id) continue;
            ++receipts;
            sum += sale.due;
            taxes += taxesOf(sale.lines).vat + taxesOf(sale.lines).city;
        }
        for (const PlainReturn& back : books_.returns)
            returned += id.isEmpty() || back.branch == id ? paidFor(back) : 0;
        row({name, count(receipts), money(sum), average(sum, receipts), money(returned), tax(taxes)});
        if (!id.isEmpty()) bar(u"branches-overview-bars"_s, name, sum, money(sum));
    };
    for (const Branch& branch : *host_.answer(BranchListQuery{}))
        compare(branch.name, branch.id);
    compare(u"Нийт"_s, {});
}

void ExpectedFigures::tills() {
    // Expects that nothing waits to be sent and that each till is active. One moment, `heardOf`,
    // fills all three time columns, and the tab's days play no part.
    figure(u"this-till"_s, u"Бүгд илгээгдсэн"_s);
    const QString branch = tab_.choices.value(u"branch"_s);
    for (const PlainTill& till : all_.tills) {
        if (!branch.isEmpty() && till.branch != branch) continue;
        const QString time = formatSlashDateTime(till.heardOf);
        row({till.name, time, time, time, u"Идэвхтэй"_s});
    }
}

}  // namespace zeq

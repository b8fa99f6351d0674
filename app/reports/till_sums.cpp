/*
 * Keeps running sums of sales, returns and stock movements in local_sums, and answers reports from
 * them. A commit to a watched table sets an alarm, which starts addAll: it checks the form of the
 * sums and then adds new records in small slices, with markers telling how far it came. read()
 * brings the sums up to date first, cuts the days into steps, and merges what the steps find, from
 * the latest to the earliest. A few topics are asked of the records themselves, payments in
 * addition to their sums.
 */
#include "app/reports/till_sums.h"

#include <ranges>
#include <unordered_map>

#include "app/core/text.h"
#include "app/database/in_slices.h"
#include "app/database/outbox.h"
#include "app/database/read_beside.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/stock.h"
#include "app/reports/sum_writer.h"

namespace zeq {

template <>
std::span<const Name<SumTopic>> namesOf<SumTopic>() {
    // The name of `unfiled` also stands as a literal in the SQL of askedRecords, so the two have
    // to stay alike.
    static constexpr Name<SumTopic> names[] = {
        {SumTopic::cashiers, u"cashiers"},     {SumTopic::hours, u"hours"},
        {SumTopic::products, u"products"},     {SumTopic::discounts, u"discounts"},
        {SumTopic::members, u"members"},       {SumTopic::visits, u"visits"},
        {SumTopic::payments, u"payments"},     {SumTopic::taxes, u"taxes"},
        {SumTopic::unfiled, u"unfiled"},       {SumTopic::corrected, u"corrected"},
        {SumTopic::stock, u"stock"},           {SumTopic::credit, u"credit"},
        {SumTopic::deliveries, u"deliveries"},
    };
    return names;
}

namespace {

/// Days that are read in one step: a month or a third of one, which have sums of their own, or some days.
struct Step {
    DateRange days;
    // The spans to look up, both ends included. A day's span is its date as a number, as 20240531;
    // a whole month has day 00, as 20240500.
    qint64 first, last;
};

/// Other topics have no sums: their records are asked.
bool isKept(SumTopic topic) {
    return topic != SumTopic::corrected && topic != SumTopic::credit && topic != SumTopic::deliveries;
}

// Cuts the days into steps that follow each other without a gap or an overlap, so that nothing
// counts twice. From 30 April to 31 May 2024 a merged topic takes the span 20240430 and then the
// month's 20240500. Days that end before they start give no step, except for the two topics that
// take one step whatever the days.
std::vector<Step> stepsOf(SumTopic topic, DateRange days) {
    // Corrections are few, but each step would look at all of them.
    if (topic == SumTopic::visits || topic == SumTopic::corrected) return {{days, 0, 0}};
    // Topics with sums by month and by third. The cashiers are told day by day, and unfiled sales
    // are looked up one by one, so both read the spans of days.
    const bool isMerged = isKept(topic) && topic != SumTopic::cashiers && topic != SumTopic::unfiled;
    std::vector<Step> steps;
    for (QDate day = days.start; day <= days.end;) {
        const QDate monthEnd(day.year(), day.month(), day.daysInMonth());
        const MonthThird third = monthThirdOf(day);
        // No step runs over the end of a month: a range from 20240531 to 20240601 would also take
        // in 20240600, the sum of the whole of June.
        Step step{{day, std::min({day.addDays(isMerged ? 2 : 30), monthEnd, days.end})}, 0, 0};
        if (isMerged && day.day() == 1 && monthEnd <= days.end) {
            // The first day's span less one is that of the month: 20240501 becomes 20240500.
            step = {{day, monthEnd}, spanOf(day) - 1, spanOf(day) - 1};
        } else if (isMerged && day == third.first && third.last <= days.end) {
            step = {{day, third.last}, third.span, third.span};
        } else {
            // Single days stop at the end of their third, so that the next step can begin with a
            // whole one.
            if (isMerged) step.days.end = std::min(step.days.end, third.last);
            step.first = spanOf(day);
            step.last = spanOf(step.days.end);
        }
        steps.push_back(step);
        day = step.days.end.addDays(1);
    }
    return steps;
}

constexpr auto keptSums =
    "SELECT key, part, receipts, lines, quantity, gross, discount, amount, first_at, last_at, span, "
    "name, code, group_id FROM local_sums s "
    "WHERE registration = ?1 AND topic = ?2 AND span BETWEEN ?3 AND ?4 ";
// For unfiled sales, whose key is the sale's id. The sum isn't taken away when an e-receipt is
// accepted later, be it for the sale itself or for one that names it as its origin: it is passed
// over in reading.
constexpr auto notFiledSince =
    "AND NOT EXISTS (SELECT 1 FROM fiscal_filings WHERE sale_id = s.key AND state = 'accepted') "
    "AND NOT EXISTS (SELECT 1 FROM fiscal_filings WHERE origin_sale_id = s.key AND origin_sale_id IS NOT "
    "NULL AND kind = 'sale' AND state = 'accepted') ";

/// Records that are few or change later are asked themselves: key, part, lines, quantity and hundredths.
QByteArray askedRecords(SumTopic topic) {
    // The queries share their parameters: ?1 is the registration, ?2 the start of the first day
    // and ?3 the start of the day after the last. Amounts and quantities have to leave here in
    // hundredths and thousandths.
    switch (topic) {
        // Money that no sale names: repaid debts, unless that was taken back, and what came for a sale that
        // never was. And refunds that somebody gave up after the return was kept.
        case SumTopic::payments:
            // A declined refund is turned round to cancel what the return had added: one of 5000
            // gives -1 line and -500000 hundredths under "return". The sign of repayments is
            // turned as well. A reversal doesn't count when its outbox record was rejected,
            // blocked or put aside, so the repayment it was meant for stays in the sum.
            return "SELECT method_name, '', COUNT(*), 0, SUM(amount) * 100 FROM local_payment_requests "
                   "WHERE registration = ?1 AND started_at >= ?2 AND started_at < ?3 AND state = 'confirmed' "
                   "AND purpose = 'sale' AND detail = '' GROUP BY method_name "
                   "UNION ALL SELECT method_name, 'return', -COUNT(*), 0, -SUM(amount) * 100 "
                   "FROM local_payment_requests "
                   "WHERE registration = ?1 AND started_at >= ?2 AND started_at < ?3 AND state = 'declined' "
                   "AND purpose = 'refund' GROUP BY method_name "
                   "UNION ALL SELECT method_name, '', COUNT(*), 0, -SUM(amount) * 100 FROM "
                   "local_loan_entries e "
                   "WHERE registration = ?1 AND occurred_at >= ?2 AND occurred_at < ?3 "
                   "AND type = 'repayment' AND NOT EXISTS (SELECT 1 FROM local_loan_entries r "
                   "WHERE r.customer_id = e.customer_id AND r.type = 'reversal' AND r.method_id = e.id "
                   "AND NOT EXISTS (SELECT 1 FROM outbox_records WHERE operation_id = r.id "
                   "AND state IN ('rejected', 'blocked', 'aside'))) GROUP BY method_name";
        // A sale that was filed late has its taxes among the unfiled ones.
        case SumTopic::corrected:
            // Takes what was declared at first from the latest correction: 1200 after 1000 gives
            // 200. The first figure is the sale's own accepted filing, else its unfiled sum, which
            // is why that sum has to stay in the table, else 0. The days are those of the sale,
            // not of the correction. The plus before c.registration keeps SQLite from choosing an
            // index by that column.
            return "SELECT c.origin_sale_id, '', 1, 0, c.total_vat + c.total_city_tax - COALESCE("
                   "(SELECT total_vat + total_city_tax FROM fiscal_filings "
                   "WHERE sale_id = c.origin_sale_id AND state = 'accepted'), "
                   "(SELECT amount FROM local_sums WHERE registration = ?1 AND topic = 'unfiled' "
                   "AND key = c.origin_sale_id), 0) "
                   "FROM fiscal_filings c JOIN local_sales s ON s.id = c.origin_sale_id "
                   "WHERE +c.registration = ?1 AND c.origin_sale_id IS NOT NULL AND c.state = 'accepted' "
                   "AND s.completed_at >= ?2 AND s.completed_at < ?3 AND NOT EXISTS ("
                   "SELECT 1 FROM fiscal_filings later WHERE later.origin_sale_id = c.origin_sale_id "
                   "AND later.state = 'accepted' AND later.rowid > c.rowid)";
        case SumTopic::credit:
            return "SELECT customer_id, type, COUNT(*), 0, SUM(amount) * 100 FROM local_loan_entries "
                   "WHERE registration = ?1 AND occurred_at >= ?2 AND occurred_at < ?3 "
                   "GROUP BY customer_id, type";
        case SumTopic::deliveries:
            // A receipt that is in the mirror as well as among the local ones counts once, from
            // the mirror. Quantities there are in whole units and are multiplied, so 1.5 becomes
            // 1500; the local ones are taken as they are.
            return "SELECT item, '', COUNT(*), SUM(quantity), 0 FROM (SELECT l.value ->> '$.product_id' "
                   "item, "
                   "CAST(ROUND((l.value ->> '$.quantity_received') * 1000) AS INTEGER) quantity "
                   "FROM mirror_goods_receipts r, json_each(r.lines) l "
                   "WHERE r.received_at >= ?2 AND r.received_at < ?3 "
                   "UNION ALL SELECT l.value ->> '$.item_id', l.value ->> '$.quantity' "
                   "FROM local_goods_receipts r, json_each(r.lines) l WHERE r.registration = ?1 AND "
                   "r.received_at >= ?2 AND r.received_at < ?3 AND r.id NOT IN "
                   "(SELECT id FROM mirror_goods_receipts)) GROUP BY item";
        default:
            return {};
    }
}

/// Puts what several steps found of one thing together. The latest comes first: its names count.
class Merging {
  public:
    explicit Merging(bool byDay) : byDay_(byDay) {}

    /// Null: it went into one that is known, with its names.
    TillSum* add(TillSum sum, qint64 span) {
        // By day nothing is merged: each row stays by itself, and its date is read back from its
        // span. 20240531 gives 2024, 5 and 31.
        if (byDay_) {
            sum.day = QDate(int(span / 10'000), int(span / 100 % 100), int(span % 100));
            // The pointer holds until the next add(), which may move the vector's elements.
            return &sums.emplace_back(std::move(sum));
        }
        // Key and part are copied into the map before the sum is moved away below. On a known pair
        // try_emplace changes nothing and gives the place it has.
        const auto [place, isNew] = places_.try_emplace({sum.key, sum.part}, sums.size());
        if (!isNew) {
            sums[place->second] += sum;
            return nullptr;
        }
        return &sums.emplace_back(std::move(sum));
    }

    std::vector<TillSum> sums;

  private:
    bool byDay_;
    struct Hash {
        size_t operator()(const std::pair<QString, QString>& place) const {
            return qHash(place.first) ^ qHash(place.second);
        }
    };
    // Indices and not pointers, as `sums` moves its elements when it grows.
    std::unordered_map<std::pair<QString, QString>, size_t, Hash> places_;
};

void readKept(Database& database, SumTopic topic, const Step& step, Merging& merging) {
    QByteArray sql = keptSums;
    if (topic == SumTopic::unfiled) sql += notFiledSince;
    // Within a step, too, the latest span comes first, as Merging expects.
    sql += "ORDER BY span DESC";
    Rows rows = database.query(sql, readRegistrationId(database), wireText(topic), step.first, step.last);
    while (rows.next()) {
        TillSum* added = merging.add({.key = rows.get<QString>(0),
                                      .part = rows.get<QString>(1),
                                      .receipts = rows.get<qint64>(2),
                                      .lines = rows.get<qint64>(3),
                                      .quantity = rows.get<Thousandths>(4),
                                      .gross = rows.get<Hundredths>(5),
                                      .discount = rows.get<Hundredths>(6),
                                      .amount = rows.get<Hundredths>(7),
                                      .firstAt = rows.get<Instant>(8),
                                      .lastAt = rows.get<Instant>(9)},
                                     rows.get<qint64>(10));
        // Names are set on new sums alone. Had they been given to add(), operator+= would put the
        // names of this older row over the later ones.
        if (!added) continue;
        added->name = rows.get<QString>(11);
        added->code = rows.get<QString>(12);
        added->groupId = rows.get<QString>(13);
    }
}

void readAsked(Database& database, const QByteArray& sql, const DateRange& days, Merging& merging) {
    // The end is the start of the day after the last one, which the queries leave out with `<`; so
    // the last day counts in full.
    Rows rows = database.query(sql, readRegistrationId(database), startOfDay(days.start),
                               startOfDay(days.end.addDays(1)));
    while (rows.next()) {
        merging.add({.key = rows.get<QString>(0),
                     .part = rows.get<QString>(1),
                     .lines = rows.get<qint64>(2),
                     .quantity = rows.get<Thousandths>(3),
                     .amount = rows.get<Hundredths>(4)},
                    0);
    }
}

/// Changes with what stands in the sums: those of another form are made again.
const QString presentForm = u"2"_s;

/// How many records are read at once: some of them have a hundred lines.
constexpr int portion = 4;

/// The last record of a table that has been summed up. It stands among the sums, so that a commit has both.
class Marker {
  public:
    Marker(Database& database, const QString& table) : database_(database), table_(table) {}

    // Empty when nothing has been read yet. The queries then find no rowid for it, take 0 and
    // begin with the first record.
    QString last() const {
        const auto row = database_.find<LocalSumRow>(QString(), u"read"_s, 0, table_, QString());
        return row ? row->name : QString();
    }
    void set(const QString& id) { database_.put(LocalSumRow{.topic = u"read"_s, .key = table_, .name = id}); }

  private:
    Database& database_;
    QString table_;
};

template <class Row>
std::vector<Row> newRows(Database& database, const Marker& marker, int most) {
    const QByteArray name = tableOf<Row>().name();
    return database.all<Row>(
        "WHERE rowid > COALESCE((SELECT rowid FROM " + name + " WHERE id = ?), 0) ORDER BY rowid LIMIT ?",
        marker.last(), most);
}

// Tells how it stands when the sale is summed up. What is accepted afterwards is seen to by
// notFiledSince.
bool isFiled(Database& database, const QString& saleId) {
    return database
        .value<qint64>("SELECT 1 FROM fiscal_filings WHERE sale_id = ? AND state = 'accepted'", saleId)
        .has_value();
}

// Nothing comes back for a snapshot that fails to be read; the failure is reported. The time of
// completion is the row's, whatever the snapshot says.
std::optional<LocalReceipt> receiptOf(const LocalSaleRow& row) {
    try {
        const Json json = parseJson(row.snapshot.toUtf8()).value_or(Json());
        LocalReceipt sale = receiptFromJson(Fields(json, row.id));
        sale.completedAt = row.completedAt;
        return sale;
    } catch (const Failure&) {
        reportFailure(std::current_exception(), u"sum up a sale"_s);
        return {};
    }
}

bool addSales(Database& database, SumWriter& sums) {
    Marker marker(database, u"local_sales"_s);
    const auto rows = newRows<LocalSaleRow>(database, marker, portion);
    for (const LocalSaleRow& row : rows) {
        if (const auto sale = receiptOf(row))
            sums.addSale(row.registration, *sale, isFiled(database, row.id));
    }
    // The marker also passes sales that couldn't be read, or they would come again in each slice
    // and hold up those behind them.
    if (!rows.empty()) marker.set(rows.back().id);
    // A full portion may have more behind it. If it was just the last one, the next turn finds no
    // rows and ends.
    return rows.size() == portion;
}

bool addMovements(Database& database, SumWriter& sums) {
    Marker marker(database, u"local_stock_movements"_s);
    const auto rows = newRows<LocalStockMovementRow>(database, marker, 4 * portion);
    for (const LocalStockMovementRow& row : rows) {
        const bool isInbound = row.delta > Thousandths();
        // The quantity goes in without a sign, and the direction stands beside it: a delta of -3
        // becomes 3 that isn't inbound.
        sums.addMovement(row.registration, row.itemId, {row.storageId, row.source, isInbound},
                         isInbound ? row.delta : -row.delta, row.occurredAt);
    }
    if (!rows.empty()) marker.set(rows.back().id);
    return rows.size() == 4 * portion;
}

/// They needn't end in their order: up to the marker all are done, and behind it each has a mark of its own.
bool addReturns(Database& database, SumWriter& sums) {
    Marker marker(database, u"local_sale_returns"_s);
    const auto rows = database.all<LocalSaleReturnRow>(
        "WHERE rowid > COALESCE((SELECT rowid FROM local_sale_returns WHERE id = ?), 0) AND stage = 'done' "
        "AND NOT EXISTS (SELECT 1 FROM local_sums s WHERE s.registration = '' AND s.topic = 'returned' AND "
        "s.span = 0 AND s.key = local_sale_returns.id AND s.part = '') ORDER BY rowid LIMIT ?",
        marker.last(), portion);
    for (const LocalSaleReturnRow& row : rows) {
        // Marked before it is read, so that a return whose snapshot fails is reported once and not
        // tried again.
        database.put(LocalSumRow{.topic = u"returned"_s, .key = row.id});
        try {
            const Json json = parseJson(row.snapshot.toUtf8()).value_or(Json());
            const SaleReturnRecord record = saleReturnFromJson(Fields(json, row.id));
            const auto sold = database.find<LocalSaleRow>(row.saleId);
            const auto sale = sold ? receiptOf(*sold) : std::nullopt;
            // Without its sale, or with one that can't be read, the return is still handed on,
            // with a null.
            sums.addReturn(row.registration, record, sale ? &*sale : nullptr);
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"sum up a return"_s);
        }
    }
    if (rows.size() == portion) return true;
    // The marker moves up to the last return before the first that isn't done, or to the very last
    // when all are. If returns 1, 2 and 4 are done and 3 isn't, it stops at 2, and 4 is known by
    // its mark; once 3 is done and added, it moves on to 4. That is right only after a portion
    // that wasn't full, when no finished return is left to add.
    const auto last = database.value<QString>(
        "SELECT id FROM local_sale_returns WHERE rowid < COALESCE((SELECT MIN(+rowid) FROM "
        "local_sale_returns "
        "WHERE stage <> 'done'), ?) ORDER BY rowid DESC LIMIT 1",
        std::numeric_limits<qint64>::max());
    if (last && *last != marker.last()) marker.set(*last);
    return false;
}

}  // namespace

// Names that are empty in `later` leave the present ones as they are. Key, part and day aren't
// touched: the caller sees to it that they belong together.
TillSum& TillSum::operator+=(const TillSum& later) {
    if (!later.name.isEmpty()) name = later.name;
    if (!later.code.isEmpty()) code = later.code;
    if (!later.groupId.isEmpty()) groupId = later.groupId;
    receipts += later.receipts;
    lines += later.lines;
    quantity += later.quantity;
    gross += later.gross;
    discount += later.discount;
    amount += later.amount;
    firstAt = std::min(firstAt, later.firstAt);
    lastAt = std::max(lastAt, later.lastAt);
    return *this;
}

// Loan entries, payment requests and filings are watched because askedRecords reads them, so
// reports have to hear of them too. local_sums isn't among the tables, or summing up would wake
// itself. The watch is the last member and so the first to be destroyed, before the alarm and the
// run that its callback uses.
TillSums::TillSums(Database& database)
    : database_(database),
      changes_(database, tableSet("local_sales") | tableSet("local_sale_returns") |
                             tableSet("local_stock_movements") | tableSet("local_loan_entries") |
                             tableSet("local_payment_requests") | tableSet("fiscal_filings")),
      adding_([this] { return addAll(); }),
      commits_(changes_.watch([this] {
          mayHaveReturns_ = true;
          // Not within the sale: whoever sells the next one waits for nothing.
          if (!soon_.isSet()) soon_.set(5s, [this] { adding_.start(); });
      })) {}

Task<std::vector<TillSum>> TillSums::read(SumTopic topic, DateRange days) {
    co_await addUp();
    // A month of a large market's goods takes longer than a frame.
    co_return co_await readBeside(database_, [topic, days](Database& beside) {
        Merging merging(topic == SumTopic::cashiers);
        const QByteArray asked = askedRecords(topic);
        const std::vector<Step> steps = stepsOf(topic, days);
        // From the latest step to the earliest: Merging keeps the names of what it gets first.
        for (const Step& step : std::views::reverse(steps)) {
            if (isKept(topic)) readKept(beside, topic, step, merging);
            if (!asked.isEmpty()) readAsked(beside, asked, step.days, merging);
        }
        // `sums` is a member of a local object, so without the move it would be copied.
        return std::move(merging.sums);
    });
}

// Empties the whole table, in slices, if its form isn't the present one. The markers of the
// records and the marks of the returns go with it, so that everything is summed up again from the
// first record.
Task<> TillSums::checkForm() {
    Marker form(database_, u"form"_s);
    if (form.last() == presentForm) co_return;
    // What is left when the program ends meanwhile is nobody's sum.
    form.set({});
    // Years have millions of them.
    const auto removeSome = [&] {
        constexpr int most = 100;
        const int removed = database_.run(
            "DELETE FROM local_sums WHERE rowid IN (SELECT rowid FROM local_sums LIMIT ?)", most);
        // Set after the last rows are gone, since the removal takes the form's own row too. If
        // exactly 100 were left, one more turn removes none and sets it.
        if (removed < most) form.set(presentForm);
        return removed == most;
    };
    co_await inSlices(database_, removeSome);
}

Task<Done> TillSums::addAll() {
    // Has to come before any adding, which would otherwise mix two forms and lose its markers to
    // the removal.
    co_await checkForm();
    co_await inSlices(database_, [this] { return addSome(); });
    co_return Done{};
}

// One writer gathers the sums of all three kinds and writes them at the end. The markers have been
// moved by then, so both have to be part of the same commit: otherwise records would be lost or
// counted twice.
bool TillSums::addSome() {
    SumWriter sums(database_);
    // Both are called in every slice, so many sales don't keep the movements waiting.
    const bool moreSales = addSales(database_, sums), moreMovements = addMovements(database_, sums);
    // Once addReturns finds nothing more, it isn't called again until a watched table changes.
    mayHaveReturns_ = mayHaveReturns_ && addReturns(database_, sums);
    sums.write();
    return moreSales || moreMovements || mayHaveReturns_;
}

Task<Done> TillSums::addUp() {
    return adding_.run();
}

}  // namespace zeq

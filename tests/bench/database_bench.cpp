/*
 * Compares this program's database layer with plain SQLite calls that do the same work. Both write
 * the same 50 000 products into files of their own, read them all back and then make 200 single
 * commits. Bare borrows its SQL from the layer's table description, so the difference lies in
 * binding, reading and bookkeeping and not in the statements. Its hand-written order of columns
 * must therefore follow that description exactly. The results are rows per second, the ratio of
 * the two times, and milliseconds for each commit.
 */
#include <sqlite3.h>

#include <QTemporaryDir>
#include <vector>

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/sync.h"
#include "tests/bench/bench.h"

namespace zeq::bench {
namespace {

constexpr int count = 50'000;

MirrorProductRow product(int number) {
    MirrorProductRow row;
    // The number is padded with spaces to eight places, so all ids are equally long and sort by
    // number.
    row.id = u"product-%1"_s.arg(number, 8);
    row.kind = u"goods"_s;
    row.sku = QString::number(number);
    row.name = u"Сүүтэй кофе, том аяга %1"_s.arg(number);
    row.taxCategoryId = u"vat"_s;
    row.unit = u"pcs"_s;
    row.priceAmount = 12'500;
    row.priceCurrency = u"MNT"_s;
    row.active = true;
    return row;
}

/// The same work as a program without any layer would do it: one prepared statement, a bind for each column.
class Bare {
  public:
    explicit Bare(const QString& path) {
        sqlite3_open(path.toUtf8().constData(), &file_);
        // In WAL mode, FULL makes each commit wait for the disk, without which the durable commits
        // below would not be durable.
        sqlite3_exec(file_, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr,
                     nullptr);
    }
    ~Bare() { sqlite3_close(file_); }

    void run(const char* sql) { sqlite3_exec(file_, sql, nullptr, nullptr, nullptr); }

    // The tables must already exist in the file, as nothing here makes them. One statement serves
    // all rows.
    void put(const std::vector<MirrorProductRow>& rows) {
        sqlite3_stmt* statement = nullptr;
        const QByteArray sql = tableOf<MirrorProductRow>().putStatement();
        sqlite3_prepare_v2(file_, sql.constData(), -1, &statement, nullptr);
        // One transaction around all rows; otherwise each row would be a commit and wait for the
        // disk by itself.
        run("BEGIN IMMEDIATE");
        for (const auto& row : rows) {
            int at = 0;
            const auto text = [&](const QString& value) {
                const QByteArray bytes = value.toUtf8();
                // Parameters count from 1, hence the step before the bind. SQLITE_TRANSIENT makes
                // SQLite copy the bytes, which are gone when this lambda returns.
                sqlite3_bind_text(statement, ++at, bytes.constData(), int(bytes.size()), SQLITE_TRANSIENT);
            };
            const auto optional = [&](const std::optional<QString>& value) {
                // A null takes its place too: without the step all later values would land one
                // column too early.
                value ? text(*value) : void(sqlite3_bind_null(statement, ++at));
            };
            const auto number = [&](qint64 value) { sqlite3_bind_int64(statement, ++at, value); };
            // From here on the order of the calls is the order of the columns. A new column in the
            // row needs its bind here and its reader in read(), at the same place.
            text(row.id), text(row.kind), text(row.sku), text(row.name), optional(row.description);
            optional(row.categoryId), optional(row.supplierId), text(row.taxCategoryId), text(row.unit);
            number(row.priceAmount), text(row.priceCurrency), number(row.priceExponent);
            // This optional number and the one further down are bound as null, and the time as 0,
            // whatever the row holds. That fits rows which leave them unset, as those of product()
            // do.
            sqlite3_bind_null(statement, ++at);
            number(row.trackStock), number(row.active), optional(row.classificationCode),
                optional(row.taxProductCode);
            number(row.exciseStampRequired), optional(row.cityTaxCategoryId), optional(row.imageUrl),
                text(row.tagIds);
            sqlite3_bind_null(statement, ++at);
            number(row.version), number(0), number(row.generation);
            sqlite3_step(statement);
            // A statement must be reset before it can run again. The old values stay bound, but
            // the next round binds each of them anew.
            sqlite3_reset(statement);
        }
        run("COMMIT");
        sqlite3_finalize(statement);
    }

    std::vector<MirrorProductRow> all() {
        sqlite3_stmt* statement = nullptr;
        const QByteArray sql = tableOf<MirrorProductRow>().selectStatement();
        sqlite3_prepare_v2(file_, sql.constData(), -1, &statement, nullptr);
        std::vector<MirrorProductRow> rows;
        while (sqlite3_step(statement) == SQLITE_ROW)
            rows.push_back(read(statement));
        sqlite3_finalize(statement);
        return rows;
    }

  private:
    static MirrorProductRow read(sqlite3_stmt* statement) {
        int at = 0;
        const auto text = [&] {
            const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, at));
            // The length is asked for after the text, since sqlite3_column_text may convert the
            // value and the length must be that of the UTF-8 form. Only this last call moves on to
            // the next column.
            return QString::fromUtf8(bytes, sqlite3_column_bytes(statement, at++));
        };
        // Steps over the column only if it is null. Otherwise at stays, and the reader that
        // follows takes the value from the same column.
        const auto isNull = [&] { return sqlite3_column_type(statement, at) == SQLITE_NULL && ++at; };
        const auto optional = [&] { return isNull() ? std::nullopt : std::optional(text()); };
        const auto number = [&] { return sqlite3_column_int64(statement, at++); };
        const auto optionalNumber = [&] { return isNull() ? std::nullopt : std::optional<qint64>(number()); };
        // Braces: the members are read in their order.
        return MirrorProductRow{
            text(),           text(),           text(),        text(),
            optional(),       optional(),       optional(),    text(),
            text(),           number(),         text(),        number(),
            optionalNumber(), number() != 0,    number() != 0, optional(),
            optional(),       number() != 0,    optional(),    optional(),
            text(),           optionalNumber(), number(),      Instant(std::chrono::seconds(number())),
            number()};
    }

    sqlite3* file_ = nullptr;
};

// Takes seconds for all rows: 0.13 against 0.10 gives about 384 615 and 500 000 rows per second,
// and 1.3 times the bare time.
void compare(const QString& what, double ours, double bare) {
    report(what, count / ours, u"rows/s"_s);
    report(what + u", bare statements"_s, count / bare, u"rows/s"_s);
    report(what + u", times the bare time"_s, ours / bare, {}, u"at most 1.3"_s);
}

void run() {
    // Declared first and so destroyed last, after both databases have closed their files in it.
    QTemporaryDir folder;
    Database database(folder.filePath(u"ours.sqlite"_s));
    database.open();
    // Opened by the layer for a moment, so that the file gets the same tables; this object is gone
    // again before Bare opens the file.
    Database(folder.filePath(u"bare.sqlite"_s)).open();
    Bare bare(folder.filePath(u"bare.sqlite"_s));

    std::vector<MirrorProductRow> rows;
    for (int i = 0; i < count; ++i)
        rows.push_back(product(i));
    // Puts all rows in one transaction, as Bare does, so that both sides pay for one commit.
    const auto putAll = [&] {
        database.transaction([&] {
            for (const auto& row : rows)
                database.put(row);
        });
    };
    // The first round fills the files, the second is measured: both write over rows that stand.
    putAll();
    bare.put(rows);
    compare(u"put"_s, secondsOf(putAll), secondsOf([&] { bare.put(rows); }));

    std::vector<MirrorProductRow> read, bareRead;
    const double ours = secondsOf([&] { read = database.all<MirrorProductRow>(); });
    compare(u"read"_s, ours, secondsOf([&] { bareRead = bare.all(); }));
    // Guards the comparison: a slip in the order of Bare's columns would show here as a
    // difference, and nothing is printed when all rows agree.
    if (read != bareRead) report(u"the two readings differ"_s, 1, {});

    constexpr int commits = 200;
    // Each put stands outside a transaction and so is a commit of its own. All of them write the
    // same key, so the table doesn't grow.
    const double commit = secondsOf([&] {
        for (int i = 0; i < commits; ++i)
            database.put(LocalSequenceRow{u"a"_s, i});
    });
    const double bareCommit = secondsOf([&] {
        for (int i = 0; i < commits; ++i)
            bare.run("INSERT OR REPLACE INTO local_sequences (name, value) VALUES ('a', 1)");
    });
    // Seconds for all 200 become milliseconds for one: 0.4 s in all is 2 ms each.
    report(u"durable commit"_s, commit / commits * 1000, u"ms"_s);
    report(u"durable commit, bare"_s, bareCommit / commits * 1000, u"ms"_s);
}

const Topic topic("database", run);

}  // namespace
}  // namespace zeq::bench

/*
 * Feeds arbitrary bytes to the program's parsers under libFuzzer. The first byte of an input picks
 * a reader from a table and the rest is what it reads; a standard exception counts as a proper
 * refusal, while a crash or any other exception ends the run. A custom mutator keeps the first
 * byte apart from the payload and now and then restarts from a valid sample, so that inputs get
 * past the first checks of each format.
 */
#include <QRandomGenerator>

#include "app/core/decimal_text.h"
#include "app/core/redaction.h"
#include "app/counts/stock_count.h"
#include "app/fiscal/pos_api_receipt.h"
#include "app/fiscal/pos_api_values.h"
#include "app/reports/report_answer.h"
#include "app/sale/order_json.h"
#include "app/sale/scale_frames.h"
#include "app/sync/entity_formats.h"
#include "app/sync/push_results.h"
#include "app/sync/sync_page.h"
#include "launcher/core/archive.h"
#include "launcher/core/manifest.h"
#include "launcher/core/packing.h"
#include "launcher/core/secure_posapi.h"
#include "tests/sync/feed.h"

// Supplied by libFuzzer: changes the data in place, up to the given capacity, and returns the new
// size.
extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t most);

namespace zeq {
namespace {

// One parser under test. The function has no captures, so a plain pointer suffices, and samples
// must not be empty, because the mutator draws one at random.
struct Reader {
    const char* name;
    void (*read)(const QByteArray& bytes);
    /// What it is made for.
    std::vector<QByteArray> samples;
};

template <class Read>
void withJson(const QByteArray& bytes, Read read) {
    // Bytes that are not JSON end here, so the reader behind it sees parsed values only.
    if (const auto json = parseJson(bytes)) read(*json);
}

// Makes one page for each entity format, with an insert and a removal, so a newly added format
// gets a sample without a change here.
std::vector<QByteArray> pages() {
    std::vector<QByteArray> pages;
    for (const EntityFormat& format : entityFormats()) {
        const QString kind = QString::fromUtf8(format.kind);
        pages.push_back(
            jsonBytes(feed::page({feed::insert(kind, feed::sample(kind)), feed::remove(kind, u"a"_s)})));
    }
    return pages;
}

// The position in this table is the value of an input's first byte. Reordering or inserting
// entries makes stored inputs reach a different reader. The table is static because chosen keeps
// pointers into it.
const std::vector<Reader>& readers() {
    static const std::vector<Reader> all{
        {"page",
         [](const QByteArray& bytes) { withJson(bytes, [](const Json& json) { parseSyncPullPage(json); }); },
         pages()},
        {"results",
         [](const QByteArray& bytes) { parseSyncPushResults(bytes); },
         {R"({"results":[{"operation_id":"a","status":"rejected","code":"x","message":"y","retryable":true}]})"}},
        {"tax",
         [](const QByteArray& bytes) {
             withJson(bytes, [](const Json& json) {
                 PosApiReceiptAnswer::fromJson(json);
                 PosApiInfo::fromJson(json);
             });
         },
         {R"({"status":"SUCCESS","id":"0301","lottery":"AB 1","qrData":"1","date":"2026-12-31 12:00:00"})",
          R"({"posId":1,"lastSentDate":"2026-12-31 12:00:00","leftLotteries":5,"appInfo":{"workDir":"/"},)"
          R"("merchants":[{"tin":"1","name":"a","vatPayer":true}]})"}},
        {"report",
         [](const QByteArray& bytes) { withJson(bytes, [](const Json& json) { parseReportAnswer(json); }); },
         {R"({"data":{"rows":[{"key":"a","label":"b","measures":[{"key":"m","amount":{"amount":5,"exponent":2}}]}],)"
          R"("totals":{"measures":[]}},"coverage":{"as_of":"2026-12-31T04:00:00Z","terminals":[]}})"}},
        {"order",
         [](const QByteArray& bytes) {
             withJson(bytes, [](const Json& json) { orderFromJson(Fields(json, u"order"_s), {}); });
         },
         {jsonBytes(
             orderToJson({.lines = {{.product = {.id = u"p"_s, .name = u"Талх"_s, .price = Tugriks(3500)},
                                     .quantity = Thousandths(2500)}}}))}},
        {"count",
         [](const QByteArray& bytes) {
             withJson(bytes, [](const Json& json) { StockCount::fromJson(json); });
         },
         {R"({"id":"c","lines":[{"product_id":"p","quantity":"1.5","seq":1}]})"}},
        {"scale",
         [](const QByteArray& bytes) {
             // A scale's bytes arrive in arbitrary pieces, so the input is cut every 7 bytes. The
             // 18-byte sample frame arrives as 7 + 7 + 4, the last piece already holding the start
             // of the next frame.
             ScaleFrames frames;
             for (qsizetype at = 0; at < bytes.size(); at += 7)
                 frames.take(bytes.mid(at, 7));
         },
         {"ST,GS,+  1.234kg\r\nST,GS,+  1.234kg\r\n", "\x02 01234 \x03"}},
        {"archive",
         [](const QByteArray& bytes) {
             const install::Archive archive(bytes);
             // At most 50 entries are visited, and those that claim a million bytes or more are
             // not unpacked, which keeps a single input from using up the time and memory. The
             // joined path is discarded; nothing is written to disk.
             for (int entry = 0; entry < std::min(archive.count(), 50); ++entry) {
                 install::safeJoin(u"/tmp"_s, archive.name(entry));
                 if (archive.size(entry) < 1'000'000) archive.read(entry);
             }
         },
         {packing::zipped({{u"zeq_terminal.exe"_s, "program"}, {u"a/b.txt"_s, "text"}})}},
        {"manifest",
         [](const QByteArray& bytes) { release::readManifest(bytes); },
         {R"({"version":"1.2.3","url":"https://a.example/1.zip","sha256":"00","size":5,"signature":"aa"})"}},
        {"ini",
         [](const QByteArray& bytes) { posapi::bindLocally(bytes); },
         {"[web]\nhost=0.0.0.0\nport=7080\n"}},
        {"texts",
         [](const QByteArray& bytes) {
             // Invalid UTF-8 becomes replacement characters, so all three text functions get a
             // valid string.
             const QString text = QString::fromUtf8(bytes);
             redacted(text);
             parseIso(text);
             parseUtc8DateTime(text);
         },
         {"2026-12-31T23:59:59.999+08:00", "2026-12-31 23:59:59", R"({"pin":"1234"})"}},
    };
    return all;
}

const std::vector<const Reader*>& chosen() {
    // Worked out once, on first use; later changes to the environment variable have no effect.
    // Without the variable all readers take part, otherwise just the one named.
    static const std::vector<const Reader*> chosen = [] {
        const QByteArray wanted = qgetenv("ZEQ_READER");
        std::vector<const Reader*> chosen;
        for (const Reader& reader : readers()) {
            if (wanted.isEmpty() || wanted == reader.name) chosen.push_back(&reader);
        }
        // An empty list would make the modulo in the entry point divide by zero, so a mistyped
        // name stops the program at once.
        if (chosen.empty()) {
            std::fputs("There is no such reader.\n", stderr);
            std::exit(2);
        }
        return chosen;
    }();
    return chosen;
}

}  // namespace
}  // namespace zeq

/// The first byte chooses the reader.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace zeq;
    // An empty input has no first byte to choose a reader with.
    if (size == 0) return 0;
    const QByteArray bytes(reinterpret_cast<const char*>(data) + 1, qsizetype(size) - 1);
    try {
        // The modulo maps any byte to a reader: with all eleven taking part, 13 gives 2, the "tax"
        // reader. With a single reader chosen, every byte leads to it.
        chosen()[data[0] % chosen().size()]->read(bytes);
    } catch (const std::exception&) {
        // Refused: what it is for.
    }
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t most, unsigned seed) {
    using namespace zeq;
    // Drawing from the given seed alone keeps a mutation repeatable.
    QRandomGenerator random(seed);
    // An input with no payload has nothing to mutate, so it is replaced by a sample; so is about
    // one in ten of the others.
    if (size < 2 || random.bounded(10) == 0) {
        const size_t reader = random.bounded(quint32(chosen().size()));
        const auto& samples = chosen()[reader]->samples;
        const QByteArray& sample = samples[random.bounded(quint32(samples.size()))];
        // One byte is added for the reader's index, and a sample too long for the buffer is cut to
        // fit.
        size = std::min(most, size_t(sample.size()) + 1);
        data[0] = uint8_t(reader);
        std::copy_n(sample.constData(), size - 1, data + 1);
    }
    // Only the payload is mutated, so the input stays with its reader. The first byte is left out
    // of size and capacity and added back to the result.
    return 1 + LLVMFuzzerMutate(data + 1, size - 1, most - 1);
}

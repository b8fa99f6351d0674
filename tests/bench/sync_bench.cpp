#include <QTemporaryDir>

#include "app/core/json.h"
#include "app/database/rows/catalog.h"
#include "app/core/text.h"
#include "app/sync/mirror_apply.h"
#include "tests/bench/bench.h"

namespace zeq::bench {
namespace {
Json product(int n) {
    const QString id = u"018f0000-0000-7000-8000-%1"_s.arg(n, 12, 10, QChar(u'0'));
    return {{"seq", n}, {"entity_type", "product"}, {"entity_id", id}, {"op", "insert"}, {"entity",
    {{"id", id}, {"kind", "goods"}, {"sku", u"SKU-%1"_s.arg(n)}, {"name", u"Сүүтэй цай %1"_s.arg(n)}, {"description", "Монгол сүүтэй цай, 0.5 л"},
     {"category_id", u"018f0000-0000-7000-8000-%1"_s.arg(n%40, 12, 10, QChar(u'0'))}, {"supplier_id", nullptr}, {"tax_category_id", "018f0000-0000-7000-8000-000000000001"},
     {"unit", "pcs"}, {"price_amount", 1000+n}, {"price_currency", "MNT"}, {"price_exponent", 0}, {"cost_amount", 800+n}, {"track_stock", true}, {"active", true},
     {"classification_code", "2111200"}, {"tax_product_code", nullptr}, {"excise_stamp_required", false}, {"city_tax_category_id", nullptr}, {"image_url", nullptr},
     {"tag_ids", Json::array()}, {"duration_minutes", nullptr}, {"version", 3}, {"updated_at", "2024-05-01T08:00:00.250Z"}}}};
}
void run() {
    QTemporaryDir folder;
    Database database(folder.filePath(u"a.sqlite"_s));
    database.open();
    std::vector<QByteArray> pages;
    for (int p = 0; p < 50; ++p) {
        Json changes = Json::array();
        for (int n = 0; n < 1000; ++n) changes.push_back(product(p*1000+n));
        pages.push_back(jsonBytes({{"changes", changes}, {"next_cursor", u"%1"_s.arg(p)}, {"has_more", p < 49}}));
    }
    double parse=0, read=0, apply=0, longest=0;
    for (auto& text : pages) {
        std::optional<Json> json; SyncPullPage page;
        parse += secondsOf([&]{ json = parseJson(text); });
        read += secondsOf([&]{ page = parseSyncPullPage(*json); });
        double t = secondsOf([&]{ applySyncPullPage(database, std::move(page)); });
        apply += t; longest = std::max(longest, t);
    }
    report(u"parse"_s, parse*1000, u"ms"_s);
    report(u"read"_s, read*1000, u"ms"_s);
    report(u"apply"_s, apply*1000, u"ms"_s);
    report(u"longest"_s, longest*1000, u"ms"_s);
    Database other(folder.filePath(u"b.sqlite"_s));
    other.open();
    auto rows = database.all<MirrorProductRow>();
    double bare = secondsOf([&]{ for (int p=0;p<50;++p) other.transaction([&]{ for (int n=0;n<1000;++n) other.put(rows[p*1000+n]); }); });
    report(u"put rows"_s, bare*1000, u"ms"_s);
}
const Topic topic("sync", run);
}
}

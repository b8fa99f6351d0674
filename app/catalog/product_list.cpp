/*
 * Holds products sorted by name, with two indexes beside them that are sorted by hash, one for ids
 * and one for codes. The list of names owns the products while the indexes hold plain pointers to
 * them, so all three are replaced together as one content. A content isn't altered once it is
 * built: changed() makes a new one out of what goes and what comes, and older copies of the list
 * keep theirs.
 */
#include "app/catalog/product_list.h"

#include <QSet>
#include <algorithm>

#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/workers.h"

namespace zeq {

namespace {

QStringList codesOf(const Product& product) {
    QStringList codes;
    // A sku that is also a barcode counts once, so withCode() doesn't find the product twice by
    // it.
    for (const QString& code : QStringList(product.sku) + product.barcodes) {
        const QString key = comparedCode(code);
        if (!key.isEmpty() && !codes.contains(key)) codes << key;
    }
    return codes;
}

template <class Places>
auto firstWith(size_t hash, const Places& places) {
    // Places are sorted by hash, so those with this one stand together from here on.
    return places.firstBehind([hash](const auto& place) { return place.first < hash; });
}

}  // namespace

bool ProductList::ByName::operator()(const Product* one, const Product* other) const {
    const auto order = compareNames(one->name, other->name);
    // The id settles equal names, so that each product has one definite place by which a change
    // can find it.
    return order == 0 ? one->id < other->id : order < 0;
}

void ProductList::Entries::add(Shared product) {
    byId.emplace_back(qHash(product->id), product.get());
    for (const QString& code : codesOf(*product))
        byCode.emplace_back(qHash(code), product.get());
    // Last, because the move empties `product`, which the lines above still need.
    byName.push_back(std::move(product));
}

ProductList::ProductList(std::vector<Product> products) {
    // One vector holds all the products, and each entry shares in owning it: it is freed when the
    // last list that uses any of them is gone.
    const std::shared_ptr<std::vector<Product>> all(new std::vector<Product>(std::move(products)),
                                                    [](std::vector<Product>* old) {
                                                        // More than 3000 products are handed to a worker, so
                                                        // that the thread that drops the last list needn't
                                                        // destroy them. The emptied vector is deleted here.
                                                        if (old->size() > 3000) freeOnWorker(std::move(*old));
                                                        delete old;
                                                    });
    Entries entries;
    entries.byName.reserve(all->size());
    entries.byId.reserve(all->size());
    for (const Product& product : *all)
        entries.add(Shared(all, &product));
    // SQLite puts some rare signs elsewhere, and what changes later is found by this order.
    if (!std::ranges::is_sorted(entries.byName, ByName())) std::ranges::sort(entries.byName, ByName());
    std::ranges::sort(entries.byId);
    std::ranges::sort(entries.byCode);
    content_ = std::make_shared<Content>(Content{Names(std::move(entries.byName)),
                                                 SortedParts<Place>(std::move(entries.byId)),
                                                 SortedParts<Place>(std::move(entries.byCode))});
}

const Product* ProductList::find(const QString& id) const {
    const size_t hash = qHash(id);
    for (auto place = firstWith(hash, content_->byId); place != content_->byId.end(); ++place) {
        if (place->first != hash) break;
        // Different ids can have the same hash, so the text decides.
        if (place->second->id == id) return place->second;
    }
    return nullptr;
}

std::vector<const Product*> ProductList::withCode(const QString& code) const {
    const QString key = comparedCode(code);
    const size_t hash = qHash(key);
    std::vector<const Product*> found;
    for (auto place = firstWith(hash, content_->byCode); place != content_->byCode.end(); ++place) {
        if (place->first != hash) break;
        // A place keeps only the hash of a code, so the product's codes are made again and
        // compared.
        if (codesOf(*place->second).contains(key)) found.push_back(place->second);
    }
    std::ranges::sort(found, ByName());
    return found;
}

ProductList ProductList::changed(const QStringList& ids, std::vector<Product> products) const {
    Entries gone, come;
    QSet<QString> unchanged;
    for (Product& product : products) {
        const Product* known = find(product.id);
        if (known && *known == product)
            unchanged.insert(product.id);
        else
            come.add(std::make_shared<const Product>(std::move(product)));
    }
    for (const QString& id : ids) {
        // An id that `products` doesn't bring back was removed. Of a, b and c, where a is equal, b
        // has a new price and c is missing, b and c go and only b comes.
        const Product* known = unchanged.contains(id) ? nullptr : find(id);
        // This pointer owns nothing: it only serves to find the entries to take out, and this list
        // keeps the product alive meanwhile.
        if (known) gone.add(Shared(Shared(), known));
    }
    // Sharing the content makes a comparison with the old list immediate.
    if (gone.byName.empty() && come.byName.empty()) return *this;
    ProductList list(*this);
    list.content_ = std::make_shared<Content>(
        Content{content_->byName.changed(std::move(gone.byName), std::move(come.byName)),
                content_->byId.changed(std::move(gone.byId), std::move(come.byId)),
                content_->byCode.changed(std::move(gone.byCode), std::move(come.byCode))});
    return list;
}

bool ProductList::operator==(const ProductList& other) const {
    // What two lists share is the same without a look at it.
    return content_ == other.content_ || std::ranges::equal(content_->byName, other.content_->byName,
                                                            [](const Shared& one, const Shared& two) {
                                                                return one == two || *one == *two;
                                                            });
}

QString unknownBarcodeText(const QString& code) {
    return code + u" баркод бүртгэлгүй"_s;
}

}  // namespace zeq

#include "app/catalog/product_list.h"

#include <QCoreApplication>
#include <QSet>
#include <algorithm>

#include "app/codes/codes.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/task.h"

namespace zeq {

namespace {

constexpr auto comesBefore = [](const auto& one, const auto& other) {
    const auto order = compareNames(one->name, other->name);
    return order == 0 ? one->id < other->id : order < 0;
};

QStringList codesOf(const Product& product) {
    QStringList codes;
    for (const QString& code : QStringList(product.sku) + product.barcodes) {
        const QString key = comparedCode(code);
        if (!key.isEmpty() && !codes.contains(key)) codes << key;
    }
    return codes;
}

/// The sorted list without some of its entries and with others. They are few: all else is only copied.
template <class Entry, class Before = std::less<>>
std::vector<Entry> exchanged(const std::vector<Entry>& list, std::vector<Entry> gone, std::vector<Entry> come,
                             Before before = {}) {
    std::ranges::sort(gone, before);
    std::ranges::sort(come, before);
    std::vector<Entry> result;
    result.reserve(list.size() + come.size());
    auto from = list.begin();
    auto next = come.begin();
    const auto copyUpTo = [&](const Entry& entry) {
        const auto to = std::lower_bound(from, list.end(), entry, before);
        result.insert(result.end(), from, to);
        from = to;
    };
    const auto addUpTo = [&](auto isNear) {
        for (; next != come.end() && isNear(*next); ++next) {
            copyUpTo(*next);
            result.push_back(*next);
        }
    };
    for (const Entry& old : gone) {
        addUpTo([&](const Entry& entry) { return before(entry, old); });
        copyUpTo(old);
        ++from;
    }
    addUpTo([](const Entry&) { return true; });
    result.insert(result.end(), from, list.end());
    return result;
}

}  // namespace

void ProductList::Content::add(Shared product) {
    byId.emplace_back(qHash(product->id), product.get());
    for (const QString& code : codesOf(*product))
        byCode.emplace_back(qHash(code), product.get());
    byName.push_back(std::move(product));
}

ProductList::ProductList(std::vector<Product> products) {
    // Freeing many thousands takes longer than a frame: the window's thread doesn't wait for it.
    const std::shared_ptr<std::vector<Product>> all(
        new std::vector<Product>(std::move(products)), [](std::vector<Product>* old) {
            if (old->size() > 3000 && QCoreApplication::instance())
                detail::runOnWorker([old] { delete old; });
            else
                delete old;
        });
    auto content = std::make_shared<Content>();
    content->byName.reserve(all->size());
    content->byId.reserve(all->size());
    for (const Product& product : *all)
        content->add(Shared(all, &product));
    // SQLite puts some rare signs elsewhere, and what changes later is found by this order.
    if (!std::ranges::is_sorted(content->byName, comesBefore))
        std::ranges::sort(content->byName, comesBefore);
    std::ranges::sort(content->byId);
    std::ranges::sort(content->byCode);
    content_ = std::move(content);
}

const Product* ProductList::find(const QString& id) const {
    const auto [from, to] =
        std::ranges::equal_range(content_->byId, qHash(id), {}, &Places::value_type::first);
    const auto found = std::find_if(from, to, [&](const auto& place) { return place.second->id == id; });
    return found == to ? nullptr : found->second;
}

std::vector<const Product*> ProductList::withCode(const QString& code) const {
    const QString key = comparedCode(code);
    std::vector<const Product*> found;
    for (const auto& [hash, product] :
         std::ranges::equal_range(content_->byCode, qHash(key), {}, &Places::value_type::first)) {
        if (codesOf(*product).contains(key)) found.push_back(product);
    }
    std::ranges::sort(found, comesBefore);
    return found;
}

ProductList ProductList::changed(const QStringList& ids, std::vector<Product> products) const {
    Content gone, come;
    QSet<QString> unchanged;
    for (Product& product : products) {
        const Product* known = find(product.id);
        if (known && *known == product)
            unchanged.insert(product.id);
        else
            come.add(std::make_shared<const Product>(std::move(product)));
    }
    for (const QString& id : ids) {
        const Product* known = unchanged.contains(id) ? nullptr : find(id);
        if (known) gone.add(Shared(Shared(), known));
    }
    if (gone.byName.empty() && come.byName.empty()) return *this;
    ProductList list(*this);
    list.content_ = std::make_shared<Content>(
        Content{exchanged(content_->byName, std::move(gone.byName), std::move(come.byName), comesBefore),
                exchanged(content_->byId, std::move(gone.byId), std::move(come.byId)),
                exchanged(content_->byCode, std::move(gone.byCode), std::move(come.byCode))});
    return list;
}

bool ProductList::operator==(const ProductList& other) const {
    // What two lists share is the same without a look at it.
    return std::ranges::equal(
        content_->byName, other.content_->byName,
        [](const Shared& one, const Shared& two) { return one == two || *one == *two; });
}

QString unknownBarcodeText(const QString& code) {
    return code + u" баркод бүртгэлгүй"_s;
}

}  // namespace zeq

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

bool comesBefore(const Product* one, const Product* other) {
    return nameIsBefore(one->name, other->name);
}

QStringList codesOf(const Product& product) {
    QStringList codes;
    for (const QString& code : QStringList(product.sku) + product.barcodes) {
        if (const QString key = comparedCode(code); !key.isEmpty()) codes << key;
    }
    return codes;
}

}  // namespace

ProductList::ProductList(std::vector<Product> products) {
    // Freeing many thousands takes longer than a frame: the window's thread doesn't wait for it.
    const std::shared_ptr<Index> index(new Index, [](Index* old) {
        if (old->products.size() > 3000 && QCoreApplication::instance())
            detail::runOnWorker([old] { delete old; });
        else
            delete old;
    });
    index->products = std::move(products);
    index->byId.reserve(qsizetype(index->products.size()));
    index->byCode.reserve(qsizetype(index->products.size()) * 2);
    auto content = std::make_shared<Content>();
    content->byName.reserve(index->products.size());
    for (quint32 place = 0; place < index->products.size(); ++place) {
        const Product& product = index->products[place];
        content->byName.push_back(&product);
        index->byId.insert(product.id, place);
        for (const QString& code : codesOf(product)) {
            Places& places = index->byCode[code];
            if (places.empty() || places.back() != place) places.push_back(place);
        }
    }
    content->index = index;
    content_ = std::move(content);
}

const Product* ProductList::find(const QString& id) const {
    if (const auto change = content_->changes.constFind(id); change != content_->changes.cend())
        return change->get();
    const Index& index = *content_->index;
    const auto found = index.byId.constFind(id);
    return found == index.byId.cend() ? nullptr : &index.products[*found];
}

std::vector<const Product*> ProductList::withCode(const QString& code) const {
    const QString key = comparedCode(code);
    std::vector<const Product*> found;
    for (const quint32 place : content_->index->byCode.value(key)) {
        const Product& product = content_->index->products[place];
        if (!content_->changes.contains(product.id)) found.push_back(&product);
    }
    for (const auto& product : content_->changes) {
        if (product && codesOf(*product).contains(key)) found.push_back(product.get());
    }
    std::ranges::stable_sort(found, comesBefore);
    return found;
}

ProductList ProductList::changed(const Changes& changes) const {
    auto content = std::make_shared<Content>(*content_);
    Order& order = content->byName;
    QSet<const Product*> replaced;
    for (auto change = changes.begin(); change != changes.end(); ++change)
        replaced.insert(find(change.key()));
    std::erase_if(order, [&](const Product* product) { return replaced.contains(product); });
    for (auto change = changes.begin(); change != changes.end(); ++change) {
        const auto product = change.value() ? std::make_shared<const Product>(*change.value()) : nullptr;
        content->changes.insert(change.key(), product);
        if (product) order.insert(std::ranges::upper_bound(order, product.get(), comesBefore), product.get());
    }
    ProductList list;
    list.content_ = std::move(content);
    return list;
}

bool ProductList::operator==(const ProductList& other) const {
    // What two lists share is the same without a look at it.
    return std::ranges::equal(
        content_->byName, other.content_->byName,
        [](const Product* one, const Product* two) { return one == two || *one == *two; });
}

QString unknownBarcodeText(const QString& code) {
    return code + u" баркод бүртгэлгүй"_s;
}

}  // namespace zeq

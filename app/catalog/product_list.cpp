#include "app/catalog/product_list.h"

#include "app/core/literals.h"

namespace zeq {

ProductList::ProductList(std::vector<Product> products) {
    auto content = std::make_shared<Content>();
    content->products = std::move(products);
    content->byId.reserve(qsizetype(content->products.size()));
    content->byCode.reserve(qsizetype(content->products.size()) * 2);
    for (quint32 place = 0; place < content->products.size(); ++place) {
        const Product& product = content->products[place];
        content->byId.insert(product.id, place);
        const auto note = [&](const QString& code) {
            const QString key = normalizedText(code);
            if (key.isEmpty()) return;
            Places& places = content->byCode[key];
            if (places.empty() || places.back() != place) places.push_back(place);
        };
        note(product.sku);
        for (const QString& barcode : product.barcodes)
            note(barcode);
    }
    content_ = std::move(content);
}

const Product* ProductList::find(const QString& id) const {
    const auto found = content_->byId.constFind(id);
    return found == content_->byId.cend() ? nullptr : &content_->products[*found];
}

std::vector<const Product*> ProductList::withCode(const QString& code) const {
    std::vector<const Product*> found;
    for (const quint32 place : content_->byCode.value(normalizedText(code)))
        found.push_back(&content_->products[place]);
    return found;
}

QString unknownBarcodeText(const QString& code) {
    return code + u" баркод бүртгэлгүй"_s;
}

}  // namespace zeq

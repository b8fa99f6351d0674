#pragma once

#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// A category; without a parent it stands at the top.
struct MirrorProductCategoryRow {
    QString id;
    std::optional<QString> parentId;
    QString name;
    std::optional<QString> description;
    qint64 sortOrder = 0;
    bool active = false;
    std::optional<QString> classificationCode;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorProductCategoryRow&) const = default;
};

/// Goods or a service. Prices are whole units of 10^-exponent of their currency.
struct MirrorProductRow {
    QString id;
    QString kind;
    QString sku;
    QString name;
    std::optional<QString> description;
    std::optional<QString> categoryId;
    std::optional<QString> supplierId;
    QString taxCategoryId;
    QString unit;
    qint64 priceAmount = 0;
    QString priceCurrency;
    qint64 priceExponent = 0;
    std::optional<qint64> costAmount;
    bool trackStock = false;
    bool active = false;
    std::optional<QString> classificationCode;
    std::optional<QString> taxProductCode;
    bool exciseStampRequired = false;
    std::optional<QString> cityTaxCategoryId;
    std::optional<QString> imageUrl;
    QString tagIds = QStringLiteral("[]");
    std::optional<qint64> durationMinutes;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorProductRow&) const = default;
};

/// A code of a product.
struct MirrorBarcodeRow {
    QString id;
    QString productId;
    QString code;
    std::optional<QString> symbology;
    bool isPrimary = false;
    Instant serverCreatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorBarcodeRow&) const = default;
};

/// A tag that products carry.
struct MirrorTagRow {
    QString id;
    QString name;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorTagRow&) const = default;
};

/// A discount that applies by itself.
struct MirrorDiscountRuleRow {
    QString id;
    QString name;
    QString kind;
    std::optional<BasisPoints> percentBp;
    std::optional<qint64> amountMinor;
    std::optional<QString> currency;
    QString targetType;
    QString targetIds = QStringLiteral("[]");
    qint64 precedence = 0;
    bool exclusive = false;
    bool active = false;
    std::optional<QString> startsOn;
    std::optional<QString> endsOn;
    qint64 version = 0;
    Instant serverUpdatedAt;
    qint64 generation = 0;
    bool operator==(const MirrorDiscountRuleRow&) const = default;
};

/// A product that many shops sell, to fill in a new one by its barcode.
struct ProductLibraryRow {
    QString barcode;
    QString name;
    QString search;
    QString shelf;
    QString code;
    bool operator==(const ProductLibraryRow&) const = default;
};

/// Which library is here. One row.
struct ProductLibraryStateRow {
    qint64 id = 1;
    QString version;
    qint64 count = 0;
    Instant fetchedAt;
    bool operator==(const ProductLibraryStateRow&) const = default;
};

}  // namespace zeq

#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// Seven digits, as the tax service names kinds of goods.
bool isClassificationCode(const QString& text);
/// Three to ten digits, by which the tax authority knows why goods bear no VAT.
bool isTaxProductCode(const QString& text);

/// What e-receipts need of the catalogue. Codes are none when they aren't set.
struct CatalogSnapshot {
    struct Category {
        QString id;
        QString name;
        std::optional<QString> classificationCode;
        bool operator==(const Category&) const = default;
    };
    struct Item {
        QString id;
        QString name;
        std::optional<QString> categoryId;
        std::optional<QString> classificationCode;
        std::optional<QString> taxProductCode;
        bool exciseStampRequired = false;
        bool operator==(const Item&) const = default;
    };
    /// By product, the primary one first.
    QHash<QString, QStringList> barcodes;
    std::vector<Category> categories;
    std::vector<Item> items;
    bool operator==(const CatalogSnapshot&) const = default;
};

/// What is none stays as it is; an empty text clears.
struct SetProductClassificationCommand : HostCommand<> {
    QString productId;
    std::optional<QString> classificationCode;
    std::optional<QString> taxProductCode;
    std::optional<bool> exciseStampRequired;
};
struct SetCategoryClassificationCommand : HostCommand<> {
    QString categoryId;
    QString classificationCode;
};

/// The code that most of a category's products would get by their barcodes.
struct ClassificationSuggestion {
    std::optional<QString> code;
    qint64 items = 0;
    qint64 barcodedItems = 0;
    bool operator==(const ClassificationSuggestion&) const = default;
};
/// Asks the server.
struct SuggestClassificationCommand : HostCommand<ClassificationSuggestion> {
    QString categoryId;
};

}  // namespace zeq

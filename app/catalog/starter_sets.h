#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/catalog/product.h"
#include "app/server/module_api.h"

namespace zeq {

struct StarterCategory {
    QString name;
    QString classificationCode;
    /// Empty: none.
    QString officialName;
    bool operator==(const StarterCategory&) const = default;
};
/// The categories that a kind of shop begins with.
struct StarterSet {
    /// "grocery"
    QString code;
    QString name;
    std::vector<StarterCategory> categories;
    bool operator==(const StarterSet&) const = default;
};

/// What the business's server offers to new shops.
class StarterSets {
  public:
    explicit StarterSets(ModuleApiClient api) : api_(std::move(api)) {}

    /// None: the server can't be asked now.
    Task<std::optional<std::vector<StarterSet>>> list() const;
    /// The server adds those that the shop lacks, as soon as it hears of it.
    void apply(const QString& code);

  private:
    ModuleApiClient api_;
};

/// How names of categories are compared: in small letters, with one blank where there are several.
QString categoryNameKey(const QString& name);
/// Those that the shop lacks, each once.
std::vector<StarterCategory> missingCategories(const StarterSet& set,
                                               const std::vector<ProductCategory>& categories);

}  // namespace zeq

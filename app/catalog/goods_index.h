#pragma once

#include "app/catalog/catalog.h"
#include "app/codes/item_index.h"

namespace zeq {

/// Whoever goes through more goods does it on a worker; through fewer at once: what is new shows in the same
/// breath.
constexpr size_t manyProducts = 3000;

/// For each category the one at the top above it.
QHash<QString, QString> topCategories(const std::vector<ProductCategory>& categories);

/// The way from a code or a name to the goods and services, for every field that suggests them. It is made
/// anew while somebody watches and what it tells of has changed; the last one serves until then.
class GoodsIndex final : public Watchable {
  public:
    GoodsIndex(const Live<ProductList>& products, const Live<std::vector<ProductCategory>>& categories);

    const std::shared_ptr<const ItemIndex>& value() const { return index_; }
    /// The next one may know more codes.
    bool isBeingMade() const { return isBeingMade_; }

  private:
    struct Goods {
        ProductList products;
        QHash<QString, QString> tops;
    };
    static bool areIndexedAlike(const Goods& one, const Goods& other);
    static std::shared_ptr<const ItemIndex> indexOf(const Goods& goods);

    void firstWatcherCame() const override;
    void lastWatcherLeft() const override { watches_.clear(); }
    void renew() const;
    Task<> makeBeside() const;

    const Live<ProductList>& products_;
    const Live<std::vector<ProductCategory>>& categories_;
    mutable std::shared_ptr<const ItemIndex> index_ = std::make_shared<ItemIndex>();
    /// What the index is to tell of.
    mutable Goods goods_;
    /// They changed since the worker began.
    mutable bool isOld_ = false;
    mutable bool isBeingMade_ = false;
    mutable std::vector<Watch> watches_;
    mutable Flows flows_;
};
struct GoodsIndexQuery : HostQuery<const GoodsIndex&> {};

}  // namespace zeq

#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <QVarLengthArray>
#include <functional>
#include <vector>

namespace zeq {

/// Something with codes and a name that a scanner or a person looks for.
struct IndexedItem {
    QString id;
    QString name;
    QString code;
    QStringList barcodes = {};
    /// Picks the colour of its letter; empty: the name does.
    QString colourKey = {};
    /// False: its codes are known, yet it is never found: it is archived, or of another kind.
    bool offered = true;
};

/// Finds items by code at once and by parts of codes and names quickly enough to do it while a person types.
/// It never changes: make another one when the items do.
class ItemIndex {
  public:
    ItemIndex() = default;
    explicit ItemIndex(std::vector<IndexedItem> items);

    /// Says which items may be found in some place; none: those that are offered.
    using Offered = std::function<bool(const IndexedItem&)>;

    /// Exact codes first, then codes that begin with the text, then names and codes by how they fit; 12 at
    /// most.
    std::vector<const IndexedItem*> search(const QString& text, const Offered& isOffered = {}) const;
    /// The first one whose code or barcode this is. Null: none that is offered.
    const IndexedItem* withCode(const QString& text, const Offered& isOffered = {}) const;
    /// Also of items that aren't offered.
    bool knowsCode(const QString& text) const;

  private:
    /// As a rule one: no memory of their own.
    using Places = QVarLengthArray<quint32, 2>;

    std::vector<IndexedItem> items_;
    /// For each item its codes and its name in small letters, a line each, the name last.
    std::vector<QString> texts_;
    QHash<QString, Places> byCode_;
};

}  // namespace zeq

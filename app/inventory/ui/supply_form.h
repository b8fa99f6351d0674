#pragma once

#include "app/inventory/entry_lines.h"
#include "app/inventory/ui/supply_parties.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/forms/unsaved.h"

namespace zeq {

class Label;
class ScannedLines;

/// What a person writes of goods that a supplier is to bring, or has brought: whose they are, where they go,
/// and each with its quantity and cost. Purchase orders and consignments begin with it.
class SupplyForm : public QWidget {
    Q_OBJECT
  public:
    struct Words {
        /// Begins every key: "po".
        QString key;
        QString about;
        QString quantity;
        QString noLines;
        QString aboutLines;
    };
    struct Content {
        QString supplierId;
        QString storageId;
        QString note;
        std::vector<EntryLine> lines;
    };

    /// `field` stands beside supplier and storage; null: none. A scan of what is there already counts one
    /// more where `countsScans`.
    SupplyForm(const StockDesk& desk, Words words, Content content, bool countsScans,
               QWidget* field = nullptr);

    QString supplierId() const { return content_.supplierId; }
    QString storageId() const { return parties_.storageInUse(); }
    QString note() const { return note_->text(); }
    /// Marks what is wrong and, unless something else was told, says so. None: some line is.
    std::optional<std::vector<StockQuantityLine>> checkLines(bool tells = true);
    /// At its field, and as a notice.
    void refuse(const Refusal& refusal);

    /// Something was written that isn't saved.
    void touch() { unsaved_.set(true); }
    /// Nothing is wrong any more.
    void stored();
    /// Asks whether what was written may go.
    Task<bool> mayClose();

  private:
    void makeLines(bool countsScans);
    void edited();
    void refresh();
    void refreshTotal();

    const StockDesk desk_;
    const Words words_;
    Content content_;
    Unsaved unsaved_{*this};
    SupplyParties parties_;
    KitTextField* note_;
    ScannedLines* goods_;
    Label* total_;
    Refresh refresh_;
};

}  // namespace zeq

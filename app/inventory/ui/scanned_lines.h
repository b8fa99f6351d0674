#pragma once

#include "app/inventory/entry_lines.h"
#include "app/inventory/ui/stock_desk.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/tables/document_lines.h"

namespace zeq {

class ItemSearchBox;
class KitEmptyState;
class TypedCount;

/// The goods that are scanned into a document, and what a person types of each. The cursor waits in the scan
/// field: whatever else was done, the next scan finds it there. The document adds its head and its footer.
class ScannedLines : public QWidget {
    Q_OBJECT
  public:
    struct Words {
        /// Of the scan field and of the lines: "receive", "receive-line".
        QString scanKey;
        QString linesKey;
        QString emptyKey;
        /// While nothing is there.
        QString title;
        QString message = {};
        QString quantity = QStringLiteral("Тоо");
    };

    /// `offered`: which products may be in it.
    ScannedLines(const StockDesk& desk, Words words, EntryKind kind, bool (*offered)(const Product&));

    const std::vector<EntryLine>& lines() const { return lines_; }
    void setLines(std::vector<EntryLine> lines);
    /// As often as it was said before: "24*".
    void add(const Product& product);
    /// A scan of what is there already only shows it.
    void setScansOnce() { countsScans_ = false; }
    /// What a transfer shows before the quantity of each line.
    void setKnown(std::function<QHash<QString, QString>(const std::vector<EntryLine>&)> known) {
        known_ = std::move(known);
    }
    /// What it shows has changed elsewhere.
    void refresh();

    /// Marks what is wrong; where it `tells`, it leads there and says so. None: some line is.
    std::optional<std::vector<StockQuantityLine>> check(bool tells = true);
    /// Asks about each cost that looks like a slip. False: one of them is, and the keyboard is there.
    Task<bool> askAboutCosts();
    /// Marks the quantities of these products, which the document refuses, and leads to the first.
    void refuse(const QStringList& productIds, const QString& why);
    void backToScan();
    /// Asks whether what was written may go; left out: in the words of most documents.
    Task<bool> mayGo(std::optional<Question> question = {});

    ItemSearchBox* scan() const { return scan_; }
    /// Beside the scan field, and below the lines while there are some.
    void addBeside(QWidget* widget) { scanRow_->add(widget, 0, Qt::AlignTop); }
    void addBelow(QWidget* widget);

  signals:
    /// By a person.
    void edited();

  private:
    std::vector<DocumentColumn> columns() const;
    void makeLines();
    DocumentLine shown(const EntryLine& line, const QString& known) const;

    const StockDesk desk_;
    const Words words_;
    const EntryKind kind_;
    std::vector<EntryLine> lines_;
    std::function<QHash<QString, QString>(const std::vector<EntryLine>&)> known_;
    bool countsScans_ = true;
    ItemSearchBox* scan_;
    TypedCount* count_;
    Box* scanRow_;
    KitEmptyState* empty_;
    DocumentLines* table_;
    Box* content_;
    QWidget* below_ = nullptr;
};

}  // namespace zeq

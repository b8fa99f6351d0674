#pragma once

#include <memory>
#include <vector>

#include "app/core/item_unit.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/keyed_rows.h"

namespace zeq {

class DocumentLineRow;

/// A column of a document behind the product's name: a figure, or a field that a person types into.
struct DocumentColumn {
    enum Kind { figure, quantity, cost, note };
    /// Ends the field's key.
    QString key;
    QString label;
    Kind kind = figure;
    double width = 120;
};

struct DocumentCell {
    /// A quantity that a person types.
    static DocumentCell quantity(const QString& text, const QString& error, ItemUnit unit) {
        return {.text = text, .error = error, .suffix = labelOf(unit), .isWhole = unit == ItemUnit::piece};
    }
    QString text;
    QString error = {};
    /// "кг" or "₮".
    QString suffix = {};
    /// A figure that asks for a second look.
    bool isOdd = false;
    /// Pieces, which have no fractions.
    bool isWhole = false;
    bool operator==(const DocumentCell&) const = default;
};

struct DocumentLine {
    /// Of the product.
    QString id;
    QString name;
    QString code;
    /// One for each column.
    std::vector<DocumentCell> cells;
    bool operator==(const DocumentLine&) const = default;
};

/// The lines of a document that is being written: in columns, on tall layouts one below the other with their
/// fields. It never changes a line: it tells what a person does with it.
class DocumentLines : public QWidget {
    Q_OBJECT
  public:
    /// The keys are made of `key` and the line's place: "receive-line-0-qty".
    /// `removal` names the button that takes a line out.
    DocumentLines(const QString& key, std::vector<DocumentColumn> columns,
                  const QString& removal = QStringLiteral("Мөр хасах"), QWidget* parent = nullptr);

    void setLines(const std::vector<DocumentLine>& lines);
    void whenTyped(std::function<void(int line, const QString& column, const QString& text)> call) {
        typed_ = std::move(call);
    }
    /// Enter in a field. Without it, Enter leads to the next line.
    void whenSubmitted(std::function<void()> call) { submitted_ = std::move(call); }
    /// "3*" in a number's field counts what is scanned next.
    void whenCounted(std::function<void(const QString& count)> call) { counted_ = std::move(call); }
    /// Gives each line a button that takes it out.
    void whenRemoved(std::function<void(int line)> call) { removed_ = std::move(call); }
    /// Brings the line into view and says that it changed.
    void point(int line);
    void focusField(int line, const QString& column);
    /// To the first field in which something is wrong.
    void focusFault();
    /// To the first field of the line that was pointed to last.
    void focusPointed();

  private:
    friend class DocumentLineRow;
    void arrange();

    QString key_;
    QString removal_;
    std::vector<DocumentColumn> columns_;
    std::function<void(int, const QString&, const QString&)> typed_;
    std::function<void()> submitted_;
    std::function<void(const QString&)> counted_;
    std::function<void(int)> removed_;
    QWidget* head_;
    std::vector<QWidget*> captions_;
    std::vector<QString> ids_;
    int pointed_ = 0;
    std::unique_ptr<KeyedRows<DocumentLineRow>> rows_;
};

}  // namespace zeq

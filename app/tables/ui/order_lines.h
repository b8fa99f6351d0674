#pragma once

#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/tables/send_rounds.h"

namespace zeq {

/// Head of a group of lines: its name, and what stands at its end.
struct GroupHead {
    QString title;
    QString titleKey = {};
    QString note = {};
    QString noteKey = {};
    /// The kitchen hasn't got its lines.
    bool isUnsent = false;
};
/// Dashes around what the kitchen hasn't got: what it has stands on cards.
class UnsentFrame : public Surface {
    Q_OBJECT
  public:
    explicit UnsentFrame(const QString& key) : Surface(QColor(), 12, nullptr, key) {}

  protected:
    void paint(Canvas& canvas, QRectF box) override;
};

/// A card or frame with a head and rows below it.
Surface* lineGroup(const QString& key, const GroupHead& head, const std::vector<QWidget*>& rows);

/// A line that only shows: "2× Цай", its note, and an amount or a station at the end.
QWidget* shownLine(const QString& key, Thousandths quantity, const OrderLine& line, const QString& end,
                   bool isAmount);
/// "2×"
QWidget* quantityMark(const QString& key, Thousandths quantity);

/// The title of a table and what stands below it.
Label* tableTitle(const QString& key);
Label* mutedLine(const QString& key);

}  // namespace zeq

#pragma once

#include <QWidget>

#include "app/kit/input/action.h"
#include "app/tables/tables_module.h"

namespace zeq {

class Box;
class KitButton;
class KitMessageBanner;
class Label;

/// A table that another till serves: who holds it, and its order. Its guests may order and pay here, and
/// others sit down at the table.
class HeldTable : public QWidget {
    Q_OBJECT
  public:
    HeldTable(TablesModule& tables, const Host& host, std::function<void()> back, QWidget* parent = nullptr);
    /// Why it can't be opened here.
    void whenRefused(std::function<void(TableError)> tell) { tell_ = std::move(tell); }
    /// `heardUntil`: the till has heard nothing since then; none: it hears of everything.
    void setTable(const QString& tableId, std::optional<Instant> heardUntil);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void showOrder(const std::vector<OrderLine>& lines);
    Task<> openHere();
    Task<> payHere();

    TablesModule& tables_;
    const Host& host_;
    std::function<void()> back_;
    std::function<void(TableError)> tell_;
    QString tableId_;
    Label* title_;
    Label* guests_;
    Label* seated_;
    KitMessageBanner* notice_;
    Label* help_;
    KitButton* payHere_;
    Label* empty_;
    QWidget* emptyPlace_;
    QWidget* ticket_;
    QWidget* rounds_;
    QWidget* list_;
    std::vector<OrderLine> shown_;
    /// Of what the kitchen hadn't got when the table's till was last heard of.
    QString unsentTitle_, shownTitle_;
    /// The till hears of what the others do.
    bool isKnown_ = true;
    Label* total_;
};

}  // namespace zeq

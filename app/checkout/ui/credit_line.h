#pragma once

#include "app/checkout/ui/payment_desk.h"
#include "app/checkout/ui/tender_row.h"
#include "app/kit/marks/pill.h"

namespace zeq {

/// The part that the member will owe, and the owner's approval when it is more than he may.
class CreditLine : public QWidget {
    Q_OBJECT
  public:
    explicit CreditLine(PaymentDesk& desk, QWidget* parent = nullptr);

    TenderRow* row() const { return row_; }
    bool isUsable() const;

  signals:
    /// It has more to say than before, or less.
    void heightChanged();

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* approvalPart();
    QString caption() const;
    void refresh();
    void refreshLimit(const PaymentSummary& summary);

    PaymentDesk& desk_;
    TenderRow* row_;
    Pill* state_;
    Label* refused_;
    KitTextField* reason_;
    KitButton* approve_;
    QWidget* approval_;
    Refresh refresh_;
};

}  // namespace zeq

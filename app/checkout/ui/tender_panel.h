#pragma once

#include "app/checkout/ui/credit_line.h"
#include "app/checkout/ui/preset_tiles.h"

namespace zeq {

/// How much is paid in which way: a row for each, the member's credit, and round amounts of cash.
class TenderPanel : public KitCard {
    Q_OBJECT
  public:
    explicit TenderPanel(PaymentDesk& desk, QWidget* parent = nullptr);

    /// For low windows.
    void setCompact(bool compact);
    /// F1 to F3: to the way's amount; twice quickly, all that is left goes there.
    void chooseMethod(int place);
    void chooseCredit();
    void focusLast();
    /// Typed where no field has the focus.
    void typeDigit(QChar digit);

  signals:
    void confirmed();

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    TenderRow* methodRow(const PaymentMethod& method, int place);
    void follow(TenderRow* row);
    void choose(AmountField* field, const QString& way);
    QWidget* notesPart();
    void takeNote(int place);
    void showAmounts();
    void showNotes();
    void arrange();
    const std::vector<PaymentMethod>& methods() const { return desk_.model.terms().methods; }

    PaymentDesk& desk_;
    std::vector<TenderRow*> rows_;
    CreditLine* credit_;
    Label* notesTitle_;
    PresetTiles* notes_;
    std::vector<Tugriks> sums_;
    QPointer<TenderRow> last_;
    bool isCompact_ = false;
};

}  // namespace zeq

#pragma once

#include "app/fiscal/corrections.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/message_banner.h"
#include "app/printing/printing.h"
#include "app/printing/receipt_data.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

/// What can be done about the e-receipt of a kept sale, and why not when it can't. The new receipt shows and
/// prints by itself.
class CorrectionPanel : public QWidget {
    Q_OBJECT
  public:
    explicit CorrectionPanel(const Host& host, QWidget* parent = nullptr);
    /// Empty: none.
    void setSale(const QString& id);
    /// Files once more what was refused, for the same buyer.
    Task<> resend();

  private:
    KitButton* button(const QString& key, const QString& label, CorrectionKind kind);
    Task<> correct(CorrectionKind kind);
    Task<> carryOut(CorrectionKind kind, LocalReceipt asked, std::optional<ReceiptBuyer> buyer);
    Task<> print(ReceiptSheet sheet);
    void tell(const QString& text, bool isProblem);
    /// Of a sale that no longer shows.
    void tellElsewhere(const LocalReceipt& sale, const QString& problem);
    void tellPrinted(const LocalReceipt& sale, PrintAnswer problem);
    void refresh();

    const Host& host_;
    std::optional<LocalReceipt> sale_;
    /// The corrected receipt, once there is one.
    std::optional<ReceiptSheet> sheet_;
    KitMessageBanner* result_;
    KitButton *amend_, *fileLate_, *printAgain_;
    PaperView* paper_;
    Refresh refresh_;
};

}  // namespace zeq

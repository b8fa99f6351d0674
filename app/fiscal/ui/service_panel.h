#pragma once

#include "app/fiscal/fiscal_module.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

/// How the tax service on this PC does, the receipts that it never answered for, and the button that has it
/// send what it keeps.
class ServicePanel : public QWidget {
    Q_OBJECT
  public:
    explicit ServicePanel(const Host& host, QWidget* parent = nullptr);

  private:
    struct UnknownRow {
        QString key;
        QWidget* widget;
    };
    Task<> send();
    Task<> start();
    void refresh();
    void refreshLines(const std::optional<FiscalHealth>& health);
    void refreshUnknown(const std::vector<FiscalFiling>& filings);
    QWidget* unknownRow(const FiscalFiling& filing);

    const Host& host_;
    ServiceStatus& status_;
    Label *headline_, *unknown_, *result_;
    Box *lines_, *rows_;
    std::vector<UnknownRow> shown_;
    KitButton *start_, *send_;
    Refresh refresh_;
};

/// The panel in a dialog.
Task<> showServiceStatus(const QWidget* from, const Host& host);

}  // namespace zeq

#pragma once

#include "app/kit/layout/surface.h"

namespace zeq {

class Label;

/// Whether counted cash is what it should be: green when it is, warm with the difference when not.
class BalanceCard : public Surface {
    Q_OBJECT
  public:
    struct Balance {
        bool isBalanced = false;
        QString title;
        QString value;
        /// Below title and value.
        QStringList lines = {};
    };
    explicit BalanceCard(const QString& key, QWidget* parent = nullptr);
    void setBalance(const Balance& balance);
    /// Such as the choice of a reason; shows only while there is a difference.
    void setExtra(QWidget* extra);

  private:
    Label* title_;
    Label* value_;
    Label* lines_;
    QWidget* mark_;
    QWidget* extra_ = nullptr;
    bool isBalanced_ = false;
};

}  // namespace zeq

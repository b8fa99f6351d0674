#pragma once

#include "app/core/observable.h"

class QWidget;

namespace zeq {

class Host;

/// Names what was scanned at this page and isn't in the order: whoever looks at the goods and not at the
/// screen would leave it unpaid. The notice stands over everything until somebody has closed it, the code is
/// sold after all, or its customer's sale is over.
class UnsoldCodes : public QObject {
  public:
    UnsoldCodes(QWidget* page, Host& host);

  private:
    void tell();
    QString text(const QStringList& codes) const;

    QWidget* page_;
    Host& host_;
    QStringList told_;
    Refresh refresh_;
    Watch closing_;
};

/// What is scanned during a payment is the next customer's.
void noteUnsoldCode(const Host& host, const QString& code);

}  // namespace zeq

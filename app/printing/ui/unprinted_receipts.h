#pragma once

#include <QString>

class QWidget;

namespace zeq {

/// One notice names the receipts whose customers went without a paper, until there is one or somebody closes
/// it.
void tellUnprinted(const QWidget* from, const QString& number);
void tellPrinted(const QWidget* from, const QString& number);

}  // namespace zeq

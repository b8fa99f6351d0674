/*
 * Builds compact JSON through chained calls, where the type of an added value decides its form:
 * texts are quoted and escaped, amounts and decimals are bare. Nesting isn't checked, so callers
 * must pair each begin with its end, and key names go out unescaped.
 */
#pragma once

#include "app/fiscal/pos_api_receipt.h"

namespace zeq {

/// Writes the service's JSON piece by piece: what is added stands in its order, without blanks.
class PosApiWriter {
  public:
    PosApiWriter& key(const char* name);
    PosApiWriter& text(const QString& value);
    PosApiWriter& number(const QString& digits);
    PosApiWriter& begin(char bracket);
    PosApiWriter& end(char bracket);

    PosApiWriter& add(const char* name, const QString& value) { return key(name).text(value); }
    PosApiWriter& add(const char* name, Tugriks value) {
        return key(name).number(QString::number(value.value));
    }
    PosApiWriter& add(const char* name, Hundredths value) {
        return key(name).number(posApiAmountText(value));
    }
    PosApiWriter& add(const char* name, ScaledDecimal value) { return key(name).number(value.toText()); }
    // An empty optional writes nothing at all, so no stray comma or key is left.
    PosApiWriter& add(const char* name, const std::optional<QString>& value) {
        return value ? add(name, *value) : *this;
    }

    const QByteArray& written() const { return written_; }

  private:
    void separate();

    QByteArray written_;
    bool first_ = true;
};

}  // namespace zeq

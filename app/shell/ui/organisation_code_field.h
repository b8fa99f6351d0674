#pragma once

#include "app/shell/ui/code_entry.h"

namespace zeq {

/// The organisation's join code, three letters and three digits, in six large cells.
class OrganisationCodeField : public CodeEntry {
    Q_OBJECT
  public:
    explicit OrganisationCodeField(const QString& key, QWidget* parent = nullptr);
    /// "ABC-123": how a person reads the code.
    QString accessibleValue() const override;
    std::vector<Cast> partShadows() const override;

  protected:
    QChar taken(const QString& kept, QChar typed) const override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {560, *heightAt(560)}; }
    QSizeF leastSize() const override { return {264, *heightAt(264)}; }
    std::optional<double> heightAt(double width) const override;
    std::optional<FocusMark> focusMark() const override { return std::nullopt; }

  private:
    double cellHeight(double width) const;
    QRectF cell(int index) const;
    double labelHeight() const;
    bool hasCaret() const { return hasFocus() && isEnabled(); }
    bool isRaised(int index) const;
    void paintCell(Canvas& canvas, int index) const;
};

}  // namespace zeq

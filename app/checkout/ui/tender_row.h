#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

/// One way of paying: its amount, "all that is left", and a button that empties it.
class TenderRow : public Surface {
    Q_OBJECT
  public:
    struct Line {
        QString fieldKey;
        QString fullKey;
        QString clearKey;
        KitIconName icon;
        QString label;
        /// The key that leads here; it isn't shown on tall windows.
        QString shortcut = {};
    };
    explicit TenderRow(const Line& line, QWidget* parent = nullptr);

    AmountField* field() const { return field_; }
    void whenFilled(std::function<void()> call) { filled_ = std::move(call); }
    void whenCleared(std::function<void()> call) { cleared_ = std::move(call); }

    void setAmount(Tugriks amount);
    void setCaption(const QString& caption, const QString& key = {});
    void setUsable(bool usable);
    void setFieldWidth(double units);
    /// Whether the name stays whole in a row of this width beside its marks.
    bool hasRoom(int width, bool forIcon, bool forShortcut) const;
    void setMarksShown(bool icon, bool shortcut);

  signals:
    /// By a press or an amount. The Tab key only goes past it.
    void chosen();
    /// The Enter key above Shift, not the one beside the digits: that one ends an amount.
    void confirmed();

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void refreshClear();

    TonedTile* icon_;
    Label *label_, *caption_, *shortcut_;
    AmountField* field_;
    KitButton* full_;
    KitIconButton* clear_;
    std::function<void()> filled_, cleared_;
    Glide focus_;
    bool isUsable_ = true;
    bool isMainEnter_ = false;
    bool showsShortcut_ = true;
};

}  // namespace zeq

#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/fields/kit_text_field.h"

namespace zeq {

/// The search at the top of lists. "Арилгах" shows while there is a text.
class KitSearchField : public KitTextField {
    Q_OBJECT
  public:
    KitSearchField(const QString& key, const QString& hint, QWidget* parent = nullptr);

    /// A button for who is about to scan or type: it brings the focus here.
    void showScanButton(const QString& tip);
    /// For the next search: what stands there is replaced by what comes.
    void focusAnew();
    /// As "Арилгах" does.
    void clear();
    /// What was typed elsewhere on its page goes on here. False: it's no text.
    bool typeOn(const QKeyEvent& event);
    /// The Down key without other keys: it leads into the list below.
    void whenArrowDown(std::function<void()> call) { down_ = std::move(call); }

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    KitIconButton* clear_;
    std::function<void()> down_;
};

}  // namespace zeq

#pragma once

#include "app/kit/look/theme.h"
#include "app/kit/stage.h"

namespace zeq {

class CustomerScreen;
class PreviewStrip;
class WindowChannel;

/// What stands on the customer's side of the counter. It knows the published snapshot and the till's theme,
/// and never takes the focus from the till.
class CustomerWindow : public QWidget {
    Q_OBJECT
  public:
    CustomerWindow(WindowChannel& channel, const Theme& theme);

    /// On this screen, filling it when the setting says so; null: a plain window near the corner of the main
    /// one.
    void placeOn(QScreen* screen);
    /// With a monitor that is gone the window goes too: it would cover the till.
    void leaveScreen();

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void refresh();
    bool fills() const;

    WindowChannel& channel_;
    Stage stage_;
    CustomerScreen* content_;
    /// Null: this is no preview.
    PreviewStrip* strip_ = nullptr;
    QPointer<QScreen> screen_;
    /// Placed on a monitor of its own.
    bool hasScreen_ = false;
    Refresh refresh_;
};

}  // namespace zeq

#pragma once

#include <QWidget>

#include "app/core/task.h"
#include "launcher/card/card_view.h"

namespace zeq::cardwin {

/// A small card in the middle of the screen, above all windows. It shows what it is given and tells what the
/// person did; what that changes is the caller's. Without a listener for `closeWished` nobody can close it.
class Window : public QWidget {
    Q_OBJECT

  public:
    explicit Window(View view);

    const View& view() const { return view_; }
    void setView(View view);
    /// Shows it where the card, not the window with its shadows, is in the middle.
    void open();

  signals:
    void buttonPressed(int id);
    void checkPressed();
    void closeWished();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

  private:
    /// The number of a button from 1, −1 for the switch, else 0.
    int zoneAt(QPointF point) const;

    View view_;
    int pressed_ = 0;
};

/// The next button that is pressed; closing the window counts as button 1. What is pressed while nobody waits
/// is lost.
Task<int> nextButton(const Window& window);

}  // namespace zeq::cardwin

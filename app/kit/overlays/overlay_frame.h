#pragma once

#include "app/core/clock.h"
#include "app/kit/look/shadow.h"
#include "app/kit/motion/motion.h"
#include "app/kit/motion/still.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

class OverlayPanel;

/// One opened overlay: its veil, its panel's place and motion, and the focus inside it.
class OverlayFrame : public QWidget, public Backdrop {
    Q_OBJECT
  public:
    OverlayFrame(Layer& layer, Stage& stage, QWidget* content, OverlayOptions options,
                 std::function<void()> dismissed);
    ~OverlayFrame() override;

    const OverlayOptions& options() const { return options_; }
    bool isModal() const { return !options_.keepsFocusOutside; }
    bool isClosing() const { return closing_; }
    void open();
    void close();
    void dismiss();
    void escape();
    /// Of what waits only the uppermost one shows.
    void setUppermost(bool isUppermost);
    /// A tap beside it no longer closes it.
    void keepOpen() { isKept_ = true; }
    void arrange();
    /// To the last focused control inside.
    void takeFocus();

  protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

  private:
    bool isPage() const;
    QRect panelPlace() const;
    void leaveAnchorOut();
    QRect popupPlace() const;
    void focusBelow(QPoint place);
    void appear();
    void glideTo(double shown, Motion motion, std::function<void()> arrived = {});
    void move(double shown);
    void keepBelow();
    bool isOverMotion() const;
    void tellStep();

    Layer& layer_;
    Stage& stage_;
    OverlayOptions options_;
    std::function<void()> dismissed_;
    OverlayPanel* panel_;
    QWidget* content_;
    QPointer<QWidget> focusBefore_;
    bool closing_ = false;
    bool isKept_ = false;
    Glide shown_;
    Still below_{this};
    Alarm patience_;
    Instant openedAt_;
};

}  // namespace zeq

#pragma once

#include <QKeyEvent>
#include <QWidget>
#include <functional>
#include <memory>
#include <optional>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

class Layer;
class NoticeQueue;
class Presses;
class Scans;

/// The root of a window's content, or of a preview with a look of its own inside a window: it paints the
/// page, works out the scale, tells everything below when the look changed, carries keys to their bindings
/// and owns the layer for dialogs and notices.
class Stage : public QWidget, public Backdrop {
    Q_OBJECT
  public:
    explicit Stage(const Theme& theme, QWidget* parent = nullptr);
    ~Stage() override;

    const Look& look() const { return look_; }
    void setTextScale(double scale);
    /// Fills the stage; it is resized with it. The stage owns it. Notices of what stood there before go.
    void setContent(QWidget* content);
    QWidget* content() const { return content_; }

    Layer& layer();
    /// Null until the stage shows.
    Presses* presses() const { return presses_; }

    static Stage* of(const QWidget* widget);
    /// The outermost one: dialogs cover the whole window even when they are asked for inside a preview.
    static Stage* windowOf(const QWidget* widget);

  signals:
    void lookChanged();

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void workOutLook();

    const Theme& theme_;
    Look look_;
    double textScale_ = 1;
    QWidget* content_ = nullptr;
    std::unique_ptr<Layer> layer_;
    Presses* presses_ = nullptr;
};

/// Binds a key while the owner is visible, enabled and not below an overlay. It need not have the focus; the
/// newest binding of a key counts. `repeats`: a held key calls again.
void bindKey(QWidget* owner, QKeyCombination key, std::function<void()> call, bool repeats = false);

}  // namespace zeq

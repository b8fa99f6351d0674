#pragma once

#include "app/kit/control.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"

namespace zeq {

/// What stands at the top of a window or inspector.
struct WindowHead {
    QString title;
    std::optional<KitIconName> icon = {};
    QString subtitle = {};
    QString closeKey = QStringLiteral("window-close");
    /// Names the close button.
    QString closeLabel = QStringLiteral("Самбар хаах");
};

/// Icon, title and the pill that closes.
class WindowHeader : public QWidget {
    Q_OBJECT
  public:
    WindowHeader(const WindowHead& head, std::function<void()> close, QWidget* parent = nullptr);
};

/// A pill with a cross and the key that does the same.
class WindowCloseButton : public Control {
    Q_OBJECT
  public:
    WindowCloseButton(const QString& key, const QString& label, QWidget* parent = nullptr);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    double radius() const override { return 999; }
};

struct PanelWindow {
    QString key;
    WindowHead head;
    /// The most that the sheet takes; 0: what the window offers.
    double width = 0;
    /// The body brings its own scrolling and fills the height.
    bool bodyScrollsItself = false;
    bool closesByTap = true;
};

/// The standard window of one record or one task: header, content and, below them, a footer. A sheet in the
/// middle; on tall layouts a page. Open it with `showPanelWindow`.
class KitPanelWindow : public QWidget {
    Q_OBJECT
  public:
    struct Content {
        QWidget* body;
        QWidget* footer = nullptr;
        /// Between header and body, such as tabs. It doesn't scroll.
        QWidget* strip = nullptr;
        /// What closing does instead of dismissing, such as asking about changes.
        Work close = {};
    };
    KitPanelWindow(const PanelWindow& window, Content content, Work close);
    /// As its cross does.
    void leave() { leaving_.run(close_); }
    void setTitle(const QString& title);
    /// Of a window that has one from its beginning.
    void setSubtitle(const QString& subtitle);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void reshape();

    QWidget* sheetHead_;
    QWidget* pageHead_;
    Box* all_;
    Box* middle_;
    Box* footer_ = nullptr;
    Work close_;
    Action leaving_{this};
};

/// Renames the window that the widget stands in.
void retitleWindowOf(const QWidget* widget, const QString& title);
void resubtitleWindowOf(const QWidget* widget, const QString& subtitle);
void leaveWindowOf(const QWidget* widget);

/// Opens a window and waits for its answer; closing it by any way means nothing.
template <class T>
Task<std::optional<T>> showPanelWindow(const QWidget* from, PanelWindow window,
                                       std::function<KitPanelWindow::Content(const Answer<T>&)> build) {
    const auto shown = std::make_shared<QPointer<KitPanelWindow>>();
    const auto make = [&](const Answer<T>& answer) -> QWidget* {
        auto content = build(answer);
        const Work close = content.close ? content.close : [answer] { answer.dismiss(); };
        return *shown = new KitPanelWindow(window, content, close);
    };
    OverlayOptions options{.shape = OverlayShape::window,
                           .key = window.key + QStringLiteral("-overlay"),
                           .name = window.head.title,
                           .width = window.width,
                           .fillsHeight = window.bodyScrollsItself,
                           .dismissible = window.closesByTap};
    options.escape = [shown] {
        if (*shown) (*shown)->leave();
    };
    co_return co_await showAppDialog<T>(from, make, std::move(options));
}

}  // namespace zeq

#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <vector>

#include "app/kit/overlays/notices.h"

class QKeyEvent;

namespace zeq {

class OverlayFrame;
class NoticeStack;
class Stage;

enum class OverlayShape {
    dialog,  // a card in the middle, 280 to 560 wide
    window,  // a sheet in the middle; a page that slides in from the right on tall layouts
    box,     // a small card in the middle; a sheet at the bottom on tall layouts
    side,    // a panel along the right edge; a page on tall layouts
    menu,    // a panel along the left edge
    popup,   // at an anchor, without a veil
};

struct OverlayOptions {
    OverlayShape shape = OverlayShape::dialog;
    QString key = {};
    /// For screen readers.
    QString name = {};
    /// The most that it takes, in units; 0: the shape's own.
    double width = 0;
    /// Takes the whole height that the shape offers instead of its content's.
    bool fillsHeight = false;
    /// By a tap outside and by Escape.
    bool dismissible = true;
    /// Escape does this instead of dismissing.
    std::function<void()> escape = {};
    /// For pop-ups: they stand below it, or above where there is more room, and are at least as wide.
    QPointer<QWidget> anchor = nullptr;
    /// A pop-up that leaves the focus where it is, such as suggestions below a field.
    bool keepsFocusOutside = false;
    /// The till is at work: hands are kept off at once, and it shows itself when that takes long and nobody
    /// is asked anything above it.
    bool waits = false;
};

/// What was opened. Closing twice is harmless.
class Overlay {
  public:
    Overlay() = default;
    explicit Overlay(OverlayFrame* frame);
    bool isOpen() const;
    void close() const;
    /// After its content's size changed on its own.
    void arrange() const;

  private:
    OverlayFrame* frame() const;
    QPointer<QWidget> frame_;
};

/// The one layer inside a window for panels, sheets, menus, dialogs and notices. It lays the veil, chooses
/// the shape by the window's layout, keeps the focus inside the uppermost one and gives it back.
class Layer {
  public:
    explicit Layer(Stage& stage);
    ~Layer();

    /// Takes the content over. `dismissed` is called when a person closes it without an answer.
    Overlay open(QWidget* content, OverlayOptions options, std::function<void()> dismissed = {});

    NoticeQueue& notices() { return notices_; }
    /// True: the press was for a notice that lay there.
    bool takeNoticeAway(QPoint place);

    bool isOpen() const;
    /// False for what lies below an overlay: its shortcuts are dead.
    bool isReachable(const QWidget* widget) const;
    bool keyPressed(const QKeyEvent& event);
    void arrange();

  private:
    friend class OverlayFrame;
    OverlayFrame* top() const;
    void showWhatWaits();
    void keepFocusInside(QWidget* now);

    Stage& stage_;
    NoticeQueue notices_;
    std::vector<OverlayFrame*> frames_;
    NoticeStack* noticeStack_;
};

Layer& layerOf(const QWidget* widget);

/// Something was typed here: a tap beside the dialog that the widget stands in doesn't throw it away.
void keepDialogOpen(const QWidget* widget);

}  // namespace zeq

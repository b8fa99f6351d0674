#pragma once

#include <QKeyEvent>
#include <QWidget>
#include <memory>
#include <vector>

#include "app/core/observable.h"

namespace zeq {

class Stage;

/// Keys that a person presses before the window for them is there. They wait here, and are pressed anew in
/// it. Each window of the till has one such place; what was scanned too early waits with the order.
class EarlyKeys : public QObject {
    Q_OBJECT
  public:
    static EarlyKeys& of(const QWidget* widget);

    /// Backspace takes the last one back.
    void keep(const QKeyEvent& key);
    /// Keeps what writes a text. What it comes to is to be seen before it is confirmed: nothing more is taken
    /// behind an Enter. False: the key means nothing here.
    bool take(const QKeyEvent& key);
    bool hold(Qt::Key key) const;
    /// An Enter has come, too.
    bool isOver() const { return isOver_; }
    /// What they write.
    const Observable<QString>& text() const { return text_; }
    /// Whatever opens now isn't what they were meant for.
    void forget();
    /// As soon as whatever is opening just now has the focus.
    void press();
    /// The next key or code goes where a person types again: those before it come first, though their window
    /// is still on its way out.
    void catchUp();

  private:
    explicit EarlyKeys(Stage& stage);
    /// A page takes some turns of the event loop until its field has the focus.
    void pressSoon(int turns);
    void pressNow();
    void tellText();

    Stage& stage_;
    std::vector<std::unique_ptr<QKeyEvent>> keys_;
    bool isOver_ = false;
    /// No longer waiting: their window is here.
    std::vector<std::unique_ptr<QKeyEvent>> due_;
    Observable<QString> text_;
};

/// Whether a key would be lost there: a window or page that has just opened hasn't given its field the focus.
bool isForNobody(const QWidget* focus);

/// Has the keyboard while a window stands that nobody types into.
class KeyKeeper : public QWidget {
    Q_OBJECT
  public:
    /// Gets each key that nothing in it takes. False: it means nothing here.
    void whenTyped(std::function<bool(const QKeyEvent&)> take) { take_ = std::move(take); }

  protected:
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    std::function<bool(const QKeyEvent&)> take_;
};

/// A small window above a page that asks for one value: the page's own function keys take what was typed
/// there, by `finish`, and are pressed in the page once the window has gone.
class EndsByKeysBelow : public QObject {
    Q_OBJECT
  public:
    EndsByKeysBelow(QWidget* content, std::function<void()> finish);

    /// For a key that the page below knows. False: what stands above it doesn't end by one.
    static bool take(Stage& stage, const QKeyEvent& key);

  private:
    std::function<void()> finish_;
};

/// Letters, digits and signs, but not a blank, which presses buttons.
bool writesText(const QKeyEvent& key);

}  // namespace zeq

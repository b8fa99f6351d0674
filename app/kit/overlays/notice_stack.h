#pragma once

#include <map>
#include <memory>

#include "app/core/clock.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/painted_parts.h"

namespace zeq {

class Stage;

/// A floating message with a mark; a persistent one has a button that closes it, and one for what it offers.
class KitMessageBox : public PartsControl {
    Q_OBJECT
  public:
    KitMessageBox(const QString& key, Notice notice, QWidget* parent = nullptr);
    void whenClosed(std::function<void()> call) { closed_ = std::move(call); }

    int partCount() const override { return !notice_.persistent ? 0 : notice_.offer ? 2 : 1; }
    Part part(int index) const override;
    void pressPart(int index) override;
    QAccessible::Role accessibleRole() const override { return QAccessible::AlertMessage; }

    /// The room around the card that its shadow needs, in units.
    static constexpr double halo = 28;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    void showEvent(QShowEvent*) override { check_.to(1, {180}); }
    bool focusNextPrevChild(bool next) override;

  private:
    int lines() const;
    TextStyle style() const;
    double offerWidth() const;
    QRectF closeBox() const;
    QRectF offerBox() const;

    Notice notice_;
    std::function<void()> closed_;
    /// How much of the mark is drawn.
    Glide check_;
};

/// Shows a window's notices above everything else and takes them away in time. They stand in its upper right
/// corner, where they cover no heading. Taps go through what only says that something succeeded.
class NoticeStack : public QObject {
  public:
    NoticeStack(Stage& stage, NoticeQueue& queue);
    void arrange();
    /// A tap takes away a failure that was seen there: it may lie on what the person looks for next, such as
    /// a dialog's way out. What stays has a button for that. Nobody means what is hidden below them.
    bool takeAway(QPoint place);

  private:
    void follow();
    /// The upper right corner of the first one, in units, when they are so wide.
    QPointF firstCorner(double width) const;

    struct Shown {
        KitMessageBox* box;
        Instant since = now();
        Alarm end;
        std::unique_ptr<Glide> entrance;
    };
    Stage& stage_;
    NoticeQueue& queue_;
    std::map<int, Shown> shown_;
    /// The page that has just come has its places.
    Alarm laidOut_;
};

}  // namespace zeq

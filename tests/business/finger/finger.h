#pragma once

#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/shell/ui/till_window.h"
#include "tests/business/played_business.h"

namespace zeq {

/// Somebody who works at a till by finger alone. What he presses has to show, uncovered and large enough, and
/// the press meets whatever lies uppermost there.
class Finger {
  public:
    /// At the first, second or third till. Their windows stand side by side, where there is a real screen.
    Finger(PlayedBusiness& business, size_t till);

    /// Signs in, opens the day, and stands before the tables.
    void beginAtTables(const QString& person, const QString& pin);
    PlayedTill& till() { return till_; }
    bool sees(const QString& key) const { return bool(findSpot(window_.get(), key)); }
    /// Lets time pass until it shows.
    void awaits(const QString& key);
    /// The first of them that shows.
    QString awaitsOneOf(const QStringList& keys);
    void awaitsEndOf(const QString& key);
    void tap(const QString& key);
    /// A long press on a painted part.
    void hold(const QString& key);
    /// A name, for which everybody needs a keyboard.
    void write(const QString& key, const QString& text);
    /// By the number pad that stands open.
    void enter(const QString& digits);
    /// What is read out of a label or a painted part.
    QString read(const QString& key) const;
    /// Whether a notice of this kind shows.
    bool isTold(const QString& key) const;
    /// Of the window, in ZEQ_PICTURES.
    void keepPicture(const QString& name) const;
    /// Leaves a picture, and ends the test.
    [[noreturn]] void giveUp(const QString& what) const;

  private:
    /// Where the finger goes; scrolled to, as a person would.
    QPoint placeOf(const QString& key);
    void press(const QString& key, milliseconds time);
    void pressOnScreen(QPoint place, milliseconds time);
    const std::vector<Notice>& notices() const { return *layerOf(&window_->stage()).notices(); }

    PlayedBusiness& business_;
    PlayedTill& till_;
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::unique_ptr<TillWindow> window_;
};

}  // namespace zeq

#pragma once

#include <QKeyEvent>
#include <QLineEdit>
#include <QPointer>
#include <functional>
#include <memory>
#include <vector>

#include "app/core/clock.h"

namespace zeq {

class Stage;

/// Has codes that a scanner reads given to this place. A code goes to the nearest place at or above the
/// focus, else to one that shows; where there is none, the till says aloud that nothing was added.
void takeCodes(QWidget* place, std::function<void(const QString& code)> take);

/// Says aloud that the code went nowhere. `why`: what whoever scanned it can do better.
void refuseCode(const QWidget* from, const QString& code, const QString& why = {});

/// For a page that names such codes itself, also while a window stands above it: nobody may have looked.
void hearRefusedCodes(QWidget* page, std::function<void(const QString& code)> hear);

/// For a window that a code ends: it goes to what lies below, once whoever asked has had the answer.
void giveBehind(const QWidget* window, const QString& code);

/// Tells a scanner from a person, before any control sees a key. Characters wait until it is clear who types
/// them: a code that ends with Enter goes to whoever takes codes, all else to the focus.
class Scans : public QObject {
    Q_OBJECT
  public:
    explicit Scans(Stage& stage);

    void give(const QString& code);

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    /// True: the key waits, or was a code's end.
    bool keep(const QKeyEvent& event);
    /// How long the next key of a code may take.
    milliseconds patience() const;
    /// They were a person's. `mayGoOn`: but for a pause they could have been a code's beginning.
    void passOn(bool mayGoOn = false);
    /// Notes what a person has typed, as far as it may have been a code's beginning after all.
    void notePassed(const QKeyEvent& key);
    /// A slow line may hold up the rest of a code for so long that its beginning was typed: the code's check
    /// digit tells, and what was typed is taken back.
    QString joined(const QString& code, milliseconds begun);
    /// A whole code that a slow scanner has typed, key by key; empty: none.
    QString slowCode(milliseconds enter);
    QString typed(qsizetype keys) const;
    /// The last keys were a code's: their field has again what stood there.
    void takeBack(qsizetype keys);
    void send(const QKeyEvent& key);

    Stage& stage_;
    std::vector<std::unique_ptr<QKeyEvent>> waiting_;
    bool isPassing_ = false;
    /// What waits came faster than two fingers press.
    bool isSwift_ = false;
    /// The last key has ended a code.
    bool isBehindCode_ = false;
    Alarm pause_;
    milliseconds lastKey_{};
    struct Passed {
        QString character;
        milliseconds at;
        QPointer<QLineEdit> field;
        QString before;
    };
    std::vector<Passed> passed_;
    /// The last character was a digit by its key's place, pressed without Shift.
    bool isBehindDigit_ = false;
};

}  // namespace zeq

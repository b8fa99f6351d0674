#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/server/till_access.h"
#include "app/shell/ui/sign_in_parts.h"
#include "app/sync/sync_messages.h"

namespace zeq {

class Keypad;
class KitButton;
class PinDotsField;

/// Sign-in by name and PIN: who works here, four dots, and a keypad.
class PinPanel : public QWidget {
    Q_OBJECT
  public:
    /// `byEmail`: what to do when nobody here has a PIN.
    PinPanel(TillAccess& access, const Observable<SyncPullStatus>& pull, std::function<void()> byEmail,
             QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    /// The fourth digit signs in.
    void type(const QString& digits);
    /// By the arrows, while the PIN waits for its digits.
    void chooseBeside(int step);
    void revealChosen();
    void refresh();
    void showPeople(bool canChoose);
    QWidget* personArea(std::function<void()> byEmail);

    TillAccess& access_;
    const Observable<SyncPullStatus>& pull_;
    PinSignIn& signIn_;
    Box* all_;
    Box* personRows_;
    KeyedRows<PersonChoiceRow> people_;
    QWidget *names_, *list_, *nobody_, *failed_, *loading_;
    PinDotsField* pin_;
    Keypad* keypad_;
    KitButton* submit_;
    PinSignInPhase shownPhase_ = PinSignInPhase::idle;
    Alarm second_;
    Refresh refresh_;
};

}  // namespace zeq

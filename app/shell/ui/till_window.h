#pragma once

#include "app/checkout/checkout.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/input/resting_caret.h"
#include "app/kit/look/theme.h"
#include "app/kit/stage.h"
#include "app/kit/tables/column_totals.h"
#include "app/shell/till.h"
#include "app/shell/ui/display_settings.h"
#include "platform/desktop.h"

namespace zeq {

class BrandIntroOverlay;
class PreviewStrip;
class SuccessOverlay;
struct Question;

/// The till's window: the sign-in screen while nobody is signed in, the terminal afterwards.
class TillWindow : public QWidget {
    Q_OBJECT
  public:
    TillWindow(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences);

    /// Covers the start with the brand until the till is ready.
    void playIntro();
    /// What the system asks for; counts where the person at the till has chosen nothing.
    void setDesktop(const DesktopLook& look);
    /// Somebody has opened the till once more: if it was closed and still has to end something, it stays.
    void comeToFront();
    Stage& stage() { return stage_; }

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void refresh();
    Task<> closeWhenDone();
    void applyPreferences();
    /// Greets a till that has just joined its business.
    void followRegistration();
    void passEarlyKeys();
    /// Asks an owner for the PIN that is missing, and shows what a new shop needs first.
    void greet();
    Task<> ask(bool forPin, bool forGoods);
    /// A slip neither throws an hour of trying away nor shuts the till in front of a queue. None: it closes
    /// at once.
    std::optional<Question> questionBeforeClosing() const;
    Task<> closeAfter(Question question);

    Till& till_;
    Theme& theme_;
    Observable<DisplayPreferences>& preferences_;
    DesktopLook desktop_;
    TableTotalsStore tableTotals_;
    Stage stage_;
    /// Null: this is no preview.
    PreviewStrip* strip_ = nullptr;
    IdleLockHolder idle_;
    RestingCaret caret_;
    QPointer<BrandIntroOverlay> intro_;
    QPointer<SuccessOverlay> seal_;
    /// None: nothing stands in the window yet.
    std::optional<bool> signedIn_;
    bool menuFolded_ = false;
    bool passesKey_ = false;
    Alarm early_;
    /// Whoever was asked once isn't asked again.
    QString askedForPin_;
    bool isGreeted_ = false;
    DeviceRegistrationStatus registration_ = DeviceRegistrationStatus::unregistered;
    bool mayEnd_ = false;
    /// The person was asked, or the PC shuts down.
    bool mayLeave_ = false;
    Refresh refresh_;
    Flows flows_, closing_, leaving_;
};

}  // namespace zeq

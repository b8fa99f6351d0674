#pragma once

#include <QPointer>
#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/shell/till.h"
#include "app/shell/ui/join_panel.h"
#include "app/shell/ui/step_indicator.h"

namespace zeq {

class Theme;
class SignInFrame;

/// How somebody gets in: by name and PIN, as the owner at the server, or with a code that joins the till to a
/// business.
enum class SignInWay { person, owner, code };

/// What the till shows while nobody is signed in.
class SignInScreen : public QWidget {
    Q_OBJECT
  public:
    SignInScreen(Till& till, Theme& theme, QWidget* parent = nullptr);

    void switchSignInWay(SignInWay way);
    SignInWay way() const { return way_; }

  protected:
    bool focusNextPrevChild(bool next) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    using Status = DeviceRegistrationStatus;

    bool isBusy() const;
    std::vector<SignInWay> waysOffered() const;
    void follow();
    void refresh();
    void showSignInCard();
    /// In a short window the PIN's keys need its room.
    void fitName();
    QString tillName() const;
    QString branchName() const;
    void showJoinCard();
    QWidget* waysAndTheme(bool showWays);

    Till& till_;
    Theme& theme_;
    SignInFrame* frame_;
    SignInWay way_ = SignInWay::person;
    /// The card that stands: it is made anew only when another one is due.
    QString card_;
    QPointer<QWidget> name_;
    QPointer<StepIndicator> steps_;
    QPointer<JoinPanel> join_;
    QPointer<KitSegmentedChoice> ways_;
    Status status_;
    bool justJoined_ = false;
    Refresh refresh_;
};

}  // namespace zeq

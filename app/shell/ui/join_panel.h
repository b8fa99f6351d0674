#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/server/till_access.h"

namespace zeq {

class KitButton;
class JoinFact;
class Label;
class OrganisationCodeField;
class StatusMark;
class StepDots;

/// Joins a till to a business: the organisation's code, the wait for its owner's word, and the welcome.
class JoinPanel : public QWidget {
    Q_OBJECT
  public:
    /// `backOffice`: where the owner approves. `goOn`: after the approval, to the sign-in.
    JoinPanel(DeviceSignIn& signIn, const QString& backOffice, std::function<void()> goOn,
              QWidget* parent = nullptr);
    /// Whether the till was approved while somebody looked on: the welcome stays until they go on.
    void setJustJoined(bool joined);

  private:
    QWidget* codeView(const QString& backOffice);
    QWidget* waitingView(const QString& backOffice);
    QWidget* revokedView();
    QWidget* approvedView(std::function<void()> goOn);
    void refresh();
    void pollFromTimeToTime();
    Task<> send();
    Task<> cancel();

    DeviceSignIn& signIn_;
    OrganisationCodeField* code_;
    Label *codeSubtitle_, *revokedText_, *waitingProblem_;
    JoinFact *waitingShop_, *waitingNumber_, *approvedShop_;
    QWidget *rejected_, *codeView_, *waitingView_, *revokedView_, *approvedView_;
    KitButton *send_, *check_, *cancel_, *again_;
    StatusMark* waitingMark_;
    StepDots* dots_;
    QString formError_;
    bool justJoined_ = false;
    Alarm poll_;
    Flows flows_;
    Refresh refresh_;
};

}  // namespace zeq

#pragma once

#include "app/bookings/composer.h"
#include "app/kit/layout/surface.h"

namespace zeq {

class AmountField;
class ChoiceTiles;
class KitButton;
class Label;

/// What a new appointment comes to, what is paid ahead, and the button that books it.
class DraftSummary : public Surface {
    Q_OBJECT
  public:
    DraftSummary(ShownDraft& draft, Work confirm, QWidget* parent = nullptr);

    /// `isDayOpen`: cash has a place to go to.
    void show(const AppointmentDraft& draft, const DraftFacts& facts, bool isDayOpen);
    /// The booking is on its way: nothing can be changed or given up.
    void setWaiting(bool waits);
    /// Low, below the steps.
    void setBelow(bool below);
    /// As the button does.
    void cancel();

  private:
    Task<> giveUp();
    Label* addFact(const QString& key, const QString& label);
    void showDeposit(const AppointmentDraft& draft, const DraftFacts& facts, bool isDayOpen);

    ShownDraft& draft_;
    Work work_;
    Box* all_;
    Label* who_;
    Label* day_;
    Label* when_;
    Label* with_;
    Label* length_;
    Label* price_;
    Label* depositLabel_;
    AmountField* deposit_;
    ChoiceTiles* methods_;
    Label* noDay_;
    Box* depositLine_;
    QWidget* payment_;
    Label* missing_;
    Label* waiting_;
    Alarm tellWait_;
    KitButton* cancel_;
    KitButton* confirm_;
    Box* buttons_;
};

}  // namespace zeq

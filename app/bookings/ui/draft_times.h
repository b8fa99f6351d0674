#pragma once

#include <QWidget>

#include "app/bookings/composer.h"
#include "app/kit/input/action.h"

namespace zeq {

class ChoiceTiles;
class KitButton;
class Label;

/// With whom, on which day and when: the half hours in which everything that was chosen fits.
class DraftTimes : public QWidget {
    Q_OBJECT
  public:
    explicit DraftTimes(ShownDraft& draft, QWidget* parent = nullptr);

    void show(const DraftFacts& facts, const std::vector<BookingResource>& resources);

  private:
    struct PartOfDay {
        ChoiceTiles* tiles;
        QWidget* line;
    };

    void showPeople(const DraftFacts& facts, const std::vector<BookingResource>& resources);
    void showDays(QDate day);
    void showSlots(const DraftFacts& facts);
    void chooseDay(QDate day);
    Task<> pickOtherDay(QDate day);

    ShownDraft& draft_;
    ChoiceTiles* people_;
    ChoiceTiles* days_;
    std::vector<PartOfDay> parts_;
    Label* note_;
    KitButton* earlier_;
    KitButton* later_;
    Action picking_;
};

}  // namespace zeq

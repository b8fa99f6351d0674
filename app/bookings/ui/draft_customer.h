/*
 * Declares the customer part of a draft, which edits the shared draft it is given and is filled
 * through show().
 */
#pragma once

#include "app/bookings/composer.h"
#include "app/kit/layout/keyed_rows.h"

namespace zeq {

class KitTextField;
class KitToggleChip;
class RowTile;

/// Who comes: found by the phone number, or new.
class DraftCustomer : public QWidget {
    Q_OBJECT
  public:
    DraftCustomer(ShownDraft& draft, PhoneSearch& search, QWidget* parent = nullptr);

    void show(const AppointmentDraft& draft, const DraftFacts& facts);

  protected:
    void hideEvent(QHideEvent* event) override;

  private:
    void typePhone(const QString& text);
    RowTile* makeMatch(const QString& id);

    ShownDraft& draft_;
    PhoneSearch& search_;
    Alarm searchPause_;
    KitTextField* phone_;
    Box* matchRows_;
    // Built on matchRows_, which has to be declared before it, since members are initialised in
    // the order of their declaration.
    KeyedRows<RowTile> matches_;
    KitToggleChip* newCustomer_;
    KitTextField* name_;
};

}  // namespace zeq

/*
 * Keeps edits to the LoanPolicy record in one place and pairs them with a form holding an amount
 * and a row, with building, redrawing and saving as separate steps.
 */
#pragma once

#include "app/kit/forms/record_edits.h"
#include "app/kit/layout/box.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class KitMessageBanner;
class RowTile;
class SettingsForm;

/// The business's rules for buying on credit.
class LoanPolicyPage : public QWidget {
    Q_OBJECT
  public:
    explicit LoanPolicyPage(const MembersDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    SettingsForm* makeForm();
    void refresh();
    void save();

    MembersDesk desk_;
    RecordEdits<LoanPolicy> policy_;
    KitMessageBanner* problem_;
    AmountField* limit_;
    RowTile* warns_;
    SettingsForm* form_;
    // Last member, so a redraw can't outlive what it touches.
    Refresh refresh_;
};

}  // namespace zeq

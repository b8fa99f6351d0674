#pragma once

#include "app/core/observable.h"
#include "app/fiscal/branch_setup.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/forms/record_edits.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/suggest_field.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// Where an owner enters what the tax authority needs before a branch may give e-receipts: whose they are,
/// the branch's number and district, and where it stands.
class BranchSetupPage : public QWidget {
    Q_OBJECT
  public:
    explicit BranchSetupPage(const Host& host, QWidget* parent = nullptr);

  private:
    InspectorSection* taxpayerPart();
    InspectorSection* numbersPart();
    InspectorSection* placePart();
    /// For a text of the form, or of the place in it.
    template <class Part>
    KitTextField* field(const QString& key, const QString& label, QString Part::*text, NumberForm form);

    BranchSetupForm stored() const;
    BranchSetupForm untouched() const;
    void followBranch();
    Task<> prefill();
    Task<> loadDistricts();
    Task<> checkTaxpayer();
    Task<> locate();
    Task<> openMap();
    Task<> save();

    void refresh();
    void refreshTaxpayer(const QString& number, bool mayEdit);
    void refreshPlace(const BranchSetupForm& form, bool mayEdit);
    QString editRefusal() const;

    const Host& host_;
    QString branchId_;
    RecordEdits<BranchSetupForm> edits_{[this] { return untouched(); }};
    QString guessedTin_;
    std::optional<CheckedTaxpayer> checked_;
    std::optional<std::vector<District>> districts_;
    bool hasAskedDistricts_ = false;
    bool typesPlace_ = false;

    std::vector<std::pair<KitTextField*, std::function<QString(const BranchSetupForm&)>>> fields_;
    KitButton *check_, *locate_, *save_;
    RowTile* confirm_;
    Label *branch_, *lookup_, *district_, *districtNote_, *place_, *reason_;
    SuggestSearchField* districtSearch_;
    KitTextField* longitude_;
    QWidget* typedPlace_;
    Unsaved unsaved_{*this};
    Refresh refresh_;
    Flows flows_;
};

}  // namespace zeq

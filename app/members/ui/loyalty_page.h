#pragma once

#include "app/kit/forms/record_edits.h"
#include "app/kit/forms/unsaved.h"
#include "app/members/ui/members_desk.h"

namespace zeq {

class AmountField;
class FactList;
class KitListHero;
class KitTextField;
class PanelPrimaryAction;
class RowTile;

/// The programme of points. The server keeps none: on the tills of shops the page says so.
class LoyaltyPage : public QWidget {
    Q_OBJECT
  public:
    explicit LoyaltyPage(const MembersDesk& desk, QWidget* parent = nullptr);

  private:
    /// A figure of the programme and its field.
    struct Figure {
        AmountField* field;
        std::function<Tugriks(const LoyaltyProgram&)> value;
    };

    template <class Value>
    AmountField* figure(const QString& key, const QString& label, const QString& unit,
                        Value LoyaltyProgram::*member);
    QWidget* makeForm();
    void refresh();
    void save();

    MembersDesk desk_;
    RecordEdits<LoyaltyProgram> program_;
    std::vector<Figure> figures_;
    RowTile* active_ = nullptr;
    KitTextField* reasons_ = nullptr;
    std::optional<Refusal> refusal_;
    KitListHero* hero_;
    PanelPrimaryAction* save_;
    FactList* facts_;
    Unsaved unsaved_{*this};
    Refresh refresh_;
};

}  // namespace zeq

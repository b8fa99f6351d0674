#pragma once

#include "app/catalog/discount_edits.h"
#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/box.h"

namespace zeq {

class ChipList;
class DateField;
class InspectorFooter;
class KitSegmentedChoice;
class KitTextField;
class Label;
class RowTile;

/// Adds a discount that applies by itself, or changes or deletes one.
class DiscountEditor : public QWidget {
    Q_OBJECT
  public:
    /// Null: a new rule.
    DiscountEditor(const CatalogDesk& desk, const DiscountRule* rule, std::function<void()> close);
    QWidget* footer() const;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    KitTextField* textField(const QString& key, const QString& label, QString DiscountEditor::*text);
    DateField* dateField(const QString& key, const QString& label, std::optional<QDate> DiscountRule::*day);
    RowTile* switchFor(const QString& key, const QString& title, const QString& note,
                       bool DiscountRule::*flag);
    void makeChoices();
    void makeTargets();
    void makePrecedence();
    void makeFooter();

    void edit(const std::function<void(DiscountRule&)>& change);
    void refresh();
    void refreshTargets();
    Task<> addTarget();

    void save();
    Task<> remove();

    CatalogDesk desk_;
    DiscountRule rule_;
    std::function<void()> close_;
    /// As typed.
    QString valueText_, precedenceText_;
    std::optional<DiscountProblem> problem_;
    bool isValueUnreadable_ = false;
    bool isPrecedenceUnreadable_ = false;
    Refresh refresh_;

    Label* blocked_;
    KitTextField* name_;
    KitTextField* value_;
    KitSegmentedChoice* kind_;
    KitSegmentedChoice* target_;
    ChipList* targets_;
    Label* targetsRequired_;
    DateField* starts_;
    DateField* ends_;
    KitTextField* precedence_;
    RowTile* exclusive_;
    RowTile* active_;
    InspectorFooter* footer_;
};

Task<> editDiscount(const QWidget* from, CatalogDesk desk, const DiscountRule* rule);

}  // namespace zeq

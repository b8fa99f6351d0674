#pragma once

#include "app/catalog/ui/item_form.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"

namespace zeq {

class KitButton;
class KitDropdownField;
class KitStepper;
class Label;
class PaperView;

/// An item's price label as its printer gets it, and the button that prints it. What isn't stored yet is
/// stored first.
class ItemLabels : public QWidget {
    Q_OBJECT
  public:
    explicit ItemLabels(ItemForm& form);
    /// The code that they carry from now on.
    void choose(const QString& code);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void refresh();
    void refreshCopies();
    void refreshPreview();
    void refreshPrinter();
    QString chosenCode() const;
    Task<> print();
    Task<> typeCopies();

    ItemForm& form_;
    /// Empty: the first one.
    QString labelCode_;
    int count_ = 1;
    PaperView* preview_;
    KitDropdownField* code_;
    KitStepper* copies_;
    Label* note_;
    KitButton* print_;
    Box* all_;
    /// Everything that the preview shows.
    QString shown_;
    Action typing_;
};

}  // namespace zeq

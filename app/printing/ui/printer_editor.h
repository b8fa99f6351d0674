#pragma once

#include "app/kit/forms/unsaved.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/printing/printer_form.h"
#include "app/printing/ui/hardware_desk.h"

namespace zeq {

class Box;
class KitButton;
class KitDropdownField;
class KitSegmentedChoice;
class KitStepper;
class KitTextField;
class Label;
class PrinterPreview;

/// Adds a printer to this till, or changes or deletes one. What it prints is drawn beside the form; a test
/// prints what was saved.
class PrinterEditor : public QWidget {
    Q_OBJECT
  public:
    /// `id` empty: a new printer. The preview stands beside the form, or below it.
    PrinterEditor(const HardwareDesk& desk, const QString& id, std::function<void()> close);
    /// The buttons, which stand below the window's content.
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was changed is asked about first. `next`: leads on from there.
    Task<> leave(std::function<void()> next = {});

  private:
    QWidget* makeForm();
    QWidget* makeConnection();
    QWidget* makeRollPart();
    QWidget* makeLabelPart();
    QWidget* makeFooter();

    /// Changes the form as a person wishes, and forgets what was wrong with it.
    void edit(const std::function<void(PrinterForm&)>& change);
    void refresh();
    void refreshRole();
    /// For a kitchen's printer: the stations that lack one, as names to choose.
    void refreshStations();
    QStringList freeStations() const;
    QStringList stations() const;
    void refreshConnection();
    void refreshPaper();
    void refreshButtons();
    /// The window is called as the saved printer.
    void refreshTitle();

    void save();
    void tellWithoutDishes();
    Task<> test();
    Task<> remove();
    Task<> listPrinters();
    const PrinterConfig* saved() const;
    /// By a person, that aren't saved.
    bool hasChanges() const;

    HardwareDesk desk_;
    std::function<void()> close_;
    PrinterForm form_;
    std::optional<PrinterProblem> problem_;
    /// By a person, since it was opened or saved.
    bool isTouched_ = false;
    Unsaved unsaved_{*this};
    QStringList present_, offered_;

    KitTextField* name_;
    QWidget* stations_;
    std::unique_ptr<KeyedRows<QWidget>> stationChips_;
    KitSegmentedChoice* role_;
    Label* roleReasons_[2];
    KitSegmentedChoice* connection_;
    KitDropdownField* systemPrinter_;
    KitTextField* host_;
    KitTextField* port_;
    QWidget* network_;
    QWidget* rollPart_;
    KitSegmentedChoice* width_;
    KitStepper* textScale_;
    QWidget* labelPart_;
    KitDropdownField* size_;
    KitDropdownField* gap_;
    KitStepper* offsets_[2];
    PrinterPreview* preview_;
    QWidget* footer_;
    KitButton* delete_;
    KitButton* test_;
    Flows flows_;
};

Task<> openPrinterEditor(const QWidget* from, HardwareDesk desk, QString id);

}  // namespace zeq

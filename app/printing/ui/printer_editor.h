#pragma once

#include "app/kit/forms/record_form.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/printing/printer_form.h"
#include "app/printing/ui/hardware_desk.h"

namespace zeq {

class KitDropdownField;
class KitSegmentedChoice;
class KitStepper;
class Label;
class PrinterPreview;

/// Adds a printer to this till, or changes or deletes one. What it prints is drawn beside the form; a test
/// prints what was saved.
class PrinterEditor : public FormOf<PrinterForm> {
    Q_OBJECT
  public:
    /// `id` empty: a new printer. The preview stands beside the form, or below it.
    PrinterEditor(const HardwareDesk& desk, const QString& id, std::function<void()> close);

  protected:
    void saved() override;

  private:
    void makeForm();
    QWidget* makeConnection();
    QWidget* makeRollPart();
    QWidget* makeLabelPart();
    void makeButtons();

    void showForm(const PrinterForm& form);
    /// For a kitchen's printer: the stations that lack one, as names to choose.
    void showStations(const PrinterForm& form);
    void showConnection(const PrinterForm& form);
    void showPaper(const PrinterForm& form);
    QStringList stations() const;

    std::optional<Refusal> save();
    void tellWithoutDishes();
    /// `next` leads on from there.
    Task<> leaveFor(std::function<void()> next);
    Task<> test();
    Task<> listPrinters();
    /// As it is kept; null: it's a new one.
    const PrinterConfig* printer() const;

    HardwareDesk desk_;
    QString id_;
    std::function<void()> next_;
    QStringList present_, offered_;

    QWidget* stations_;
    std::unique_ptr<KeyedRows<QWidget>> stationChips_;
    KitSegmentedChoice* role_;
    Label* roleReasons_[2];
    KitSegmentedChoice* connection_;
    KitDropdownField* systemPrinter_;
    QWidget* network_;
    QWidget* rollPart_;
    KitSegmentedChoice* width_;
    KitStepper* textScale_;
    QWidget* labelPart_;
    KitDropdownField* size_;
    KitDropdownField* gap_;
    KitStepper* offsets_[2];
    PrinterPreview* preview_;
    KitButton* delete_;
    KitButton* test_;
    Flows flows_;
};

Task<> openPrinterEditor(const QWidget* from, HardwareDesk desk, QString id);

}  // namespace zeq

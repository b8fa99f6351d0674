#pragma once

#include <map>

#include "app/kit/rows/row_tile.h"
#include "app/printing/ui/hardware_desk.h"

namespace zeq {

class PaperView;
class ScaleCard;

/// A printer with what it prints, drawn with its own settings.
class PrinterCard : public DeviceCard {
    Q_OBJECT
  public:
    PrinterCard(const HardwareDesk& desk, const PrinterConfig& printer);
    void show(const PrinterConfig& printer);

  private:
    PrinterCard(const HardwareDesk& desk, const PrinterConfig& printer, PaperView* paper);

    HardwareDesk desk_;
    PaperView* paper_;
    std::optional<PrinterConfig> shown_;
};

/// This till's printers and its scale: cards beside each other, or a list on tall layouts.
class HardwarePage : public QWidget {
    Q_OBJECT
  public:
    explicit HardwarePage(const HardwareDesk& desk, QWidget* parent = nullptr);

  private:
    void refresh();
    void refreshCards();
    void refreshRows();
    void arrange();
    QWidget* makeList();

    HardwareDesk desk_;
    Refresh refresh_;
    std::map<QString, PrinterCard*> cards_;
    ScaleCard* scaleCard_;
    QWidget* addTile_;
    QWidget* list_;
    class Box* printerRows_;
    std::map<QString, RowTile*> rows_;
    RowTile* scaleRow_;
};

}  // namespace zeq

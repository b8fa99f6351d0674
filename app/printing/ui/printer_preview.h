#pragma once

#include "app/kit/layout/surface.h"
#include "app/printing/printer_form.h"
#include "app/printing/ui/hardware_desk.h"

namespace zeq {

class DimensionGuide;
class Label;
class PaperView;

/// What a printer would print as its form stands, on its stock, with the other sizes behind it.
class PrinterPreview : public KitCard {
    Q_OBJECT
  public:
    PrinterPreview();

    void show(const PrinterForm& form, const SampleShop& shop, const std::optional<DeviceTest>& test);

  private:
    void showLabel(const PrinterForm& form, const Paper& paper);
    void showRoll(const PaperRoll& roll, const Paper& paper);

    Label* title_;
    Pill* status_;
    PaperView* paper_;
    DimensionGuide* width_;
    DimensionGuide* height_;
    /// What the width stands in.
    class Box* below_;
};

}  // namespace zeq

#pragma once

#include "app/kit/fields/select_field.h"
#include "app/printing/ui/hardware_desk.h"

namespace zeq {

class Label;

/// The weight as the scale says it. The port is held only while this shows.
class WeightReadout : public QWidget {
    Q_OBJECT
  public:
    explicit WeightReadout(Scale& scale);

  protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    void refresh();

    Scale& scale_;
    Label* weight_;
    Watch watching_;
};

/// The serial port that the scale hangs on; a choice is kept at once.
class ScalePortField : public KitDropdownField {
    Q_OBJECT
  public:
    explicit ScalePortField(const HardwareDesk& desk);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    Task<> listPorts();
    void refresh();

    HardwareDesk desk_;
    QStringList present_;
    QStringList offered_;
    Flows flows_;
};

/// Tests the scale and tells what came of it.
Task<> testScale(const QWidget* from, HardwareDesk desk);

/// Beside the printers' cards.
class ScaleCard : public DeviceCard {
    Q_OBJECT
  public:
    explicit ScaleCard(const HardwareDesk& desk);
    void refresh();

  private:
    HardwareDesk desk_;
};

/// On tall layouts the scale has a window of its own.
Task<> openScaleWindow(const QWidget* from, HardwareDesk desk);

/// The names in their order, and the saved one behind them when it isn't there any more.
QStringList withSavedChoice(QStringList present, const QString& saved);
/// The rows of a drop-down with them; what isn't there says so.
std::vector<PopupRow> deviceRows(const QStringList& offered, const QStringList& present);

}  // namespace zeq

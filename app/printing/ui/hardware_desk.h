#pragma once

#include "app/kit/marks/pill.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing_module.h"

namespace zeq {

/// What the screens for devices work with.
struct HardwareDesk {
    HardwareModule& devices;
    PrintingModule& printing;
    /// What the kitchen's dishes go to: its printers are called so.
    std::function<QStringList()> stations = {};
    /// Leads to where somebody chooses which dishes go to which station; first to a way of selling that has
    /// any.
    std::function<void()> chooseDishes = {};
    std::function<bool()> servesDishes = [] { return true; };

    Hardware& hardware() const { return devices.hardware(); }
    const HardwareSettings& settings() const { return *devices.hardware().settings(); }
};

/// "Холбогдсон", "Холбогдоогүй" or "Шалгаагүй".
struct TestBadge {
    QString text;
    Tone tone;
};
TestBadge testBadge(const std::optional<DeviceTest>& test);
/// Empty: it works.
void showTestResult(const QWidget* widget, const QString& problem);
void showTestResult(const QWidget* widget, const HardwareDesk& desk, const QString& printerId,
                    PrintAnswer problem);

/// A device's card: head, body, status and the button that tests it.
class DeviceCard : public QWidget {
    Q_OBJECT
  public:
    struct Head {
        QString key;
        KitIconName icon;
        qint64 tone = 0;
        QString statusKey;
        QString testKey;
    };
    /// `extra` stands below the body; null: nothing.
    DeviceCard(const Head& head, QWidget* body, QWidget* extra, Work test, Work pressed = {});

    void setTitle(const QString& title, const QString& subtitle);
    void setTest(const std::optional<DeviceTest>& test);
    /// Empty: the device can be tested.
    void setTestBlocked(const QString& reason);

  private:
    class KitCard* card_;
    class Label* title_;
    class Label* subtitle_;
    Pill* status_;
    class KitIconButton* test_;
};

}  // namespace zeq

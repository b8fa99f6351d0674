/*
 * Declares a time of day as hour and minute, the panel that edits it, and pickTime(), which shows
 * that panel on a page and gives none when it is dismissed.
 */
#pragma once

#include "app/core/task.h"
#include "app/kit/fields/kit_text_field.h"

namespace zeq {

class PickerChoiceCell;
class PickerHeader;

struct HourMinute {
    int hour = 0;
    int minute = 0;
    bool operator==(const HourMinute&) const = default;

    /// "09:05"
    QString text() const;
};

/// An hour and a minute, tapped or typed.
class TimePanel : public QWidget {
    Q_OBJECT
  public:
    explicit TimePanel(HourMinute initial, QWidget* parent = nullptr);
    /// None: what was typed isn't a time.
    std::optional<HourMinute> time() const;
    // Holds one callback: a second call replaces the first. It isn't called on being set.
    void whenChanged(std::function<void()> call) { changed_ = std::move(call); }

  private:
    KitTextField* input(const QString& key, const QString& label, int value);
    void refresh();

    KitTextField* hour_;
    KitTextField* minute_;
    PickerHeader* head_;
    std::vector<PickerChoiceCell*> hours_;
    std::vector<PickerChoiceCell*> minutes_;
    std::function<void()> changed_;
};

Task<std::optional<HourMinute>> pickTime(const QWidget* from, HourMinute initial);

}  // namespace zeq

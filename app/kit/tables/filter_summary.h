#pragma once

#include <QWidget>
#include <functional>
#include <optional>

namespace zeq {

class KitButton;
class Label;

/// How many of a list's rows show, and the button that takes the filters away: "12 / 340 мөр харагдаж байна".
class FilterSummary : public QWidget {
    Q_OBJECT
  public:
    FilterSummary(const QString& list, std::function<void()> clear, QWidget* parent = nullptr);
    /// Only filters can be cleared here; a search keeps its text. `total`: none where nobody counts them.
    void set(int shown, std::optional<int> total, bool isFiltered, bool isComplete = true);

  private:
    Label* count_;
    KitButton* clear_;
};

}  // namespace zeq

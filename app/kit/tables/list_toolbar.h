#pragma once

#include "app/kit/fields/search_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"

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

/// The filters in force, as chips, and what else filters. It arranges itself by its own width.
class ListFilterBar : public QWidget {
    Q_OBJECT
  public:
    /// `summary`: none when the toolbar above shows it.
    explicit ListFilterBar(const std::vector<QWidget*>& members, FilterSummary* summary = nullptr,
                           QWidget* parent = nullptr);

  private:
    void reshape();

    FilterSummary* summary_;
    Wrap* wrap_;
    Box* line_;
    std::optional<bool> isWide_;
};

/// What stands above a list: the search, selectors, buttons and the summary. It arranges itself by its own
/// width.
class ListToolbar : public QWidget {
    Q_OBJECT
  public:
    struct Parts {
        KitSearchField* search;
        /// Drop-downs that filter.
        std::vector<QWidget*> selectors = {};
        std::vector<QWidget*> actions = {};
        FilterSummary* summary = nullptr;
        /// The filters in force; they stand below.
        std::vector<QWidget*> chips = {};
    };
    explicit ListToolbar(Parts parts, QWidget* parent = nullptr);
    /// The Down key in the search, without other keys.
    void whenArrowDown(std::function<void()> call) { down_ = std::move(call); }

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    bool fitsOneLine() const;
    void reshape();

    Parts parts_;
    /// What moves below the search where there is no room beside it.
    std::vector<QWidget*> moving_;
    Box* line_;
    QWidget* below_;
    Wrap* wrap_;
    std::optional<bool> isOneLine_;
    std::function<void()> down_;
};

}  // namespace zeq

#pragma once

#include "app/counts/ui/count_cards.h"
#include "app/counts/ui/count_desk.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

/// How a count ended: what differed from the books.
class CountResult : public QWidget {
    Q_OBJECT
  public:
    explicit CountResult(const CountDesk& desk, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void refresh();

    const CountDesk desk_;
    CountLines lines_ = std::make_shared<const std::vector<StockCountLine>>();
    StockCountSummary summary_;

    /// What this till counted, and the end came before it.
    KitMessageBanner* leftOut_;
    /// Why there is no result.
    KitMessageBanner* unread_;
    Pill* mode_;
    KitButton* print_;
    DataTableView* table_;
    CountProgressCard* head_;
    Box* top_;
    Box* side_;
    FactList* figures_;
    CountCountersCard* counters_;
    KitListHero* hero_;
    Refresh refresh_;
};

}  // namespace zeq

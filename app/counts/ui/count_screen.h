#pragma once

#include "app/counts/ui/count_cards.h"
#include "app/counts/ui/count_desk.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

/// The sheet of a count that is under way: everybody's figures, and this till's own to type, by keys, finger
/// and scanner.
class CountScreen : public QWidget {
    Q_OBJECT
  public:
    explicit CountScreen(const CountDesk& desk, QWidget* parent = nullptr);

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    void prepareSearch();
    QWidget* makeActions();
    void showFigures();
    void refresh();
    void showBanner(const StockCountScreenState& state);
    /// Those that the search finds.
    void showRows();
    void goTo(const QString& code);
    bool mayEdit() const;
    Task<> enter(StockCountLine line);
    QString rowAfter(const QString& id) const;
    void setEditing(const QString& id);
    Task<> finish();
    Task<> cancel();

    const CountDesk desk_;
    /// Lines that stay as they are stay the same records.
    std::vector<std::shared_ptr<const StockCountLine>> rows_;
    CountLines lines_ = std::make_shared<const std::vector<StockCountLine>>();
    StockCountSummary summary_;

    KitSearchField* search_;
    Box* beside_;
    Box* below_;
    KitButton* invite_;
    KitButton* print_;
    KitButton* cancel_;
    QWidget* actions_;
    KitMessageBanner* banner_;
    Label* reason_;
    std::shared_ptr<ListFilterState> filters_;
    DataTableView* table_;
    CountProgressCard* progress_;
    CountCountersCard* counters_;
    KitListHero* hero_;
    PanelPrimaryAction* finish_;
    Refresh refresh_;
    Action action_;
};

}  // namespace zeq

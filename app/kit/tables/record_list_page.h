#pragma once

#include "app/core/task.h"
#include "app/core/usual_texts.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/growing_rows.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

class FilterSummary;
class KitEmptyState;
class KitIconButton;
class KitListHero;
class KitMessageBanner;
class KitSearchField;

/// Opens the window in which a record is edited, or that of a new one when it is given null, and ends with
/// it:
/// `[this](const Branch* branch) { return editBranch(branch); }`.
class RecordOpener {
  public:
    RecordOpener() = default;
    template <class Function>
    requires requires { &Function::operator(); }
    RecordOpener(Function function) : RecordOpener(std::move(function), &Function::operator()) {}
    explicit operator bool() const { return static_cast<bool>(open_); }
    Task<> operator()(const void* record) const { return open_(record); }

  private:
    template <class Function, class Row>
    RecordOpener(Function function, Task<> (Function::*)(const Row*) const)
        : open_([function = std::move(function)](const void* record) {
              return function(static_cast<const Row*>(record));
          }) {}
    std::function<Task<>(const void*)> open_;
};

/// Shows one record after another, in controls that stay.
struct RecordView {
    QWidget* widget = nullptr;
    RowFunction<void> show;
};

/// What a list of records is made of. Only name, columns, key, search texts and opener are needed.
struct RecordList {
    /// The beginning of every key, such as "tiers".
    QString name;
    std::vector<ListColumn> columns;
    RowFunction<QString> rowKey;
    /// A row is found when one of them fits what is searched. It reads nothing but the row: long lists
    /// are prepared on another thread.
    RowFunction<QStringList> searchTexts;
    /// Given: only these are the row's own, the others lead to rows below it. The row whose own fits best is
    /// marked.
    RowFunction<QStringList> ownTexts = {};
    RecordOpener open;
    /// "Шинэ түвшин"; empty: records can't be added here.
    QString newLabel = {};
    QString emptyText = {};
    QString emptyMessage = {};
    KitIconName emptyIcon = KitIconName::info;
    /// Below the empty text.
    QWidget* emptyAction = nullptr;
    QString intro = {};
    QString searchHint = QStringLiteral("Хайх");
    /// Given: the search has a button for scanners, with this name.
    QString scanLabel = {};
    /// Between the search and the list.
    QWidget* notice = nullptr;
    /// The selected record's details, beside the list. A first press then selects, a second one opens.
    RowFunction<std::vector<QWidget*>> details = {};
    /// Where records are looked at, not edited: the selected one's view, in place of details and opener.
    /// Beside the list it has the whole height and is scrolled; on tall layouts, where each record opens in a
    /// window, the window scrolls it.
    std::function<RecordView(ScreenLayout layout)> view = {};
    /// Beside the list.
    bool viewScrollsItself = false;
    bool viewIsNarrow = false;
    /// The window for it.
    RowFunction<PanelWindow> viewWindow = {};
    /// Given: the list grows with the shop's days. Its rows are asked for in portions, as far as somebody
    /// looks, and `readAgain()` takes the place of `setRows()`.
    RowsQuery rows = {};
    /// How many there are of these, whatever is searched. Left out where counting takes longer than a frame.
    std::function<int()> rowCount = {};
    QString nothingFound = nothingFoundText;
    /// What to say when the filters alone leave nothing; without it, or empty: that nothing was found.
    std::function<QString(const ListFilterState& filters)> noMatchText = {};
    /// Given: what is left to do stands first. Whoever has done a row, or comes back, goes on with the first
    /// one.
    RowFunction<bool> isDone = {};
    bool showsEdit = false;
    QString editLabel = QStringLiteral("Засах");
    /// Given: there is a banner beside the list, and this writes it. `selected`: a place in `shown`, or -1.
    std::function<void(KitListHero& hero, const RowList& shown, int selected)> summary = {};
};

/// The page that lists records of one kind and opens them for editing: search, filters, table, editor. The
/// search stays when a person leaves the page and comes back.
class RecordListPage : public QWidget {
    Q_OBJECT
  public:
    explicit RecordListPage(RecordList list, QWidget* parent = nullptr);

    /// `error`: why the rows can't be read, from what keeps them; it is said aloud. Empty: they can.
    void setRows(RowList rows, const QString& error = {});
    /// Rows of tens of thousands of records, made by a worker. What shows stays until they come.
    void setRows(std::function<RowList()> make, const QString& error);
    /// Asks for a growing list's rows again, after something changed. What shows stays meanwhile.
    void readAgain();
    /// Why no record can be added now; empty: one can.
    void setNewBlocked(const QString& reason);
    /// The same where something else tells the reason.
    void setNewEnabled(bool enabled);
    void openNew();
    /// Makes the selected record's details again, after something that they show besides it changed.
    void refreshDetails();
    /// Takes the details' place beside the list; null: they come back. The page owns it.
    void showInstead(QWidget* widget);
    void setEditShown(bool shown);
    DataTableView* table() const { return table_; }
    /// What is searched for while nothing shows: that's what a new record is called.
    QString soughtInVain() const;
    KitListHero* hero() const { return hero_; }

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    ListPageParts makeSide();
    Task<> makeRows();
    void takeRows(RowList rows, const QString& error);
    Task<> prepareSearch();
    QString searchText() const;
    void search();
    void find(const QString& text);
    /// Enter in the search.
    void openMatch();
    /// Those that the search finds.
    RowList matching(const RowList& rows) const;
    /// Shows the rows, that there are none, or why they can't be read.
    void showPlace(bool isEmpty, const QString& error);
    void takeGrown();
    QString noMatchText() const;
    bool isNarrowed() const;
    void showResult();
    void showSelected();
    /// In the shown rows; -1: none.
    int selectedPlace() const;
    bool matchesItself(const void* row) const;
    int bestMatch() const;
    /// Its key; empty: nothing shows.
    QString meantRow() const;
    const void* selectedRow() const;
    bool isTwoPane() const;
    const void* rowWithKey(const QString& key) const;
    void select(const QString& key);
    void press(const QString& key);
    /// With the first row, where the list is worked off.
    void goOn();
    /// Null: a new record.
    Task<> openListRowPanel(const void* record);
    Task<> openView(const void* record);
    /// Selects the record that was added since; a search or filter that hides it goes.
    void showAdded();

    RecordList list_;
    RowList rows_;
    /// False: a worker is still at the first ones.
    bool isRead_ = false;
    /// What can be searched in each of the rows, in small letters; made when somebody searches.
    std::vector<QString> searched_;
    std::shared_ptr<ListFilterState> filters_;
    KitSearchField* search_;
    KitIconButton* new_ = nullptr;
    Control* edit_ = nullptr;
    FilterSummary* summary_;
    DataTableView* table_;
    KitListPage* page_;
    KitMessageBanner* error_;
    KitEmptyState* empty_;
    QWidget* details_ = nullptr;
    /// Of the selected record.
    RecordView view_;
    /// In the window of a tall layout.
    RowFunction<void> windowView_;
    QWidget* instead_ = nullptr;
    KitListHero* hero_ = nullptr;
    QString selected_;
    /// By the person, since the search is what it is: it counts whatever the search found it by.
    bool isChosen_ = false;
    /// The place of the shown row that the search means.
    int bestMatch_ = 0;
    QString opened_;
    /// The rows before a record was added; none: there is nothing to show.
    std::optional<RowList> beforeAdding_;
    /// What comes later is somebody else's.
    Alarm addingEnds_;
    /// Whose details show; none: they are out of date.
    std::optional<const void*> detailed_;
    std::optional<ScreenLayout> layout_;
    bool wasShown_ = false;
    /// Enter was pressed before the search had come to its end, or the rows were there.
    bool opensMatch_ = false;
    std::optional<GrowingRows> grown_;
    Action action_;
    Flows preparation_;
    /// The next rows, and why they can't be read.
    std::pair<std::function<RowList()>, QString> next_;
    Flows making_;
};

/// Lists below this widget keep their searches as long as it lives; elsewhere they last as long as the
/// window.
void keepListQueries(QWidget* root);
void storeListQuery(const QWidget* widget, const QString& list, const QString& text);
QString readStoredListQuery(const QWidget* widget, const QString& list);

}  // namespace zeq

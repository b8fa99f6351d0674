#pragma once

#include "app/core/task.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

class FilterSummary;
class KitSearchField;

/// Makes the editor of a record, or of a new one when it is given null:
/// `[](const Branch* branch, std::function<void()> done) { return new BranchEditor(branch, done); }`.
class RecordEditor {
  public:
    using Finish = std::function<void()>;
    RecordEditor() = default;
    template <class Function>
    requires requires { &Function::operator(); }
    RecordEditor(Function function) : RecordEditor(std::move(function), &Function::operator()) {}
    QWidget* operator()(const void* record, Finish done) const { return make_(record, std::move(done)); }

  private:
    template <class Function, class Widget, class Row>
    RecordEditor(Function function, Widget* (Function::*)(const Row*, Finish) const)
        : make_([function = std::move(function)](const void* record, Finish done) -> QWidget* {
              return function(static_cast<const Row*>(record), std::move(done));
          }) {}
    std::function<QWidget*(const void*, Finish)> make_;
};

/// What a list of records is made of. Only name, columns, key, search texts and editor are needed.
struct RecordList {
    /// The beginning of every key, such as "tiers".
    QString name;
    std::vector<ListColumn> columns;
    RowFunction<QString> rowKey;
    /// A row is found when one of them contains what is searched.
    RowFunction<QStringList> searchTexts;
    RecordEditor editor;
    /// "Шинэ түвшин"; empty: records can't be added here.
    QString newLabel = {};
    QString emptyText = {};
    QString intro = {};
    QString searchHint = QStringLiteral("Хайх");
    QMap<QString, QString> initialChoices = {};
    /// The selected record's details, beside the list. A first press then selects, a second one opens.
    RowFunction<std::vector<QWidget*>> details = {};
    bool showsEdit = false;
    /// Made again after the shown rows changed.
    std::function<QWidget*(const RowList& shown)> summary = {};
};

/// The page that lists records of one kind and opens them for editing: search, filters, table, editor. The
/// search stays when a person leaves the page and comes back.
class RecordListPage : public QWidget {
    Q_OBJECT
  public:
    explicit RecordListPage(RecordList list, QWidget* parent = nullptr);

    void setRows(RowList rows);
    /// Why no record can be added now; empty: one can.
    void setNewBlocked(const QString& reason);
    DataTableView* table() const { return table_; }

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    void search();
    void showResult();
    void showSelected();
    const void* selectedRow() const;
    bool isTwoPane() const;
    const void* rowWithKey(const QString& key) const;
    void press(const QString& key);
    /// Null: a new record.
    Task<> openListRowPanel(const void* record);

    RecordList list_;
    RowList rows_;
    std::shared_ptr<ListFilterState> filters_;
    KitSearchField* search_;
    Control* newButton_ = nullptr;
    Control* newIcon_ = nullptr;
    Control* edit_ = nullptr;
    FilterSummary* summary_;
    DataTableView* table_;
    QWidget* empty_;
    QWidget* details_ = nullptr;
    QWidget* hero_ = nullptr;
    QString selected_;
    QString opened_;
    std::optional<ScreenLayout> layout_;
    bool wasShown_ = false;
    Action action_;
};

/// Keeps a list's search text while the window lives.
void storeListQuery(const QWidget* widget, const QString& list, const QString& text);
QString readStoredListQuery(const QWidget* widget, const QString& list);

/// What a person is told when a record couldn't be stored.
QString describeWriteError(std::exception_ptr error);

}  // namespace zeq

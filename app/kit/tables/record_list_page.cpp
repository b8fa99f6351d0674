/*
 * Runs a searchable list with a table, an optional side and the windows in which records open.
 * Rows come whole through `takeRows()` or in portions through `takeGrown()`, and both hand them to
 * the table. When the table's shown rows change, `showResult()` finds the best match anew and
 * `showSelected()` brings the marks, the side and an open window in line with it. Rows are
 * replaced while people work, so the selection is kept as a key and looked up again, never as a
 * pointer. Opening a record is a coroutine that goes on with selection and focus once the window
 * has closed.
 */
#include "app/kit/tables/record_list_page.h"

#include <QApplication>

#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/search_words.h"
#include "app/core/workers.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/stage.h"
#include "app/kit/tables/filter_summary.h"

namespace zeq {

namespace {

/// Puts new content into a widget that carries a column.
/// Whoever stands on something that is made anew goes on there.
void refill(QWidget* place, const std::vector<QWidget*>& members) {
    // The name is taken before the children are deleted, since the focused control may be one of
    // them. Focus comes back only when the new content has a `Control` with the same object name.
    const QWidget* focus = QApplication::focusWidget();
    const QString focused = place->isAncestorOf(focus) ? focus->objectName() : QString();
    // Goes through a copy, because deleting a child takes it out of the parent's own list. The
    // layout is a child too, but no widget, so it stays.
    for (QObject* child : QObjectList(place->children())) {
        if (child->isWidgetType()) delete child;
    }
    auto* all = static_cast<Box*>(place->layout());
    for (QWidget* member : members)
        all->add(member);
    auto* heir = focused.isEmpty() ? nullptr : place->findChild<Control*>(focused);
    if (heir) heir->setFocus(Qt::OtherFocusReason);
}

/// Longer lists are prepared for searches before anybody types.
constexpr int manyRows = 5'000;

// The line break keeps the end of one text and the beginning of the next from reading as one word.
// Place n in the result belongs to row n.
std::vector<QString> searchedTexts(const RowList& rows, const RowFunction<QStringList>& textsOf) {
    std::vector<QString> texts;
    texts.reserve(size_t(rows.size()));
    for (const void* row : rows)
        texts.push_back(textsOf(row).join(u'\n').toLower());
    return texts;
}

// "tiers" gives "query-tiers". Lists with the same name under one keeper share their search.
QByteArray queryName(const QString& list) {
    return "query-" + list.toUtf8();
}

constexpr const char* queryKeeper = "keepsListQueries";

/// Whose properties the searches are; null: the widget stands in no window yet.
QObject* queryKeeperOf(const QWidget* widget) {
    // Begins at the parent, so a widget is not its own keeper. The nearest marked one wins, and
    // the window is used only when none is marked.
    for (QWidget* above = widget->parentWidget(); above; above = above->parentWidget()) {
        if (above->property(queryKeeper).toBool()) return above;
    }
    return Stage::windowOf(widget);
}

}  // namespace

// `list` is moved from here, so everything below reads `list_`. That member is declared before the
// controls and is therefore ready when they are made.
RecordListPage::RecordListPage(RecordList list, QWidget* parent)
    : QWidget(parent),
      list_(std::move(list)),
      filters_(std::make_shared<ListFilterState>()),
      search_(new KitSearchField(list_.name + u"-search"_s, list_.searchHint)),
      summary_(new FilterSummary(list_.name, [this] { filters_->clearAllFilters(); })),
      table_(new DataTableView(list_.name, list_.columns, list_.rowKey)),
      error_(new KitMessageBanner(list_.name + u"-error"_s)),
      empty_(new KitEmptyState(list_.name + u"-empty"_s,
                               {list_.emptyText, list_.emptyMessage, list_.emptyIcon}, list_.emptyAction)),
      action_(this) {
    auto* toolbar = row();
    toolbar->gap(16).add(search_, 1);
    if (!list_.newLabel.isEmpty()) {
        new_ = newRecordButton(list_.name + u"-new"_s, list_.newLabel);
        new_->whenPressed([this] { return openListRowPanel(nullptr); });
        toolbar->add(new_);
    }
    if (!list_.scanLabel.isEmpty()) search_->showScanButton(list_.scanLabel);
    // What stands beside the list is the marked row's.
    search_->whenArrowDown([this] {
        // With no row selected, or one that the table can't focus, the keyboard goes to the first
        // row.
        const void* row = selectedRow();
        if (!row || !table_->focusRow(list_.rowKey(row))) table_->focusFirstRow();
    });
    connect(search_, &KitTextField::submitted, this, [this] { openMatch(); });
    connect(search_, &KitTextField::textEdited, this, [this](const QString& text) { find(text); });
    takeCodes(this, [this](const QString& code) {
        find(code);
        search_->focusAnew();
    });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->focusAnew(); });

    table_->setFilters(filters_);
    table_->whenRowPressed(list_.rowKey.mapped<void>([this](const QString& key) { press(key); }));
    // What stands beside the list, and its keys, mean the row where the keyboard is.
    table_->whenRowReached(list_.rowKey.mapped<void>([this](const QString& key) {
        if (isTwoPane()) select(key);
    }));
    connect(table_, &DataTableView::shownRowsChanged, this, [this] { showResult(); });
    if (list_.rows) {
        // Search first, then filters. It reads both when it is called, so it needs no renewal when
        // they change.
        const auto sieve = [this](const RowList& rows) {
            return applyListFilters(*filters_, list_.columns, matching(rows));
        };
        table_->beGrowing();
        grown_.emplace(list_.rows, list_.rowCount, sieve, [this] { takeGrown(); });
        filters_->watch(this, [this] { readAgain(); });
        connect(table_, &DataTableView::scrolled, this, [this] { grown_->reachTo(table_->rowsNeeded()); });
    }

    auto* body = column();
    if (!list_.intro.isEmpty())
        body->add(paragraph(list_.intro, {.size = 13, .colour = &SurfaceTheme::inkMuted})).space(12);
    body->add(toolbar).add(&row()->stretch().add(summary_)).space(12);
    auto* content = column();
    if (list_.notice) content->add(list_.notice);
    content->gap(12).add(error_).add(table_, 1).add(empty_, 1);
    body->add(content, 1);
    // `makeSide()` also sets `details_`, `view_`, `edit_` and `hero_`, which stay null where the
    // list doesn't ask for them; later methods test these to know what the page has.
    ListPageParts parts = makeSide();
    parts.body = holder(body);
    page_ = new KitListPage(std::move(parts));
    column(this)->add(page_, 1);
    setShown(summary_, false);
    setShown(empty_, false);
}

ListPageParts RecordListPage::makeSide() {
    ListPageParts parts;
    parts.narrowSide = !list_.view || list_.viewIsNarrow;
    if (list_.view) {
        view_ = list_.view(ScreenLayout::wide);
        // The scroll box takes the widget's place in `view_`, so hiding the view hides the box
        // with it. `view_.show` still fills the controls inside.
        if (!list_.viewScrollsItself) view_.widget = new ScrollBox(view_.widget);
        parts.filler = view_.widget;
    }
    if (list_.details) parts.sections.push_back(details_ = holder(&column()->gap(16)));
    if (list_.details && list_.showsEdit) {
        edit_ = new KitIconButton(list_.name + u"-edit"_s, KitIconName::edit, list_.editLabel,
                                  KitIconButtonStyle::raised, 48);
        edit_->whenPressed([this] { return openListRowPanel(selectedRow()); });
        parts.bottom.push_back(edit_);
    }
    if (list_.summary) parts.hero = hero_ = new KitListHero(list_.name + u"-hero"_s, {});
    return parts;
}

void RecordListPage::setRows(RowList rows, const QString& error) {
    // Ends what a worker is still making, so that older rows can't arrive later and replace these.
    next_ = {};
    making_.endAll();
    takeRows(std::move(rows), error);
}

void RecordListPage::takeRows(RowList rows, const QString& error) {
    // What a person reads beside the list stays, wherever its row goes.
    const void* selected = selected_.isEmpty() ? selectedRow() : nullptr;
    // The key and the row's old state must be read before `rows_` is replaced below; afterwards
    // only the key can find the record again.
    if (selected) selected_ = list_.rowKey(selected);
    const void* before = list_.isDone ? rowWithKey(selected_) : nullptr;
    const bool wasToDo = before && !list_.isDone(before);
    rows_ = std::move(rows);
    isRead_ = true;
    // `searched_` goes by place in `rows_`, so old texts would answer for the wrong rows.
    // `detailed_` is reset because a changed record may come back at the same address. The running
    // preparation is ended, or it would store texts of the old rows.
    searched_.clear();
    detailed_.reset();
    preparation_.endAll();
    if (rows_.size() > manyRows) preparation_.start(prepareSearch(), list_.name);
    showPlace(rows_.isEmpty(), error);
    search();
    showAdded();
    // Goes on only when the row turned from not done to done with these rows. One that was done
    // before stays selected.
    const void* done = wasToDo ? rowWithKey(selected_) : nullptr;
    if (done && list_.isDone(done)) goOn();
    // An Enter that came too early is made up for now, but only while the person is still in the
    // search. The refresh comes first because `openMatch()` reads the shown rows.
    if (!opensMatch_ || !search_->input()->hasFocus()) return;
    table_->refreshNow();
    openMatch();
}

void RecordListPage::setRows(std::function<RowList()> make, const QString& error) {
    next_ = {std::move(make), error};
    // The running loop picks up `next_` itself. When B and C are asked for while A is being made,
    // A shows, B is passed over and C is made.
    if (making_.anyRunning()) return;
    making_.start(makeRows(), list_.name);
}

Task<> RecordListPage::makeRows() {
    while (next_.first) {
        // `next_` is emptied before the wait, so whatever stands in it afterwards is a newer
        // request. `make` lives in the coroutine and so outlasts the work.
        const auto [make, error] = std::exchange(next_, {});
        RowList rows = co_await onWorker(make);
        takeRows(std::move(rows), error);
    }
}

// An error outranks emptiness: without rows but with an error, the table stays and the empty state
// is hidden, since nobody knows whether the list is empty.
void RecordListPage::showPlace(bool isEmpty, const QString& error) {
    // The reason itself is for reports.
    error_->setText(
        error.isEmpty() ? QString() : u"Энэ жагсаалтыг уншиж чадсангүй. Програмыг хааж, дахин нээнэ үү."_s,
        Tone::problem);
    setShown(table_, !isEmpty || !error.isEmpty());
    setShown(empty_, isEmpty && error.isEmpty());
    // "0 goods" would be as false.
    if (hero_) setShown(hero_, error.isEmpty());
    // Beside nothing there is nothing to tell.
    page_->setSideWanted(!isEmpty || !error.isEmpty());
}

void RecordListPage::readAgain() {
    const int shown = table_->shownRows().size();
    // Asks for at least as many rows as show now. With 120 shown and 40 needed it asks for 120, so
    // the list doesn't shrink under the reader.
    grown_->readAgain(normalizedText(search_->text()), *filters_, std::max(shown, table_->rowsNeeded()));
}

void RecordListPage::takeGrown() {
    // What showed before stays until as much was read again, or all where a part says nothing.
    table_->refreshNow();
    const int shown = table_->shownRows().size();
    // With 120 rows shown and 50 read so far, the old ones stay. A complete answer is taken
    // whatever its size.
    if (!grown_->isComplete() && (grown_->rows().size() < shown || (shown > 0 && table_->needsAll()))) return;
    rows_ = grown_->rows();
    detailed_.reset();
    // A search without matches doesn't make the list empty. Where the total is unknown, having no
    // rows counts as empty only if nothing narrows them.
    const bool isEmpty = grown_->total() ? *grown_->total() == 0 : rows_.isEmpty() && !isNarrowed();
    showPlace(grown_->isComplete() && isEmpty, grown_->error());
    table_->setRows(rows_, grown_->isComplete());
    if (opensMatch_ && search_->input()->hasFocus()) openMatch();
}

void RecordListPage::setNewBlocked(const QString& reason) {
    if (new_) new_->setBlocked(reason);
}

void RecordListPage::setNewEnabled(bool enabled) {
    new_->setEnabled(enabled);
}

QString RecordListPage::searchText() const {
    return search_->text().trimmed();
}

QString RecordListPage::soughtInVain() const {
    return table_->shownRows().isEmpty() ? searchText() : QString();
}

void RecordListPage::openNew() {
    action_.run([this] { return openListRowPanel(nullptr); }, list_.name);
}

void RecordListPage::refreshDetails() {
    detailed_.reset();
    showSelected();
}

void RecordListPage::showInstead(QWidget* widget) {
    if (instead_ == widget) return;
    // The earlier widget is only hidden, not deleted, so it can be shown again.
    if (instead_) setShown(instead_, false);
    instead_ = widget;
    if (widget) {
        static_cast<Box*>(details_->parentWidget()->layout())->insertWidget(0, widget);
        setShown(widget, true);
    }
    setShown(details_, !widget);
}

void RecordListPage::setEditShown(bool shown) {
    setShown(edit_, shown);
}

Task<> RecordListPage::prepareSearch() {
    // The worker gets its own copies and doesn't touch the page's members.
    const auto prepare = [rows = rows_, texts = list_.searchTexts] { return searchedTexts(rows, texts); };
    searched_ = co_await onWorker(prepare);
}

RowList RecordListPage::matching(const RowList& rows) const {
    const SearchWords wanted(search_->text());
    if (wanted.isEmpty() || !list_.searchTexts) return rows;
    return rows.kept([&](const void* row) { return wanted.fitAny(list_.searchTexts(row)); });
}

void RecordListPage::search() {
    if (grown_) {
        // Rows that are already there are sifted at once, so typing shows something before the new
        // answer comes. `false` tells the table that more may follow.
        table_->setRows(matching(rows_), false);
        return readAgain();
    }
    // The prepared texts are in small letters already, so case needn't be evened out for each row.
    const SearchWords wanted(search_->text(), Qt::CaseSensitive);
    if (wanted.isEmpty()) return table_->setRows(rows_);
    // Fills in when the list is short or the worker hasn't finished yet.
    if (searched_.empty()) searched_ = searchedTexts(rows_, list_.searchTexts);
    // `place` counts along with the rows, so the test has to run once for each row and in order:
    // the third call reads `searched_[2]`.
    size_t place = 0;
    table_->setRows(rows_.kept([&](const void*) { return wanted.fit(searched_[place++]); }));
}

void RecordListPage::find(const QString& text) {
    // New text ends what belonged to the old one: the wait for an added row, a pending Enter and
    // the person's choice. Without the choice the best match can take over the mark.
    beforeAdding_.reset();
    opensMatch_ = false;
    isChosen_ = false;
    search_->setText(text);
    storeListQuery(this, list_.name, text);
    search();
}

void RecordListPage::openMatch() {
    // Without search text, Enter means the row that the person chose, even where many show.
    if (isChosen_ && searchText().isEmpty() && selectedRow()) return press(selected_);
    const RowList& shown = table_->shownRows();
    // A growing list still shows what it had: the right row may be yet to come.
    opensMatch_ = shown.size() < 2 && (grown_ ? !grown_->isComplete() : !isRead_);
    // Two rows are enough to tell a sole match, which is pressed, from several, of which the best
    // only gets the focus.
    if (opensMatch_ && grown_) grown_->reachTo(2);
    if (opensMatch_) return;
    if (shown.size() == 1)
        press(list_.rowKey(shown[0]));
    else if (!shown.isEmpty())
        table_->focusRow(list_.rowKey(shown[bestMatch_]));
}

// What is typed over the list is searched for.
void RecordListPage::keyPressEvent(QKeyEvent* event) {
    if (!search_->typeOn(*event)) QWidget::keyPressEvent(event);
}

QString RecordListPage::noMatchText() const {
    // The filters' own text is asked for only when the search is empty, since otherwise the search
    // may be the reason that nothing shows.
    if (grown_ && !grown_->isComplete()) return u"Хайж байна…"_s;
    if (!grown_ && !isRead_) return {};
    QString text;
    if (list_.noMatchText && search_->text().trimmed().isEmpty()) text = list_.noMatchText(*filters_);
    return text.isEmpty() ? list_.nothingFound : text;
}

bool RecordListPage::isNarrowed() const {
    return filters_->isActive() || !search_->text().trimmed().isEmpty();
}

void RecordListPage::showResult() {
    // Comes first, because `showSelected()` falls back on this place when the selected row is
    // hidden.
    bestMatch_ = bestMatch();
    const std::optional<int> all = grown_ ? grown_->total() : rows_.size();
    summary_->set(table_->shownRows().size(), all, filters_->isActive(), !grown_ || grown_->isComplete());
    setShown(summary_, isNarrowed());
    table_->setEmptyText(error_->isHidden() ? noMatchText() : QString());
    showSelected();
    if (grown_) grown_->reachTo(table_->rowsNeeded());
}

bool RecordListPage::isTwoPane() const {
    return (details_ || view_.widget) && screenLayoutOf(this) != ScreenLayout::tall;
}

// The chosen one, or the first where a filter hides it.
int RecordListPage::selectedPlace() const {
    const RowList& shown = table_->shownRows();
    if (!isTwoPane() || shown.isEmpty()) return -1;
    const auto isSelected = [this](const void* row) { return list_.rowKey(row) == selected_; };
    const auto found =
        selected_.isEmpty() ? shown.end() : std::find_if(shown.begin(), shown.end(), isSelected);
    // A row that was selected but not chosen since the search changed must fit by its own texts.
    // Otherwise the best match is marked, while `selected_` keeps its key.
    const bool isMeant = found != shown.end() && (isChosen_ || matchesItself(*found));
    return isMeant ? int(found - shown.begin()) : bestMatch_;
}

bool RecordListPage::matchesItself(const void* row) const {
    return !list_.ownTexts || SearchWords(search_->text()).fitAny(list_.ownTexts(row));
}

// Who types "кола" doesn't mean chocolate, which holds it, nor "Кола 2 л" where there is a plain one.
int RecordListPage::bestMatch() const {
    const SearchWords wanted(search_->text());
    if (wanted.isEmpty() || !list_.ownTexts) return 0;
    const RowList& shown = table_->shownRows();
    // A name that was typed out leaves fewer, a single letter nearly all.
    const int count = std::min(shown.size(), 2'000);
    int match = 0;
    auto best = SearchWords::Fit::none;
    for (int place = 0; place < count && best != SearchWords::Fit::whole; ++place) {
        for (const QString& text : list_.ownTexts(shown[place])) {
            // A smaller fit is a better one. Equal fits are passed over, so the earlier row stays,
            // and a whole fit ends the search.
            const auto fit = wanted.fitOf(text);
            if (fit >= best) continue;
            best = fit;
            match = place;
        }
    }
    return match;
}

const void* RecordListPage::selectedRow() const {
    const int place = selectedPlace();
    return place < 0 ? nullptr : table_->shownRows()[place];
}

void RecordListPage::showSelected() {
    const int place = selectedPlace();
    const void* selected = place < 0 ? nullptr : table_->shownRows()[place];
    // On a tall layout no row counts as selected, so the one whose window is open is marked
    // instead. An empty key marks nothing.
    const QString marked = selected ? list_.rowKey(selected) : opened_;
    table_->markRows(list_.rowKey.mapped<bool>(
        [marked](const QString& key) { return !marked.isEmpty() && key == marked; }));
    // An empty `detailed_` differs from every pointer, null included, so resetting it forces new
    // details even for the same row. It is set only after the view below has been compared too.
    if (details_ && detailed_ != selected)
        refill(details_, selected ? list_.details(selected) : std::vector<QWidget*>());
    if (view_.widget && detailed_ != selected) {
        if (selected) view_.show(selected);
        setShown(view_.widget, selected);
    }
    // Looked up by key each time, because the rows may have been replaced while the window is
    // open.
    if (const void* open = windowView_ ? rowWithKey(opened_) : nullptr) windowView_(open);
    detailed_ = selected;
    if (edit_) edit_->setEnabled(selected);
    if (hero_) list_.summary(*hero_, table_->shownRows(), place);
}

void RecordListPage::select(const QString& key) {
    selected_ = key;
    isChosen_ = true;
    showSelected();
}

void RecordListPage::press(const QString& key) {
    const void* selected = selectedRow();
    // Beside a view a press only selects. Beside details the first press selects and one on the
    // selected row opens it. Where nothing stands beside the list, no row is selected and a press
    // opens at once.
    if (selected && (list_.view || list_.rowKey(selected) != key)) return select(key);
    // It may have gone since it was drawn; none would mean a new one.
    if (const void* row = rowWithKey(key))
        action_.run([this, row] { return openListRowPanel(row); }, list_.name);
}

QString RecordListPage::meantRow() const {
    const RowList& shown = table_->shownRows();
    return shown.isEmpty() ? QString() : list_.rowKey(shown[bestMatch_]);
}

void RecordListPage::goOn() {
    // Asked before the rows change. The keyboard moves to the next row only if it was in the
    // table; otherwise that row is just brought into view.
    const bool hasFocus = table_->isAncestorOf(QApplication::focusWidget());
    selected_.clear();
    isChosen_ = false;
    table_->refreshNow();
    const QString key = meantRow();
    hasFocus ? void(table_->focusRow(key)) : table_->revealRow(key);
    showSelected();
}

const void* RecordListPage::rowWithKey(const QString& key) const {
    const auto row =
        std::find_if(rows_.begin(), rows_.end(), [&](const void* each) { return list_.rowKey(each) == key; });
    return row == rows_.end() ? nullptr : *row;
}

Task<> RecordListPage::openListRowPanel(const void* record) {
    // Kept from before the window opens, to tell afterwards which row is new.
    const RowList kept = rows_;
    const int count = list_.rowCount ? list_.rowCount() : 0;
    opened_ = record ? list_.rowKey(record) : QString();
    if (record) {
        selected_ = opened_;
        isChosen_ = true;
    }
    // A copy, since `opened_` is cleared below and `selected_` may change while the window is
    // open, but the focus must still find its way back.
    const QString key = opened_;
    showSelected();
    if (list_.view && record) {
        co_await openView(record);
    } else {
        co_await list_.open(record);
    }
    opened_.clear();
    // A count that went from 340 to 341 means that a record was added. If it stayed the same, the
    // search and filters are left alone.
    if (!record && isNarrowed() && list_.rowCount && list_.rowCount() > count) {
        // The newest stands first in a list that grows, unless it is hidden.
        filters_->clearAllFilters();
        find({});
    }
    // Must follow `find()`, which resets `beforeAdding_`. Rows that come within the next second
    // are still compared with the kept ones.
    if (!record) {
        beforeAdding_ = kept;
        addingEnds_.set(1s, [this] { beforeAdding_.reset(); });
    }
    // The new rows may have arrived while the window was open, when there was nothing yet to
    // compare them with.
    showAdded();
    showSelected();
    // `selected_` was set above for an existing record. If it is empty now, `goOn()` ran
    // meanwhile, and the focus goes to the row that is next.
    const bool goesOn = list_.isDone && selected_.isEmpty();
    if (!record || !table_->focusRow(goesOn ? meantRow() : key)) search_->setFocus(Qt::OtherFocusReason);
}

void RecordListPage::showAdded() {
    // Without more rows than before there is nothing to show yet, and the wait goes on.
    if (!beforeAdding_ || rows_.size() <= beforeAdding_->size()) return;
    QSet<QString> known;
    for (const void* row : *beforeAdding_)
        known.insert(list_.rowKey(row));
    beforeAdding_.reset();
    const auto added =
        std::ranges::find_if(rows_, [&](const void* row) { return !known.contains(list_.rowKey(row)); });
    if (added == rows_.end()) return;
    selected_ = list_.rowKey(*added);
    table_->refreshNow();
    const RowList& shown = table_->shownRows();
    // The stored search is emptied as well, or the page would bring it back when it is made anew.
    if (std::ranges::find(shown, *added) == shown.end()) {
        filters_->clearAllFilters();
        search_->setText({});
        storeListQuery(this, list_.name, {});
        search();
    }
    table_->revealRow(selected_);
}

Task<> RecordListPage::openView(const void* record) {
    // References are enough here: the coroutine's locals live until the window has closed.
    const auto build = [&](const Answer<Done>&) {
        const RecordView view = list_.view(ScreenLayout::tall);
        view.show(record);
        // Lets `showSelected()` refresh this window when rows change. It is dropped after the
        // wait, when the window has ended.
        windowView_ = view.show;
        return KitPanelWindow::Content{view.widget};
    };
    co_await showPanelWindow<Done>(this, list_.viewWindow(record), build);
    windowView_ = nullptr;
}

void RecordListPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Only the window was hidden.
    if (event->spontaneous()) return;
    if (list_.isDone) goOn();
    // Coming back keeps the text but selects it, so the next key replaces it. Only the first
    // showing reads the stored search.
    if (std::exchange(wasShown_, true)) {
        // What is typed next is a new search, in all rows.
        filters_->clearAllFilters();
        search_->setFocus(Qt::OtherFocusReason);
        return search_->input()->selectAll();
    }
    search_->setText(readStoredListQuery(this, list_.name));
    search_->input()->selectAll();
    search_->setFocus(Qt::OtherFocusReason);
    // A growing list is being read already.
    if (!grown_ || isNarrowed()) search();
}

void RecordListPage::resizeEvent(QResizeEvent*) {
    const ScreenLayout layout = screenLayoutOf(this);
    // `layout_` begins empty, so the first resize always gets through; later ones only when the
    // layout changes.
    if (std::exchange(layout_, layout) == layout) return;
    const bool isTall = layout == ScreenLayout::tall;
    table_->setNarrow(isTall ? std::optional(true) : std::nullopt);
    if (new_) new_->setIconOnly(isTall);
    // The layout decides whether a row counts as selected, so marks and side must be worked out
    // again.
    showSelected();
}

// The mark and the searches are properties of `root` and go with it. Only widgets below it find
// it, not `root` itself.
void keepListQueries(QWidget* root) {
    root->setProperty(queryKeeper, true);
}

void storeListQuery(const QWidget* widget, const QString& list, const QString& text) {
    if (QObject* keeper = queryKeeperOf(widget)) keeper->setProperty(queryName(list), text);
}

QString readStoredListQuery(const QWidget* widget, const QString& list) {
    const QObject* keeper = queryKeeperOf(widget);
    // Empty both when there is no keeper and when nothing was stored.
    return keeper ? keeper->property(queryName(list)).toString() : QString();
}

}  // namespace zeq

#include "app/kit/tables/record_list_page.h"

#include "app/core/redaction.h"
#include "app/core/search_text.h"
#include "app/core/text.h"
#include "app/kit/app_dialog.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/icon_button.h"
#include "app/kit/kit_button.h"
#include "app/kit/label.h"
#include "app/kit/stage.h"
#include "app/kit/tables/list_page.h"
#include "app/kit/tables/list_toolbar.h"

namespace zeq {

namespace {

/// Puts new content into a widget that carries a column.
void refill(QWidget* place, const std::vector<QWidget*>& members) {
    for (QObject* child : QObjectList(place->children())) {
        if (child->isWidgetType()) delete child;
    }
    auto* all = static_cast<Box*>(place->layout());
    for (QWidget* member : members)
        all->add(member);
}

QByteArray queryName(const QString& list) {
    return "query-" + list.toUtf8();
}

}  // namespace

RecordListPage::RecordListPage(RecordList list, QWidget* parent)
    : QWidget(parent),
      list_(std::move(list)),
      filters_(std::make_shared<ListFilterState>(list_.initialChoices)),
      search_(new KitSearchField(list_.name + u"-search"_s, list_.searchHint)),
      summary_(new FilterSummary(list_.name, [this] { filters_->clearAllFilters(); })),
      table_(new DataTableView(list_.name, list_.columns, list_.rowKey)),
      empty_(new KitEmptyState(list_.name + u"-empty"_s, {.title = list_.emptyText})),
      action_(this) {
    std::vector<QWidget*> actions;
    if (!list_.newLabel.isEmpty()) {
        auto* button = new KitButton(list_.name + u"-new"_s, list_.newLabel);
        button->setIcon(KitIconName::plus);
        newButton_ = button;
        newIcon_ = iconOnlyButton(list_.name + u"-new"_s, KitIconName::plus, list_.newLabel,
                                  KitIconButtonStyle::primary, 48);
        for (Control* each : {newButton_, newIcon_})
            each->whenPressed([this] { return openListRowPanel(nullptr); });
        actions.push_back(holder(&row()->add(newButton_).add(newIcon_)));
    }
    auto* toolbar = new ListToolbar({.search = search_, .actions = actions});
    toolbar->whenArrowDown([this] { table_->focusFirstRow(); });
    connect(search_, &KitTextField::textEdited, this, [this] {
        storeListQuery(this, list_.name, search_->text());
        search();
    });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->setFocus(Qt::ShortcutFocusReason); });

    table_->setFilters(filters_);
    table_->setEmptyText(u"Хайлтад тохирох бүртгэл олдсонгүй."_s);
    table_->whenRowPressed(list_.rowKey.mapped<void>([this](const QString& key) { press(key); }));
    connect(table_, &DataTableView::shownRowsChanged, this, [this] { showResult(); });

    auto* body = column();
    if (!list_.intro.isEmpty())
        body->add(paragraph(list_.intro, {.size = 13, .colour = &SurfaceTheme::inkMuted})).space(12);
    body->add(toolbar).add(&row()->stretch().add(summary_)).space(12).add(table_, 1).add(empty_, 1);

    ListPageParts parts{.body = holder(body)};
    if (list_.details) parts.sections.push_back(details_ = holder(&column()->gap(16)));
    if (list_.details && list_.showsEdit) {
        edit_ = new KitIconButton(list_.name + u"-edit"_s, KitIconName::edit, u"Засах"_s,
                                  KitIconButtonStyle::raised, 48);
        edit_->whenPressed([this] { return openListRowPanel(selectedRow()); });
        parts.bottom.push_back(edit_);
    }
    if (list_.summary) parts.hero = hero_ = holder(column());
    column(this)->add(new KitListPage(std::move(parts)), 1);
    setShown(summary_, false);
    setShown(empty_, false);
}

void RecordListPage::setRows(RowList rows) {
    rows_ = std::move(rows);
    setShown(table_, !rows_.isEmpty());
    setShown(empty_, rows_.isEmpty());
    search();
}

void RecordListPage::setNewBlocked(const QString& reason) {
    if (!newButton_) return;
    newButton_->setBlocked(reason);
    // It has no place for the reason but its tip.
    newIcon_->setEnabled(reason.isEmpty());
    newIcon_->setAccessibleDescription(reason);
    newIcon_->setToolTip(reason.isEmpty() ? list_.newLabel : reason);
}

void RecordListPage::search() {
    const QString wanted = normalizedText(search_->text());
    const auto isFound = [this, &wanted](const void* row) {
        const QStringList texts = list_.searchTexts(row);
        return std::ranges::any_of(
            texts, [&wanted](const QString& text) { return text.contains(wanted, Qt::CaseInsensitive); });
    };
    table_->setRows(wanted.isEmpty() ? rows_ : rows_.kept(isFound));
}

void RecordListPage::showResult() {
    const bool isNarrowed = filters_->isActive() || !search_->text().trimmed().isEmpty();
    summary_->set(table_->shownRows().size(), rows_.size(), filters_->isActive());
    setShown(summary_, isNarrowed);
    if (hero_) refill(hero_, {list_.summary(table_->shownRows())});
    showSelected();
}

bool RecordListPage::isTwoPane() const {
    return details_ && screenLayoutOf(this) != ScreenLayout::tall;
}

// The chosen one, or the first where a filter hides it.
const void* RecordListPage::selectedRow() const {
    const RowList& shown = table_->shownRows();
    for (const void* row : shown) {
        if (list_.rowKey(row) == selected_) return row;
    }
    return shown.isEmpty() ? nullptr : shown[0];
}

void RecordListPage::showSelected() {
    const void* selected = isTwoPane() ? selectedRow() : nullptr;
    const QString marked = selected ? list_.rowKey(selected) : opened_;
    table_->markRows(list_.rowKey.mapped<bool>(
        [marked](const QString& key) { return !marked.isEmpty() && key == marked; }));
    if (details_) refill(details_, selected ? list_.details(selected) : std::vector<QWidget*>());
    if (edit_) edit_->setEnabled(selected);
}

void RecordListPage::press(const QString& key) {
    const void* selected = isTwoPane() ? selectedRow() : nullptr;
    if (selected && list_.rowKey(selected) != key) {
        selected_ = key;
        return showSelected();
    }
    action_.run([this, key] { return openListRowPanel(rowWithKey(key)); }, list_.name);
}

const void* RecordListPage::rowWithKey(const QString& key) const {
    const auto row =
        std::find_if(rows_.begin(), rows_.end(), [&](const void* each) { return list_.rowKey(each) == key; });
    return row == rows_.end() ? nullptr : *row;
}

Task<> RecordListPage::openListRowPanel(const void* record) {
    const RowList kept = rows_;
    opened_ = record ? list_.rowKey(record) : QString();
    if (record) selected_ = opened_;
    const QString key = opened_;
    showSelected();
    OverlayOptions options{.shape = OverlayShape::side,
                           .key = list_.name + u"-editor-"_s + (record ? key : u"new"_s),
                           .name = u"Самбар хаах"_s};
    const std::function<QWidget*(const Answer<Done>&)> build = [this, record](const Answer<Done>& answer) {
        return list_.editor(record, [answer] { answer({}); });
    };
    co_await showAppDialog<Done>(this, build, std::move(options));
    opened_.clear();
    showSelected();
    if (!record || !table_->focusRow(key)) search_->setFocus(Qt::OtherFocusReason);
}

void RecordListPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (std::exchange(wasShown_, true)) return;
    search_->setText(readStoredListQuery(this, list_.name));
    search_->setFocus(Qt::OtherFocusReason);
    search();
}

void RecordListPage::resizeEvent(QResizeEvent*) {
    const ScreenLayout layout = screenLayoutOf(this);
    if (std::exchange(layout_, layout) == layout) return;
    const bool isTall = layout == ScreenLayout::tall;
    if (newButton_) {
        setShown(newButton_, !isTall);
        setShown(newIcon_, isTall);
    }
    showSelected();
}

void storeListQuery(const QWidget* widget, const QString& list, const QString& text) {
    if (Stage* window = Stage::windowOf(widget)) window->setProperty(queryName(list), text);
}

QString readStoredListQuery(const QWidget* widget, const QString& list) {
    const Stage* window = Stage::windowOf(widget);
    return window ? window->property(queryName(list)).toString() : QString();
}

QString describeWriteError(std::exception_ptr error) {
    // Thrown by a feature that the kit doesn't know.
    if (typeNameOf(error) == u"PersonRequired"_s) return u"Өөрчлөхийн тулд нэрээрээ нэвтэрнэ үү."_s;
    qWarning("write failed: %s", qUtf8Printable(redacted(describe(error))));
    return u"Хадгалж чадсангүй. Дахин оролдоно уу."_s;
}

}  // namespace zeq

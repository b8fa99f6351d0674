#include "app/catalog/ui/category_editor.h"

#include "app/catalog/category_tree.h"
#include "app/catalog/ui/category_options.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/icon_button.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

namespace {

QString textOf(CategoryProblem problem) {
    switch (problem) {
        case CategoryProblem::requiredName:
            return u"Энэ талбарыг бөглөнө үү."_s;
        case CategoryProblem::depthExceeded:
            return u"Ангилал 4-өөс олон түвшинтэй болох боломжгүй. Өөр эцэг ангилал сонгоно уу."_s;
        case CategoryProblem::cycle:
            return u"Ангиллыг өөрийнх нь дэд ангилал руу шилжүүлэх боломжгүй."_s;
        case CategoryProblem::hasChildren:
            return u"Дэд ангилалтай тул устгах боломжгүй. Эхлээд дэд ангиллуудыг устгана уу."_s;
    }
    return {};
}

}  // namespace

QString deleteQuestion(const QString& name) {
    return u"«%1» устгах уу?"_s.arg(name);
}

CategoryEditor::CategoryEditor(const CatalogDesk& desk, const ProductCategory* category,
                               std::function<void()> close)
    : desk_(desk),
      category_(category ? *category : ProductCategory()),
      close_(std::move(close)),
      refresh_(this, [this] { refresh(); }),
      blocked_(noteText({}, u"category-blocked"_s)) {
    makeFields();
    makeFooter();
    column(this)
        ->insets(0, 0, 0, 10)
        .gap(12)
        .add(blocked_)
        .add(name_)
        .add(description_)
        .add(category_.id.isEmpty() ? static_cast<QWidget*>(parent_) : new KitFieldRow({parent_, order_}))
        .add(active_);
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

QWidget* CategoryEditor::footer() const {
    return footer_;
}

void CategoryEditor::makeFields() {
    name_ = new KitTextField(u"category-name"_s, {.label = u"Нэр"_s});
    name_->setMaxLength(240);
    connect(name_, &KitTextField::textEdited, this, [this](const QString& text) {
        edit([&text](ProductCategory& category) { category.name = text; });
    });
    description_ = new KitTextArea(u"category-description"_s, {.label = u"Тайлбар"_s}, 2);
    description_->setMaxLength(1000);
    connect(description_, &KitTextArea::textEdited, this, [this](const QString& text) {
        edit([&text](ProductCategory& category) { category.description = text; });
    });
    parent_ = new OptionField(u"category-parent"_s, {.label = u"Эцэг ангилал"_s});
    parent_->whenChosen([this](const QString& id) {
        edit([&id](ProductCategory& category) { category.parentId = textOrNone(id); });
    });
    order_ = new KitTextField(u"category-order"_s, {.label = u"Дараалал"_s});
    order_->setReadOnly(true);
    const auto arrow = [this](const QString& key, KitIconName icon, const QString& tip, int step) {
        auto* button = iconOnlyButton(key, icon, tip, KitIconButtonStyle::plain, 36);
        button->whenPressed([this, step] {
            const auto move = [this, step]() -> std::optional<CategoryProblem> {
                desk_.catalog.categories().move(category_.id, step);
                return {};
            };
            tell(move, {});
        });
        order_->addTrailing(button);
        return button;
    };
    up_ = arrow(u"category-move-up"_s, KitIconName::arrowUp, u"Дээш"_s, -1);
    down_ = arrow(u"category-move-down"_s, KitIconName::arrowDown, u"Доош"_s, 1);
    active_ = settingSwitch(u"category-active"_s, u"Идэвхтэй"_s, u"Кассанд харагдана"_s, [this](bool on) {
        edit([on](ProductCategory& category) { category.active = on; });
    });
}

void CategoryEditor::makeFooter() {
    footer_ = new InspectorFooter({.cancelKey = u"category-cancel"_s,
                                   .saveLabel = category_.id.isEmpty() ? u"Ангилал үүсгэх"_s : u"Хадгалах"_s,
                                   .saveKey = u"category-save"_s});
    archive_ = new KitButton(u"category-delete"_s, u"Устгах"_s, KitButtonTone::danger);
    archive_->setIcon(KitIconName::trash);
    archive_->whenPressed([this] { return archive(); });
    setShown(archive_, !category_.id.isEmpty());
    footer_->setLeading(archive_);
    footer_->whenCancelled(close_);
}

void CategoryEditor::edit(const std::function<void(ProductCategory&)>& change) {
    change(category_);
    problem_.reset();
    refresh_.ask();
}

void CategoryEditor::refresh() {
    const QString refusal = desk_.refusal();
    blocked_->setText(refusal);
    setShown(blocked_, !refusal.isEmpty());
    name_->setText(category_.name);
    name_->setError(problem_ == CategoryProblem::requiredName ? textOf(*problem_) : QString());
    description_->setText(category_.description);
    active_->setOn(category_.active);
    active_->setBlocked(refusal);
    refreshParent();
    refreshOrder(refusal);
    refreshFooter(refusal);
}

void CategoryEditor::refreshParent() {
    const auto& all = *desk_.states().categories;
    const QSet<QString> own =
        category_.id.isEmpty() ? QSet<QString>() : categoryAndDescendantIds(all, category_.id);
    auto options = withNone(u"Үндсэн түвшин"_s, categoryOptions(all, [&own](const ProductCategory& category) {
                                return !own.contains(category.id);
                            }));
    const QString chosen = category_.parentId.value_or(QString());
    parent_->setSelected(findOption(options, chosen) ? chosen : QString());
    parent_->setOptions(std::move(options));
    const bool isParentWrong =
        problem_ == CategoryProblem::depthExceeded || problem_ == CategoryProblem::cycle;
    parent_->setError(isParentWrong ? textOf(*problem_) : QString());
}

void CategoryEditor::refreshOrder(const QString& refusal) {
    std::vector<QString> siblings;
    const auto tree = flattenCategoryTree(*desk_.states().categories);
    const auto own =
        std::ranges::find(tree, category_.id, [](const auto& entry) { return entry.category.id; });
    if (own == tree.end()) return;
    for (const CategoryTreeEntry& entry : tree) {
        if (entry.category.parentId == own->category.parentId) siblings.push_back(entry.category.id);
    }
    const auto place = std::ranges::find(siblings, category_.id) - siblings.begin();
    order_->setText(u"%1 / %2"_s.arg(place + 1).arg(siblings.size()));
    up_->setEnabled(refusal.isEmpty() && place > 0);
    down_->setEnabled(refusal.isEmpty() && place + 1 < std::ssize(siblings));
}

void CategoryEditor::refreshFooter(const QString& refusal) {
    QString reason = refusal;
    for (const ProductCategory& category : *desk_.states().categories) {
        if (reason.isEmpty() && category.parentId == category_.id) reason = u"Дэд ангилалтай"_s;
        if (reason.isEmpty() && category.id == category_.id && !category.active) reason = u"Идэвхгүй"_s;
    }
    archive_->setBlocked(reason);
    footer_->whenSaved(refusal.isEmpty() ? Work([this] { save(); }) : Work());
}

bool CategoryEditor::tell(const std::function<std::optional<CategoryProblem>()>& attempt,
                          const QString& success) {
    QString failure;
    try {
        problem_ = attempt();
        if (problem_) failure = textOf(*problem_);
    } catch (...) {
        failure = describeWriteError(std::current_exception());
    }
    refresh();
    if (!failure.isEmpty()) {
        showNotice(this, failure, {.isError = true});
    } else if (!success.isEmpty()) {
        showNotice(this, success);
    }
    return failure.isEmpty();
}

void CategoryEditor::save() {
    const bool isSaved =
        tell([this] { return desk_.catalog.categories().save(category_); }, u"Хадгалагдлаа."_s);
    if (isSaved && category_.id.isEmpty()) return close_();
    if (problem_ == CategoryProblem::requiredName) name_->setFocus(Qt::OtherFocusReason);
}

Task<> CategoryEditor::archive() {
    Question question{.title = deleteQuestion(category_.name),
                      .confirm = u"Архивлах"_s,
                      .message = u"Архивлах уу? Ангилал идэвхгүй болж, бүтээгдэхүүн нь хэвээр үлдэнэ."_s,
                      .danger = true};
    if (!co_await ask(this, std::move(question))) co_return;
    if (tell([this] { return desk_.catalog.categories().archive(category_.id); }, u"Устгагдлаа."_s)) close_();
}

void CategoryEditor::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (!event->spontaneous()) name_->setFocus(Qt::OtherFocusReason);
}

Task<> editCategory(const QWidget* from, CatalogDesk desk, const ProductCategory* category) {
    Inspector inspector{.key = u"categories-inspector"_s,
                        .title = category ? u"Ангилал засах"_s : u"Шинэ ангилал"_s,
                        .subtitle = category ? category->name : QString(),
                        .icon = KitIconName::category,
                        .width = 720};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new CategoryEditor(desk, category, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq

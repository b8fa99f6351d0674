#include "app/catalog/ui/discount_editor.h"

#include "app/catalog/item_draft.h"
#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/chip_list.h"
#include "app/core/text.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/pickers/option_picker.h"
#include "app/kit/tables/record_list_page.h"
#include "app/sale/order_edits.h"

namespace zeq {

namespace {

QString textOf(DiscountProblem problem) {
    switch (problem) {
        case DiscountProblem::requiredName:
            return u"Энэ талбарыг бөглөнө үү."_s;
        case DiscountProblem::invalidValue:
            return u"Хувь 0-ээс их, 100-аас бага; дүн 0-ээс их байна."_s;
        case DiscountProblem::requiredTargets:
            return u"Дор хаяж нэг ангилал эсвэл бүтээгдэхүүн сонгоно уу."_s;
        case DiscountProblem::invalidPeriod:
            return u"Дуусах өдөр эхлэх өдрөөс өмнө байж болохгүй."_s;
    }
    return {};
}

QString typedValue(const DiscountRule& rule) {
    if (rule.id.isEmpty()) return {};
    return rule.kind == DiscountKind::percent ? formatPercent(BasisPoints(rule.value))
                                              : groupedDigits(rule.value);
}

std::optional<qint64> readValue(const QString& text, DiscountKind kind) {
    if (kind == DiscountKind::percent) {
        const auto percent = parsePercentHundredths(text);
        return percent ? std::optional(percent->value) : std::nullopt;
    }
    const auto amount = parseWholeAmount(text);
    return amount ? std::optional(amount->value) : std::nullopt;
}

}  // namespace

DiscountEditor::DiscountEditor(const CatalogDesk& desk, const DiscountRule* rule, std::function<void()> close)
    : desk_(desk),
      rule_(rule ? *rule : DiscountRule()),
      close_(std::move(close)),
      valueText_(typedValue(rule_)),
      precedenceText_(QString::number(rule_.precedence)),
      refresh_(this, [this] { refresh(); }),
      blocked_(noteText({}, u"rule-blocked"_s)),
      name_(new KitTextField(u"rule-name"_s, {.label = u"Нэр"_s})),
      value_(textField(u"rule-value"_s, u"Хөнгөлөлт"_s, &DiscountEditor::valueText_)),
      targetsRequired_(noteText(textOf(DiscountProblem::requiredTargets), u"rule-targets-required"_s)),
      starts_(dateField(u"rule-starts"_s, u"Эхлэх өдөр"_s, &DiscountRule::startsOn)),
      ends_(dateField(u"rule-ends"_s, u"Дуусах өдөр"_s, &DiscountRule::endsOn)),
      precedence_(textField(u"rule-precedence"_s, u"Дараалал"_s, &DiscountEditor::precedenceText_)),
      exclusive_(switchFor(u"rule-exclusive"_s, u"Давхцуулахгүй"_s, u"Өөр дүрэм нэмэгдэхгүй"_s,
                           &DiscountRule::exclusive)),
      active_(switchFor(u"rule-active"_s, u"Идэвхтэй"_s, u"Кассанд хэрэгжинэ"_s, &DiscountRule::active)) {
    name_->setMaxLength(240);
    connect(name_, &KitTextField::textEdited, this,
            [this](const QString& text) { edit([&text](DiscountRule& changed) { changed.name = text; }); });
    makeChoices();
    makeTargets();
    makePrecedence();
    makeFooter();
    column(this)
        ->insets(0, 0, 0, 10)
        .gap(12)
        .add(blocked_)
        .add(new KitFieldRow({name_, value_}))
        .add(kind_)
        .add(new Label(u"Хамрах хүрээ"_s, {.size = 15, .weight = TextWeight::heavy}))
        .add(target_)
        .add(targets_)
        .add(targetsRequired_)
        .add(new KitFieldRow({starts_, ends_, precedence_}))
        .add(exclusive_)
        .add(active_);
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

QWidget* DiscountEditor::footer() const {
    return footer_;
}

KitTextField* DiscountEditor::textField(const QString& key, const QString& label,
                                        QString DiscountEditor::*text) {
    auto* field = new KitTextField(key, {.label = label});
    connect(field, &KitTextField::textEdited, this, [this, text](const QString& typed) {
        this->*text = typed;
        edit([](DiscountRule&) {});
    });
    return field;
}

DateField* DiscountEditor::dateField(const QString& key, const QString& label,
                                     std::optional<QDate> DiscountRule::*day) {
    auto* field = new DateField(key, label);
    field->whenChanged([this, day](QDate chosen) { edit([&](DiscountRule& rule) { rule.*day = chosen; }); });
    field->addClear(key + u"-clear"_s, u"Арилгах"_s,
                    [this, day] { edit([&](DiscountRule& rule) { (rule.*day).reset(); }); });
    return field;
}

RowTile* DiscountEditor::switchFor(const QString& key, const QString& title, const QString& note,
                                   bool DiscountRule::*flag) {
    return settingSwitch(key, title, note,
                         [this, flag](bool on) { edit([&](DiscountRule& rule) { rule.*flag = on; }); });
}

void DiscountEditor::makeChoices() {
    kind_ = new KitSegmentedChoice(u"rule-kind"_s);
    kind_->setExpanded(true);
    kind_->setOptions({{u"rule-kind-percent"_s, u"Хувиар"_s}, {u"rule-kind-amount"_s, u"Нэгжээс дүнгээр"_s}});
    kind_->whenChosen(
        [this](int place) { edit([&](DiscountRule& rule) { rule.kind = DiscountKind(place); }); });
    target_ = new KitSegmentedChoice(u"rule-target"_s);
    target_->setExpanded(true);
    target_->setOptions({{u"rule-target-all"_s, u"Бүх бараа"_s},
                         {u"rule-target-categories"_s, u"Ангилал"_s},
                         {u"rule-target-items"_s, u"Бараа"_s}});
    target_->whenChosen([this](int place) {
        edit([&](DiscountRule& rule) {
            if (std::exchange(rule.target, DiscountTarget(place)) != rule.target) rule.targetIds.clear();
        });
    });
}

void DiscountEditor::makeTargets() {
    targets_ = new ChipList({u"rule-target-chip-"_s, u"rule-add-target"_s}, u"Мөр хасах"_s, u"Бараа нэмэх"_s);
    targets_->whenRemoved(
        [this](int place) { edit([&](DiscountRule& rule) { rule.targetIds.removeAt(place); }); });
    targets_->addButton()->whenPressed([this] { return addTarget(); });
}

void DiscountEditor::makePrecedence() {
    precedence_->input()->setInputMethodHints(Qt::ImhDigitsOnly);
    for (const int step : {1, -1}) {
        auto* button = iconOnlyButton(step > 0 ? u"rule-precedence-up"_s : u"rule-precedence-down"_s,
                                      step > 0 ? KitIconName::arrowUp : KitIconName::arrowDown,
                                      step > 0 ? u"Дээш"_s : u"Доош"_s, KitIconButtonStyle::plain, 36);
        button->whenPressed([this, step] {
            precedenceText_ = QString::number(std::max(0, precedenceText_.trimmed().toInt() + step));
            edit([](DiscountRule&) {});
        });
        precedence_->addTrailing(button);
    }
}

void DiscountEditor::makeFooter() {
    footer_ = new InspectorFooter({.cancelKey = u"rule-cancel"_s,
                                   .saveLabel = rule_.id.isEmpty() ? u"Дүрэм үүсгэх"_s : u"Хадгалах"_s,
                                   .saveKey = u"rule-save"_s});
    footer_->whenCancelled(close_);
    if (rule_.id.isEmpty()) return;
    auto* button = new KitButton(u"rule-delete"_s, u"Устгах"_s, KitButtonTone::danger);
    button->setIcon(KitIconName::trash);
    button->whenPressed([this] { return remove(); });
    footer_->setLeading(button);
}

void DiscountEditor::edit(const std::function<void(DiscountRule&)>& change) {
    change(rule_);
    problem_.reset();
    isValueUnreadable_ = isPrecedenceUnreadable_ = false;
    refresh_.ask();
}

void DiscountEditor::refresh() {
    const auto errorFor = [this](DiscountProblem problem) {
        return problem_ == problem ? textOf(problem) : QString();
    };
    const QString refusal = desk_.refusal();
    blocked_->setText(refusal);
    setShown(blocked_, !refusal.isEmpty());
    name_->setText(rule_.name);
    name_->setError(errorFor(DiscountProblem::requiredName));
    value_->setDecoration(
        {.label = u"Хөнгөлөлт"_s, .suffix = rule_.kind == DiscountKind::percent ? u"%"_s : u"₮"_s});
    value_->setText(valueText_);
    value_->setError(isValueUnreadable_ ? textOf(DiscountProblem::invalidValue)
                                        : errorFor(DiscountProblem::invalidValue));
    kind_->setSelected(int(rule_.kind));
    target_->setSelected(int(rule_.target));
    refreshTargets();
    starts_->setValue(rule_.startsOn);
    ends_->setValue(rule_.endsOn);
    ends_->setError(errorFor(DiscountProblem::invalidPeriod));
    precedence_->setText(precedenceText_);
    precedence_->setError(isPrecedenceUnreadable_ ? u"Дүнг бүхэл тоогоор оруулна уу."_s : QString());
    exclusive_->setOn(rule_.exclusive);
    active_->setOn(rule_.active);
    for (RowTile* tile : {exclusive_, active_})
        tile->setBlocked(refusal);
    footer_->whenSaved(refusal.isEmpty() ? Work([this] { save(); }) : Work());
}

void DiscountEditor::refreshTargets() {
    const bool areCategories = rule_.target == DiscountTarget::categories;
    const auto& categories = *desk_.states().categories;
    std::vector<ChipList::Chip> chips;
    for (const QString& id : rule_.targetIds) {
        const auto category = std::ranges::find(categories, id, &ProductCategory::id);
        const Product* product = desk_.states().products->find(id);
        QString name = u"—"_s;
        if (areCategories && category != categories.end()) name = category->name;
        if (!areCategories && product) name = product->name;
        chips.push_back({name, ColourKey(id)});
    }
    targets_->setChips(chips);
    targets_->addButton()->setObjectName(areCategories ? u"rule-add-category"_s : u"rule-add-item"_s);
    targets_->addButton()->setLabel(areCategories ? u"Ангилал нэмэх"_s : u"Бараа нэмэх"_s);
    setShown(targets_, rule_.target != DiscountTarget::all);
    setShown(targetsRequired_, problem_ == DiscountProblem::requiredTargets);
}

Task<> DiscountEditor::addTarget() {
    PickerMenu menu;
    if (rule_.target == DiscountTarget::categories) {
        menu.options = categoryOptions(*desk_.states().categories, [this](const ProductCategory& category) {
            return !rule_.targetIds.contains(category.id);
        });
    } else {
        for (const Product& product : *desk_.states().products) {
            if (product.active && !rule_.targetIds.contains(product.id))
                menu.options.push_back({.value = product.id, .label = product.name});
        }
    }
    if (menu.options.empty()) co_return;
    const auto choice = co_await showPickerMenu(targets_->addButton(), std::move(menu));
    if (choice) edit([&choice](DiscountRule& rule) { rule.targetIds << choice->value; });
}

void DiscountEditor::save() {
    const auto value = readValue(valueText_, rule_.kind);
    bool isNumber = false;
    const qint64 precedence = precedenceText_.trimmed().toLongLong(&isNumber);
    isValueUnreadable_ = !value;
    isPrecedenceUnreadable_ = !isNumber;
    if (!value || !isNumber) return refresh();
    DiscountRule wanted = rule_;
    wanted.value = *value;
    wanted.precedence = precedence;
    problem_ = tidyDiscountRule(wanted);
    refresh();
    if (problem_) {
        showNotice(this, textOf(*problem_), {.isError = true});
        if (problem_ == DiscountProblem::requiredName) name_->setFocus(Qt::OtherFocusReason);
        return;
    }
    try {
        desk_.catalog.writer().save(wanted);
    } catch (...) {
        return showNotice(this, describeWriteError(std::current_exception()), {.isError = true});
    }
    showNotice(this, u"Хадгалагдлаа."_s);
    if (rule_.id.isEmpty()) close_();
}

Task<> DiscountEditor::remove() {
    Question question{.title = deleteQuestion(rule_.name),
                      .confirm = u"Устгах"_s,
                      .message = u"Устгах уу? Өмнө нь хэрэгжсэн борлуулалт хасалтаа хадгална."_s,
                      .danger = true};
    if (!co_await ask(this, std::move(question))) co_return;
    try {
        desk_.catalog.writer().deleteDiscountRule(rule_.id);
    } catch (...) {
        showNotice(this, describeWriteError(std::current_exception()), {.isError = true});
        co_return;
    }
    showNotice(this, u"Устгагдлаа."_s);
    close_();
}

void DiscountEditor::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (rule_.id.isEmpty()) name_->setFocus(Qt::OtherFocusReason);
}

Task<> editDiscount(const QWidget* from, CatalogDesk desk, const DiscountRule* rule) {
    Inspector inspector{.key = u"discount-rules-inspector"_s,
                        .title = rule ? u"Дүрэм засах"_s : u"Шинэ дүрэм"_s,
                        .subtitle = rule ? rule->name : QString(),
                        .icon = KitIconName::discount,
                        .width = 900};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new DiscountEditor(desk, rule, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq

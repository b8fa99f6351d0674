/*
 * A form that creates or changes a discount rule. Choices, dates and switches go straight into the
 * form's record, while the value and the precedence are kept as typed text until saving, since
 * half a number can't be stored. save() reads those texts into a copy of the record, has the whole
 * rule checked and writes it through the catalog. refresh() redraws from the record and the typed
 * texts, also when rules, categories or the signed-in person change.
 */
#include "app/catalog/ui/discount_editor.h"

#include "app/catalog/discount_edits.h"
#include "app/catalog/item_draft.h"
#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/category_options.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/choices/chip_list.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/option_picker.h"
#include "app/sale/order_edits.h"

namespace zeq {

namespace {

// A rule without an id isn't stored yet; its field starts empty instead of showing a zero that
// nobody typed.
QString typedValue(const DiscountRule& rule) {
    if (rule.id.isEmpty()) return {};
    return rule.kind == DiscountKind::percent ? formatPercent(BasisPoints(rule.value))
                                              : groupedDigits(rule.value);
}

// Percents are kept in hundredths, amounts as they are: "15" gives 1500 as a percent and 15 as an
// amount. The same text therefore has to be read with the kind that is chosen at the time of
// saving.
std::optional<qint64> readValue(const QString& text, DiscountKind kind) {
    if (kind == DiscountKind::percent) {
        const auto percent = parsePercentHundredths(text);
        return percent ? std::optional(percent->value) : std::nullopt;
    }
    const auto amount = parseWholeAmount(text);
    return amount ? std::optional(amount->value) : std::nullopt;
}

// An empty text is no number, so an emptied field gives nothing rather than 0.
std::optional<qint64> readPrecedence(const QString& text) {
    bool isNumber = false;
    const qint64 precedence = text.trimmed().toLongLong(&isNumber);
    return isNumber ? std::optional(precedence) : std::nullopt;
}

// The second text is the key of the field that the refusal belongs to and must equal the one given
// to typedField; problemChanged() compares it too.
const Refusal unreadableValue{u"Хувь 0-ээс их, 100-аас бага; дүн 0-ээс их байна."_s, u"rule-value"_s};
const Refusal unreadableOrder{wholeAmountText, u"rule-precedence"_s};
// Names the label and is also what problemChanged() looks for in a refusal, so both have to stay
// the same.
const QString targetsField = u"rule-targets-required"_s;

class DiscountEditor : public FormOf<DiscountRule> {
  public:
    DiscountEditor(const CatalogDesk& desk, const DiscountRule& rule, std::function<void()> close)
        : FormOf({.newLabel = rule.id.isEmpty() ? u"Дүрэм үүсгэх"_s : QString(),
                  .saveLabel = u"Хадгалах"_s,
                  .key = u"rule"_s},
                 presentIn(desk.states().discountRules, rule), std::move(close)),
          desk_(desk),
          blocked_(noteText({}, u"rule-blocked"_s)),
          value_(typedField(u"rule-value"_s, u"Хөнгөлөлт"_s, {.mostDigits = 12, .isDecimal = true},
                            &DiscountEditor::valueText_)),
          targetsRequired_(noteText({}, targetsField)),
          precedence_(typedField(u"rule-precedence"_s, u"Дараалал"_s, {}, &DiscountEditor::precedenceText_)) {
        body().setWide(true);
        makeFields();
        setSave([this] { return atOnce(save()); });
        if (!isNew()) addDeletion(rule);
        setNames([](const DiscountRule& rule) {
            return RecordNames{.subtitle = rule.name, .question = deleteQuestion(rule.name)};
        });
        // Hides the note on missing targets, which would otherwise stand empty in the form from
        // the start.
        problemChanged({});
        // Categories are followed because the chips show their names, the sign-in because
        // refresh() asks anew whether the person may change anything.
        follow(desk.states().discountRules);
        follow(desk.states().categories);
        follow(desk.whoIsSignedIn());
    }

  private:
    void makeFields() {
        auto* name = textField(u"rule-name"_s, u"Нэр"_s, &DiscountRule::name, 240);
        addToFields(value_);
        makeChoices();
        makeTargets();
        makePrecedence();
        exclusive_ = toggle(settingSwitch, u"rule-exclusive"_s, u"Давхцуулахгүй"_s,
                            u"Өөр дүрэм нэмэгдэхгүй"_s, &DiscountRule::exclusive);
        active_ = toggle(settingSwitch, u"rule-active"_s, u"Идэвхтэй"_s, u"Кассанд хэрэгжинэ"_s,
                         &DiscountRule::active);
        auto* fields = column();
        fields->gap(12)
            .add(blocked_)
            .add(new KitFieldRow({name, value_}))
            .add(kind_)
            .add(new Label(u"Хамрах хүрээ"_s, {.size = 15, .weight = TextWeight::heavy}))
            .add(target_)
            .add(targets_)
            .add(targetsRequired_)
            .add(new KitFieldRow({precedence_,
                                  dateField(u"rule-starts"_s, u"Эхлэх өдөр"_s, &DiscountRule::startsOn),
                                  dateField(u"rule-ends"_s, u"Дуусах өдөр"_s, &DiscountRule::endsOn)}))
            .add(exclusive_)
            .add(active_);
        body().add(holder(fields));
    }

    /// What is typed may not be a number yet.
    NumberField* typedField(const QString& key, const QString& label, NumberForm form,
                            std::optional<QString> DiscountEditor::*text) {
        auto* field = new NumberField(key, {.label = label}, form);
        // An emptied field is kept as the empty text, which isn't the same as unset: unset leaves
        // the stored number alone, while an emptied precedence is refused on saving.
        connect(field, &KitTextField::textEdited, this, [this, text](const QString& typed) {
            this->*text = typed;
            edited();
        });
        return field;
    }

    // The day is named by a pointer to the member, so one function serves both the start and the
    // end. Clearing stores no day at all.
    DateField* dateField(const QString& key, const QString& label, std::optional<QDate> DiscountRule::*day) {
        auto* field = new DateField(key, label);
        field->whenChanged([this, day](QDate chosen) { set(day, chosen); });
        field->addClear(key + u"-clear"_s, u"Арилгах"_s, [this, day] { set(day, std::nullopt); });
        show([field, day](const DiscountRule& rule) { field->setValue(rule.*day); });
        return field;
    }

    void makeChoices() {
        kind_ = new KitSegmentedChoice(u"rule-kind"_s);
        kind_->setExpanded(true);
        // The place of an option is cast to DiscountKind and back in refresh(), so the options
        // must stand in the order of the enum's values.
        kind_->setOptions(
            {{u"rule-kind-percent"_s, u"Хувиар"_s}, {u"rule-kind-amount"_s, u"Нэгжээс дүнгээр"_s}});
        // Without keeping the text, a stored 10 percent would turn into 1000 on switching to an
        // amount, because refresh() would format the stored hundredths. Kept as typed, it stays 10
        // and is read anew on saving.
        kind_->whenChosen([this](int place) {
            // The figure stays and means something else.
            valueText_ = value_->text();
            set(&DiscountRule::kind, DiscountKind(place));
        });
        target_ = new KitSegmentedChoice(u"rule-target"_s);
        target_->setExpanded(true);
        // Here too the place is the value of the enum, DiscountTarget.
        target_->setOptions({{u"rule-target-all"_s, u"Бүх бараа"_s},
                             {u"rule-target-categories"_s, u"Ангилал"_s},
                             {u"rule-target-items"_s, u"Бараа"_s}});
        target_->whenChosen([this](int place) {
            // Category ids mean nothing among products and the other way round, so the list is
            // emptied when the target changes. The comparison must come before the new target is
            // set; pressing the present choice again keeps the list.
            if (record().target != DiscountTarget(place)) set(&DiscountRule::targetIds, {});
            set(&DiscountRule::target, DiscountTarget(place));
        });
    }

    void makeTargets() {
        targets_ =
            new ChipList({u"rule-target-chip-"_s, u"rule-add-target"_s}, u"Мөр хасах"_s, u"Бараа нэмэх"_s);
        // The place of a chip is the place of its id, as refreshTargets() makes one chip for each
        // id in the same order.
        targets_->whenRemoved([this](int place) {
            QStringList ids = record().targetIds;
            ids.removeAt(place);
            set(&DiscountRule::targetIds, std::move(ids));
        });
        targets_->addButton()->whenPressed([this] { return addTarget(); });
    }

    void makePrecedence() {
        addToFields(precedence_);
        for (const int step : {1, -1}) {
            auto* button = iconOnlyButton(step > 0 ? u"rule-precedence-up"_s : u"rule-precedence-down"_s,
                                          step > 0 ? KitIconName::arrowUp : KitIconName::arrowDown,
                                          step > 0 ? u"Дээш"_s : u"Доош"_s, KitIconButtonStyle::plain, 36);
            button->whenPressed([this, step] {
                // Counts from what the field shows, typed or stored: 5 becomes 6 or 4, and 0 stays
                // 0 on the way down. A text that doesn't read counts as 0, so up makes it 1.
                precedenceText_ = QString::number(std::max(0, precedence_->text().trimmed().toInt() + step));
                edited();
            });
            // Tab leads to the next field: by keys the number is typed.
            button->setFocusPolicy(Qt::NoFocus);
            precedence_->addTrailing(button);
        }
    }

    void addDeletion(const DiscountRule& rule) {
        Question question{.title = deleteQuestion(rule.name),
                          .confirm = u"Устгах"_s,
                          .message = u"Устгах уу? Өмнө нь хэрэгжсэн борлуулалт хасалтаа хадгална."_s,
                          .danger = true};
        // The id is copied into the action because `rule` is only a reference from the constructor
        // and may be gone when the button is pressed.
        delete_ = addRemoval(
            u"rule-delete"_s, u"Устгах"_s, std::move(question),
            [this, id = rule.id] { return deleteRule(id); }, u"Устгагдлаа."_s);
    }
    Task<std::optional<Refusal>> deleteRule(QString id) {
        desk_.catalog.writer().deleteDiscountRule(id);
        co_return std::nullopt;
    }

    std::optional<Refusal> save() {
        // Works on a copy, so a refusal leaves the record and the typed texts as they were for
        // another try.
        DiscountRule wanted = record();
        // A new rule has to pass through here even if the field wasn't touched: its empty text is
        // then refused and no rule is stored with a value nobody gave. For a stored rule an
        // untouched value isn't read back from its formatted text.
        if (valueText_ || isNew()) {
            const auto value = readValue(valueText_.value_or(QString()), wanted.kind);
            if (!value) return unreadableValue;
            wanted.value = *value;
        }
        if (precedenceText_) {
            const auto precedence = readPrecedence(*precedenceText_);
            if (!precedence) return unreadableOrder;
            wanted.precedence = *precedence;
        }
        // The rule is checked as a whole only after both numbers are in it, and it is written only
        // if nothing was refused.
        if (auto refusal = tidyDiscountRule(wanted)) return refusal;
        desk_.catalog.writer().save(wanted);
        return {};
    }
    void saved() override {
        // Dropped before the base class goes on, so that the fields show the stored numbers again
        // and the next save doesn't take the old texts for new typing.
        valueText_.reset();
        precedenceText_.reset();
        FormOf::saved();
    }

    void refresh() override {
        FormOf::refresh();
        const DiscountRule rule = record();
        const QString refusal = desk_.refusal();
        blocked_->setText(refusal);
        setShown(blocked_, !refusal.isEmpty());
        value_->setDecoration(
            {.label = u"Хөнгөлөлт"_s, .suffix = rule.kind == DiscountKind::percent ? u"%"_s : u"₮"_s});
        // Typed text wins over the record. Otherwise a redraw caused by a change elsewhere would
        // wipe out a number that is half typed.
        value_->setText(valueText_.value_or(typedValue(rule)));
        precedence_->setText(precedenceText_.value_or(QString::number(rule.precedence)));
        kind_->setSelected(int(rule.kind));
        target_->setSelected(int(rule.target));
        refreshTargets(rule);
        for (RowTile* tile : {exclusive_, active_})
            tile->setBlocked(refusal);
        allowSaving(refusal.isEmpty());
        // Null for a new rule, which has nothing to delete.
        if (delete_) delete_->setEnabled(refusal.isEmpty());
    }

    void refreshTargets(const DiscountRule& rule) {
        const bool areCategories = rule.target == DiscountTarget::categories;
        const auto& categories = *desk_.states().categories;
        std::vector<ChipList::Chip> chips;
        // An id that is no longer found still gets a chip, named with a dash. Skipping it would
        // shift the places that removal counts by, and the person couldn't take it out.
        for (const QString& id : rule.targetIds) {
            const auto category = std::ranges::find(categories, id, &ProductCategory::id);
            const Product* product = desk_.states().products->find(id);
            QString name = u"—"_s;
            if (areCategories && category != categories.end()) name = category->name;
            if (!areCategories && product) name = product->name;
            chips.push_back({name, ColourKey(id)});
        }
        targets_->setChips(chips);
        // The one button serves both kinds of target, so its name and label change with the
        // choice.
        targets_->addButton()->setObjectName(areCategories ? u"rule-add-category"_s : u"rule-add-item"_s);
        targets_->addButton()->setLabel(areCategories ? u"Ангилал нэмэх"_s : u"Бараа нэмэх"_s);
        setShown(targets_, rule.target != DiscountTarget::all);
    }

    void problemChanged(const std::optional<Refusal>& problem) override {
        // Runs for every change of the problem, so the note also disappears once another problem
        // or none is reported.
        const bool isMissing = problem && problem->field == targetsField;
        if (isMissing) targetsRequired_->setText(problem->text);
        setShown(targetsRequired_, isMissing);
        // Numbers that don't read are marked together.
        const bool isValueWrong = problem && problem->field == unreadableValue.field;
        // save() stops at the first number that doesn't read, which is the value. The precedence
        // is therefore tried again here: with both fields emptied both are marked at once, not one
        // after the other.
        if (isValueWrong && precedenceText_ && !readPrecedence(*precedenceText_))
            precedence_->setError(unreadableOrder.text);
    }

    Task<> addTarget() {
        const DiscountRule rule = record();
        PickerMenu menu;
        if (rule.target == DiscountTarget::categories) {
            // Categories already chosen are refused by the filter, but those below them can still
            // be picked.
            menu.options = categoryOptions(
                *desk_.states().categories,
                [&rule](const ProductCategory& category) { return !rule.targetIds.contains(category.id); });
        } else {
            for (const Product& product : *desk_.states().products) {
                // Only active products can be added. One that was chosen earlier and is inactive
                // now keeps its chip.
                if (product.active && !rule.targetIds.contains(product.id))
                    menu.options.push_back({.value = product.id, .label = product.name});
            }
        }
        // When everything is chosen already, no empty menu opens.
        if (menu.options.empty()) co_return;
        const auto choice = co_await showPickerMenu(targets_->addButton(), std::move(menu));
        // The record is read again because it may have changed while the menu was open; `rule` is
        // the state from before. Closing the menu without a choice changes nothing.
        if (choice) set(&DiscountRule::targetIds, record().targetIds << choice->value);
    }

    CatalogDesk desk_;
    /// As typed; none: the person left it as it is.
    std::optional<QString> valueText_, precedenceText_;
    Label* blocked_;
    KitButton* delete_ = nullptr;
    KitTextField* value_;
    KitSegmentedChoice* kind_;
    KitSegmentedChoice* target_;
    ChipList* targets_;
    Label* targetsRequired_;
    KitTextField* precedence_;
    RowTile* exclusive_;
    RowTile* active_;
};

}  // namespace

// Null opens the form on a default rule, whose empty id makes the editor treat it as new. A given
// rule is copied when the form is made, so the pointer must be valid until then.
Task<> editDiscount(const QWidget* from, CatalogDesk desk, const DiscountRule* rule) {
    Inspector inspector{.key = u"discount-rules-inspector"_s,
                        .title = rule ? u"Дүрэм засах"_s : u"Шинэ дүрэм"_s,
                        .subtitle = rule ? rule->name : QString(),
                        .icon = KitIconName::discount,
                        .width = 900};
    const auto make = [&](std::function<void()> close) {
        return new DiscountEditor(desk, rule ? *rule : DiscountRule(), std::move(close));
    };
    co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq

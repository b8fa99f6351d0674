/*
 * A field that shows the label of the selected value and opens the picker menu when pressed. The
 * value and the options may be set in either order, as both setters look the label up again. A
 * choice is only reported, so the owner has to call setSelected() for the text to change.
 */
#include "app/kit/pickers/option_field.h"

namespace zeq {

OptionField::OptionField(const QString& key, FieldDecoration decoration, QWidget* parent)
    : SelectField(key, std::move(decoration), parent) {}

void OptionField::setOptions(std::vector<PickerOption> options) {
    options_ = std::move(options);
    refresh();
}

void OptionField::setSelected(std::optional<QString> value) {
    selected_ = std::move(value);
    refresh();
}

void OptionField::refresh() {
    const PickerOption* option = selected_ ? findOption(options_, *selected_) : nullptr;
    // A value that no option has leaves the text empty, but it stays selected and shows once
    // fitting options arrive.
    setText(option ? option->label : QString());
}

void OptionField::whenChosen(std::function<void(const QString&)> call) {
    chosen_ = std::move(call);
    whenPressed(chosen_ ? Work([this] { return choose(); }) : Work());
}

void OptionField::setAdd(const QString& label, std::function<void(const QString&)> add) {
    addLabel_ = label;
    add_ = std::move(add);
}

Task<> OptionField::choose() {
    PickerMenu menu{.options = options_, .selected = selected_};
    if (add_) menu.addLabel = addLabel_;
    const auto result = co_await showPickerMenu(this, std::move(menu));
    // A dismissed menu has ended above without calling anyone.
    if (!result) co_return;
    (result->kind == PickerResult::Kind::add ? add_ : chosen_)(result->value);
}

}  // namespace zeq

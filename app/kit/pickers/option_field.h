#pragma once

#include "app/kit/fields/select_field.h"
#include "app/kit/pickers/option_picker.h"

namespace zeq {

/// A drop-down with a search over a tree of options, such as categories or suppliers. For a handful of
/// options take KitDropdownField.
class OptionField : public SelectField {
    Q_OBJECT
  public:
    OptionField(const QString& key, FieldDecoration decoration, QWidget* parent = nullptr);

    void setOptions(std::vector<PickerOption> options);
    /// It never changes by itself.
    void setSelected(std::optional<QString> value);
    void whenChosen(std::function<void(const QString& value)> call);
    /// Offers a new entry below the options. `name`: what was searched.
    void setAdd(const QString& label, std::function<void(const QString& name)> add);

  private:
    Task<> choose();
    void refresh();

    std::vector<PickerOption> options_;
    std::optional<QString> selected_;
    std::function<void(const QString&)> chosen_;
    QString addLabel_;
    std::function<void(const QString&)> add_;
};

}  // namespace zeq

#pragma once

#include <QString>
#include <QStringList>
#include <vector>

#include "app/core/names.h"

namespace zeq {

/// One entry of a picker; with children it is a group that can be chosen itself.
struct PickerOption {
    QString value;
    QString label;
    /// Empty: "picker-row-" and the label.
    QString key = {};
    bool enabled = true;
    std::vector<PickerOption> children = {};

    QString rowKey() const { return key.isEmpty() ? QStringLiteral("picker-row-") + label : key; }
};

/// The members of an enumeration, as stored rows and messages write them.
template <class Enum>
std::vector<PickerOption> nameOptions() {
    std::vector<PickerOption> options;
    for (const auto& name : namesOf<Enum>())
        options.push_back({.value = QString::fromUtf16(name.wire), .label = QString::fromUtf16(name.label)});
    return options;
}

struct FlatOption {
    const PickerOption* option;
    /// The labels of the groups above, from the top.
    QStringList groups;
};

/// Every option, each before its children; while searching those whose label fits. The options
/// must outlive the answer.
std::vector<FlatOption> flattenOptions(const std::vector<PickerOption>& options, const QString& search = {});
/// Null: there is none.
const PickerOption* findOption(const std::vector<PickerOption>& options, const QString& value);

}  // namespace zeq

/*
 * Turns a tree of options into a flat list in reading order, each parent before its children, and
 * finds an option by value. Both hand out pointers into the caller's vector, which must outlive
 * them unchanged.
 */
#include "app/kit/pickers/option_tree.h"

#include "app/core/search_words.h"

namespace zeq {

static void flatten(const std::vector<PickerOption>& options, const QStringList& groups,
                    const SearchWords& search, std::vector<FlatOption>& all) {
    for (const PickerOption& option : options) {
        if (search.fit(option.label)) all.push_back({&option, groups});
        // Children are searched even when their parent's label doesn't fit, so a deep match isn't
        // lost.
        if (!option.children.empty())
            flatten(option.children, groups + QStringList(option.label), search, all);
    }
}

std::vector<FlatOption> flattenOptions(const std::vector<PickerOption>& options, const QString& search) {
    std::vector<FlatOption> all;
    flatten(options, {}, SearchWords(search), all);
    return all;
}

const PickerOption* findOption(const std::vector<PickerOption>& options, const QString& value) {
    for (const PickerOption& option : options) {
        if (option.value == value) return &option;
        // Depth first: of duplicate values, the first in reading order wins.
        if (const PickerOption* below = findOption(option.children, value)) return below;
    }
    return nullptr;
}

}  // namespace zeq

/*
 * Reads the sets of categories that the server offers to shops, queues the wish to apply one, and
 * finds which categories of a set a shop lacks. Reading is forgiving: an entry without its needed
 * fields is left out and the others stay.
 */
#include "app/catalog/starter_sets.h"

#include <QSet>

#include "app/catalog/classification.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

StarterSet setFrom(const Fields& fields) {
    const auto text = [](const Fields& from, const char* key) {
        return from.optionalText(key).value_or(QString());
    };
    StarterSet set{text(fields, "code"), text(fields, "name_mn"), {}};
    for (const Fields& entry : fields.optionalObjects("categories")) {
        StarterCategory category{text(entry, "name"), text(entry, "classification_code"),
                                 text(entry, "official_name")};
        // The official name may be empty, but a category without a name or with a malformed
        // classification code is of no use.
        if (!category.name.isEmpty() && isClassificationCode(category.classificationCode))
            set.categories.push_back(std::move(category));
    }
    return set;
}

}  // namespace

Task<std::optional<std::vector<StarterSet>>> StarterSets::list() const {
    Json answer;
    try {
        answer = co_await api_.get(u"/v1/catalog/starter-sets"_s, ApiActor::owner);
    } catch (const Failure&) {
        // None differs from an empty list, which means that the server answered and offers
        // nothing.
        co_return std::nullopt;
    }
    std::vector<StarterSet> sets;
    for (const Fields& entry : Fields(answer, {}, Fields::lenient).optionalObjects("starter_sets")) {
        StarterSet set = setFrom(entry);
        // `apply` puts the code into its path, so a set without one couldn't be chosen.
        if (!set.code.isEmpty()) sets.push_back(std::move(set));
    }
    co_return sets;
}

void StarterSets::apply(const QString& code) {
    const QString path = u"/catalog/starter-sets/"_s + pathSegment(code) + u"/apply"_s;
    api_.write({.method = u"POST"_s, .path = path, .body = Json::object()});
}

QString categoryNameKey(const QString& name) {
    return name.simplified().toLower();
}

std::vector<StarterCategory> missingCategories(const StarterSet& set,
                                               const std::vector<ProductCategory>& categories) {
    QSet<QString> known;
    for (const ProductCategory& category : categories)
        known.insert(categoryNameKey(category.name));
    std::vector<StarterCategory> missing;
    for (const StarterCategory& category : set.categories) {
        const QString key = categoryNameKey(category.name);
        if (known.contains(key)) continue;
        // Also catches repeats within the set: "Dairy" and " dairy " have the same key, and only
        // the first is given.
        known.insert(key);
        missing.push_back(category);
    }
    return missing;
}

}  // namespace zeq

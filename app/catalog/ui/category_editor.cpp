/*
 * Adds, changes, moves or archives one category in a form. An empty id means a new one, which gets
 * no place among siblings and no archive button, so the pointers to those stay null. Fields are
 * written into the form's record and stored on saving, while the arrows and archiving work on the
 * stored category without it. When the categories or the signed-in person change, refresh() works
 * out again what is blocked, which parents are possible and where the category stands. Both public
 * functions go through openCategory(), which gives the id of a category that was created.
 */
#include "app/catalog/ui/category_editor.h"

#include "app/catalog/category_tree.h"
#include "app/catalog/ui/category_options.h"
#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/pickers/option_field.h"

namespace zeq {

namespace {

QString archiveQuestion(const QString& name) {
    return u"«%1» архивлах уу?"_s.arg(name);
}

class CategoryEditor : public FormOf<ProductCategory> {
  public:
    CategoryEditor(const CatalogDesk& desk, const ProductCategory& category, std::function<void()> close)
        : FormOf({.newLabel = category.id.isEmpty() ? u"Ангилал үүсгэх"_s : QString(),
                  .saveLabel = u"Хадгалах"_s,
                  .key = u"category"_s},
                 presentIn(desk.states().categories, category), std::move(close)),
          desk_(desk),
          id_(category.id),
          blocked_(noteText({}, u"category-blocked"_s)) {
        makeFields();
        setSave([this] { return atOnce(save()); });
        if (!isNew()) addArchiving(category.name);
        setNames([](const ProductCategory& category) {
            return RecordNames{.subtitle = category.name, .question = archiveQuestion(category.name)};
        });
        // Following starts last: refresh() uses the fields and, for a stored category, archive_,
        // so all of them have to exist by then.
        follow(desk.states().categories);
        follow(desk.whoIsSignedIn());
    }

  private:
    // `created` starts empty and is passed on after a refusal too, so the form's result is then
    // whatever the catalogue left in it.
    std::optional<Refusal> save() {
        QString created;
        auto refusal = desk_.catalog.categories().save(record(), &created);
        setCreated(created);
        return refusal;
    }
    void makeFields() {
        auto* name = textField(u"category-name"_s, u"Нэр"_s, &ProductCategory::name, 240);
        name->setAutofocus(true);
        auto* description = bound(new KitTextArea(u"category-description"_s, {.label = u"Тайлбар"_s}, 2),
                                  &ProductCategory::description, 1000);
        parent_ = new OptionField(u"category-parent"_s, {.label = u"Эцэг ангилал"_s});
        // The entry for the top level has an empty id, which is stored as no parent at all.
        parent_->whenChosen([this](const QString& id) { set(&ProductCategory::parentId, textOrNone(id)); });
        active_ = toggle(settingSwitch, u"category-active"_s, u"Идэвхтэй"_s, u"Кассанд харагдана"_s,
                         &ProductCategory::active);
        auto* fields = column();
        fields->gap(12).add(blocked_).add(name).add(description);
        isNew() ? fields->add(parent_) : fields->add(new KitFieldRow({parent_, makeOrder()}));
        body().add(holder(&fields->add(active_)));
    }

    /// Its place among its siblings. Moving it is done at once.
    QWidget* makeOrder() {
        order_ = new KitTextField(u"category-order"_s, {.label = u"Дараалал"_s});
        order_->setReadOnly(true);
        const auto arrow = [this](const QString& key, KitIconName icon, const QString& tip, int step) {
            auto* button = iconOnlyButton(key, icon, tip, KitIconButtonStyle::plain, 36);
            // Only asks the catalogue to move it. The new place is shown when the changed
            // categories bring refresh() about.
            button->whenPressed([this, step] { desk_.catalog.categories().move(id_, step); });
            order_->addTrailing(button);
            return button;
        };
        up_ = arrow(u"category-move-up"_s, KitIconName::arrowUp, u"Дээш"_s, -1);
        down_ = arrow(u"category-move-down"_s, KitIconName::arrowDown, u"Доош"_s, 1);
        return order_;
    }

    void addArchiving(const QString& name) {
        Question question{.title = archiveQuestion(name),
                          .confirm = u"Архивлах"_s,
                          .message = u"Ангилал идэвхгүй болж, бүтээгдэхүүн нь хэвээр үлдэнэ."_s,
                          .danger = true};
        archive_ = addRemoval(
            u"category-delete"_s, u"Устгах"_s, std::move(question),
            [this] { return atOnce(desk_.catalog.categories().archive(id_)); }, u"Архивлагдлаа."_s);
    }

    void refresh() override {
        FormOf::refresh();
        // That the category is gone comes first: it holds for everybody, whatever they are
        // permitted to do.
        const QString refusal = isGone() ? u"Энэ ангилал байхгүй болсон."_s : desk_.refusal();
        blocked_->setText(refusal);
        setShown(blocked_, !refusal.isEmpty());
        active_->setBlocked(refusal);
        allowSaving(refusal.isEmpty());
        refreshParent();
        // What follows uses the arrows and the archive button, which a new category doesn't have.
        if (isNew()) return;
        refreshOrder(refusal);
        archive_->setBlocked(archivingBarrier(refusal));
    }

    bool isGone() const {
        const auto& all = *desk_.states().categories;
        return !isNew() && std::ranges::find(all, id_, &ProductCategory::id) == all.end();
    }

    void refreshParent() {
        const auto& all = *desk_.states().categories;
        // A category can't go below itself or its own descendants, or the tree would contain a
        // loop. A new one has none to exclude.
        const QSet<QString> own = isNew() ? QSet<QString>() : categoryAndDescendantIds(all, id_);
        const QString chosen = record().parentId.value_or(QString());
        // Inactive categories aren't offered, except the one that is the parent already: otherwise
        // the field would look as if there were none.
        const auto mayBeParent = [&](const ProductCategory& category) {
            return (category.active || category.id == chosen) && !own.contains(category.id);
        };
        auto options = withNone(u"Үндсэн түвшин"_s, categoryOptions(all, mayBeParent));
        // Has to look into `options` before they are moved away. A parent that isn't among them
        // shows as top level, but the record keeps its id until something else is chosen.
        parent_->setSelected(findOption(options, chosen) ? chosen : QString());
        parent_->setOptions(std::move(options));
    }

    // Takes the stored parent, not the one picked in the form, so the place changes only once a
    // new parent is saved.
    void refreshOrder(const QString& refusal) {
        std::vector<QString> siblings;
        const auto tree = flattenCategoryTree(*desk_.states().categories);
        const auto own = std::ranges::find(tree, id_, [](const auto& entry) { return entry.category.id; });
        // Without a place in the tree there is nothing to move; the text keeps what it said last.
        if (own == tree.end()) {
            up_->setEnabled(false);
            down_->setEnabled(false);
            return;
        }
        for (const CategoryTreeEntry& entry : tree) {
            if (entry.category.parentId == own->category.parentId) siblings.push_back(entry.category.id);
        }
        // Counted from 0 here and shown from 1. The second of three siblings has place 1, reads "2
        // / 3" and can go both ways; the first reads "1 / 3" and can only go down.
        const auto place = std::ranges::find(siblings, id_) - siblings.begin();
        order_->setText(u"%1 / %2"_s.arg(place + 1).arg(siblings.size()));
        up_->setEnabled(refusal.isEmpty() && place > 0);
        down_->setEnabled(refusal.isEmpty() && place + 1 < std::ssize(siblings));
    }

    // Gives the reason why archiving is blocked, or an empty string. Reasons that block the whole
    // form come first, then children, then being inactive already.
    QString archivingBarrier(const QString& refusal) const {
        if (!refusal.isEmpty()) return refusal;
        const auto& all = *desk_.states().categories;
        // Inactive children count as well.
        if (std::ranges::find(all, id_, &ProductCategory::parentId) != all.end()) return u"Дэд ангилалтай"_s;
        // Reads the stored category, so flipping the switch in the form doesn't block archiving
        // before it is saved.
        const auto stored = std::ranges::find(all, id_, &ProductCategory::id);
        return stored == all.end() || stored->active ? QString() : u"Идэвхгүй"_s;
    }

    CatalogDesk desk_;
    QString id_;
    Label* blocked_;
    OptionField* parent_;
    RowTile* active_;
    KitTextField* order_ = nullptr;
    KitIconButton* up_ = nullptr;
    KitIconButton* down_ = nullptr;
    KitButton* archive_ = nullptr;
};

}  // namespace

QString deleteQuestion(const QString& name) {
    return u"«%1» устгах уу?"_s.arg(name);
}

static Task<QString> openCategory(const QWidget* from, CatalogDesk desk, ProductCategory category) {
    const bool isNew = category.id.isEmpty();
    Inspector inspector{.key = u"categories-inspector"_s,
                        .title = isNew ? u"Шинэ ангилал"_s : u"Ангилал засах"_s,
                        .subtitle = isNew ? QString() : category.name,
                        .icon = KitIconName::category,
                        .width = 720};
    // Captures by reference, which holds because the coroutine's frame stays until the form it
    // waits for has closed.
    const auto make = [&](std::function<void()> close) {
        return new CategoryEditor(desk, category, std::move(close));
    };
    co_return co_await showRecordForm(from, std::move(inspector), make);
}

Task<> editCategory(const QWidget* from, CatalogDesk desk, ProductCategory category) {
    co_await openCategory(from, desk, std::move(category));
}

// Isn't a coroutine itself: the name is copied into the category before this returns, so a
// temporary may be passed.
Task<QString> addCategory(const QWidget* from, CatalogDesk desk, const QString& name) {
    return openCategory(from, desk, {.name = name});
}

}  // namespace zeq

/*
 * Builds the form in which a tag is made, renamed or deleted, and finds the products that carry a
 * tag. An empty id stands for a new tag throughout: editTag() words the window by it, and the form
 * then has neither products nor removal. The form writes through the desk's catalogue, and the id
 * of a tag made there is what editTag() gives back.
 */
#include "app/catalog/ui/tag_editor.h"

#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

class TagEditor : public FormOf<Tag> {
  public:
    TagEditor(const CatalogDesk& desk, const Tag& tag, std::function<void()> close)
        : FormOf({.newLabel = tag.id.isEmpty() ? u"Шошго үүсгэх"_s : QString(),
                  .saveLabel = u"Хадгалах"_s,
                  .key = u"tag"_s},
                 presentIn(desk.states().tags, tag), std::move(close)),
          desk_(desk) {
        // Read once for the whole form: a refusal is shown as a note above the name and switches
        // off both saving and deleting.
        const QString refusal = desk.refusal();
        auto* name = textField(u"tag-name"_s, u"Нэр"_s, &Tag::name, 128);
        auto* all = column();
        all->gap(12);
        if (!refusal.isEmpty()) all->add(noteText(refusal));
        all->add(name);
        body().add(holder(all));
        setSave([this] { return atOnce(save()); }, refusal.isEmpty());
        setNames([](const Tag& tag) {
            return RecordNames{.subtitle = tag.name, .question = deleteQuestion(tag.name)};
        });
        follow(desk.states().tags);
        // A new tag has no id yet that a product could carry or that could be deleted, so its form
        // ends with the name.
        if (isNew()) return;
        all->space(8).add(
            withProducts(new KitSideList(u"tag-products"_s, u"Шошготой бараа"_s, u"Бараа алга"_s, true),
                         productsWithTag(desk, tag.id)));
        Question question{.title = deleteQuestion(tag.name),
                          .confirm = u"Устгах"_s,
                          .message = u"Устгах уу? Энэ шошго бүх бүтээгдэхүүнээс хасагдана."_s,
                          .danger = true};
        // The id is copied into the closure because `tag` is only a reference, which may be gone
        // by the time somebody confirms.
        KitButton* remove = addRemoval(
            u"tag-delete"_s, u"Устгах"_s, std::move(question), [this, id = tag.id] { return deleteTag(id); },
            u"Устгагдлаа."_s);
        remove->setEnabled(refusal.isEmpty());
    }

  private:
    std::optional<Refusal> save() {
        QString id;
        auto problem = desk_.catalog.saveTag(record(), &id);
        // Only a creation that succeeded reports an id; a rename leaves it unset.
        if (isNew() && !problem) setCreated(id);
        return problem;
    }
    // Takes the id by value, so that the coroutine owns it for as long as it runs.
    Task<std::optional<Refusal>> deleteTag(QString id) {
        desk_.catalog.writer().deleteTag(id);
        co_return std::nullopt;
    }

    CatalogDesk desk_;
};

}  // namespace

std::vector<const Product*> productsWithTag(const CatalogDesk& desk, const QString& tagId) {
    // The pointers lead to products of the desk's current list, not to copies, so use them before
    // that list changes.
    return productsWhere(*desk.states().products,
                         [&tagId](const Product& product) { return product.tagIds.contains(tagId); });
}

Task<QString> editTag(const QWidget* from, CatalogDesk desk, Tag tag) {
    const bool isNew = tag.id.isEmpty();
    Inspector inspector{.key = u"tags-inspector"_s,
                        .title = isNew ? u"Шинэ шошго"_s : u"Шошго засах"_s,
                        .subtitle = isNew ? QString() : tag.name,
                        .icon = KitIconName::tag,
                        .width = 640};
    // Capturing by reference works here because `desk` and `tag` are this coroutine's own
    // parameters and live until the awaited form has closed.
    const auto make = [&](std::function<void()> close) { return new TagEditor(desk, tag, std::move(close)); };
    co_return co_await showRecordForm(from, std::move(inspector), make);
}

}  // namespace zeq

#include "app/catalog/ui/tag_editor.h"

#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/label.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

namespace {

QString textOf(TagProblem problem) {
    return problem == TagProblem::requiredName ? u"Энэ талбарыг бөглөнө үү."_s
                                               : u"Ийм нэртэй шошго бүртгэлтэй байна."_s;
}

class TagEditor : public QWidget {
  public:
    TagEditor(const CatalogDesk& desk, const Tag* tag, std::function<void()> close)
        : desk_(desk),
          tag_(tag ? *tag : Tag()),
          close_(std::move(close)),
          name_(new KitTextField(u"tag-name"_s, {.label = u"Нэр"_s})),
          footer_(new InspectorFooter({.cancelKey = u"tag-cancel"_s,
                                       .saveLabel = tag ? u"Хадгалах"_s : u"Шошго үүсгэх"_s,
                                       .saveKey = u"tag-save"_s})) {
        const QString refusal = desk.refusal();
        auto* all = column(this);
        all->insets(0, 0, 0, 10).gap(12);
        if (!refusal.isEmpty()) all->add(noteText(refusal));
        name_->setMaxLength(128);
        name_->setText(tag_.name);
        name_->setAutofocus(!tag);
        QObject::connect(name_, &KitTextField::textEdited, this, [this] { name_->setError({}); });
        QObject::connect(name_, &KitTextField::submitted, this, [this] { save(); });
        all->add(name_);
        footer_->whenCancelled(close_);
        if (refusal.isEmpty()) footer_->whenSaved([this] { save(); });
        if (!tag) return;
        all->space(8).add(
            productSideList(u"tag-products"_s, u"Шошготой бараа"_s, productsWithTag(desk, tag->id)));
        auto* remove = new KitButton(u"tag-delete"_s, u"Устгах"_s, KitButtonTone::danger);
        remove->setIcon(KitIconName::trash);
        if (refusal.isEmpty()) remove->whenPressed([this] { return askAndDelete(); });
        footer_->setLeading(remove);
    }
    QWidget* footer() const { return footer_; }

  private:
    void save() {
        Tag wanted = tag_;
        wanted.name = name_->text();
        std::optional<TagProblem> problem;
        if (!attempt([&] { problem = desk_.catalog.saveTag(wanted); })) return;
        if (problem) {
            name_->setError(textOf(*problem));
            name_->setFocus(Qt::OtherFocusReason);
            return showNotice(this, textOf(*problem), {.isError = true});
        }
        showNotice(this, u"Хадгалагдлаа."_s);
        if (tag_.id.isEmpty()) close_();
    }

    Task<> askAndDelete() {
        Question question{.title = deleteQuestion(tag_.name),
                          .confirm = u"Устгах"_s,
                          .message = u"Устгах уу? Энэ шошго бүх бүтээгдэхүүнээс хасагдана."_s,
                          .danger = true};
        if (!co_await ask(this, std::move(question))) co_return;
        if (!attempt([this] { desk_.catalog.writer().deleteTag(tag_.id); })) co_return;
        showNotice(this, u"Устгагдлаа."_s);
        close_();
    }

    /// False: it failed, and the person knows.
    bool attempt(const std::function<void()>& work) {
        try {
            work();
            return true;
        } catch (...) {
            showNotice(this, describeWriteError(std::current_exception()), {.isError = true});
            return false;
        }
    }

    CatalogDesk desk_;
    Tag tag_;
    std::function<void()> close_;
    KitTextField* name_;
    InspectorFooter* footer_;
};

}  // namespace

std::vector<const Product*> productsWithTag(const CatalogDesk& desk, const QString& tagId) {
    return productsWhere(*desk.states().products,
                         [&tagId](const Product& product) { return product.tagIds.contains(tagId); });
}

Task<> editTag(const QWidget* from, CatalogDesk desk, const Tag* tag) {
    Inspector inspector{.key = u"tags-inspector"_s,
                        .title = tag ? u"Шошго засах"_s : u"Шинэ шошго"_s,
                        .subtitle = tag ? tag->name : QString(),
                        .icon = KitIconName::tag,
                        .width = 640};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new TagEditor(desk, tag, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{.body = editor, .footer = editor->footer()};
        };
    co_await showInspector<Done>(from, std::move(inspector), build);
}

}  // namespace zeq

/*
 * Shows an inspector panel for editing a branch, opened from a gallery button. openBranch passes
 * branch to showInspector, which uses it to build the body, footer and tab strip around an Answer.
 * The footer buttons finish the panel through that Answer, and the awaiting coroutine then
 * resumes.
 */
#include "app/core/literals.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/pickers/inspector.h"
#include "app/kit/rows/row_tile.h"

namespace zeq::gallery {

namespace {

// Builds the panel's content. The fields start empty and nothing reads them, so saving does not
// depend on what was typed.
KitPanelWindow::Content branch(const Answer<int>& answer) {
    auto* main = new InspectorSection(u"Үндсэн мэдээлэл"_s, u"Нэр, код болон цагийн бүс."_s);
    main->add(new KitFieldRow({new KitTextField(u"name"_s, {.label = u"Салбарын нэр"_s}),
                               new KitTextField(u"code"_s, {.label = u"Код"_s})}));
    main->add(new KitTextField(u"zone"_s, {.label = u"Цагийн бүс"_s}));
    auto* contact = new InspectorSection(u"Холбоо барих"_s, u"Хаяг болон утас."_s);
    contact->add(new KitTextField(u"address"_s, {.label = u"Хаяг"_s}));
    contact->add(new KitFieldRow({new KitTextField(u"phone"_s, {.label = u"Утас"_s}),
                                  new KitTextField(u"mail"_s, {.label = u"И-мэйл"_s})}));
    contact->add(settingSwitch(u"active"_s, u"Идэвхтэй"_s, u"Захиалга авна"_s, [](bool) {}));
    auto* body = new InspectorBody;
    body->add(main).add(contact);

    auto* footer = new InspectorFooter(
        {.cancelKey = u"record-cancel"_s, .saveLabel = u"Өөрчлөлт хадгалах"_s, .saveKey = u"record-save"_s});
    auto* archive = new KitButton(u"archive"_s, u"Архивлах"_s, KitButtonTone::quiet);
    archive->whenPressed([] {});
    footer->setLeading(archive);
    // Answer arrives by reference but is captured by copy, because the handlers run after this
    // function has returned.
    footer->whenCancelled([answer] { answer.dismiss(); });
    // Saving answers with a plain 1; cancelling dismisses without a value.
    footer->whenSaved([answer] { answer(1); });

    auto* tabs = new KitSegmentedChoice(u"tabs"_s);
    tabs->setOptions({{u"a"_s, u"Мэдээлэл"_s}, {u"b"_s, u"Цагийн хуваарь"_s}});
    tabs->setSelected(0);
    // The tabs have a handler that does nothing, so the body stays the same.
    tabs->whenChosen([](int) {});
    // add and stretch return a reference, and the & in front turns the end of the chain back into
    // the layout pointer that holder takes. The stretch keeps the tabs at the start of the strip.
    return {.body = body, .footer = footer, .strip = holder(&row()->add(tabs).stretch())};
}

Task<> openBranch(QWidget* from) {
    Inspector inspector{.key = u"branches-inspector"_s,
                        .title = u"Төв салбар"_s,
                        .subtitle = u"Салбар"_s,
                        .icon = KitIconName::branch};
    // Waits for the panel but discards the result, so save and cancel end alike here.
    co_await showInspector<int>(from, std::move(inspector), branch);
}

const Page inspector{"inspector", [] { return opener(u"Салбар"_s, openBranch); }};

}  // namespace

}  // namespace zeq::gallery

/*
 * Checks rows of fields and the inspector, a panel window with a body, a footer and a close
 * handler. The field rows are measured at several widths and text sizes. For the inspector, Editor
 * runs the coroutine that opens it and decides by its own count when it may close.
 */
#include <gmock/gmock.h>

#include "app/kit/fields/kit_text_field.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/overlays/layer.h"
#include "tests/kit/shown_stage.h"

namespace zeq {

TEST(KitFieldRow, StacksWhereThereIsNoRoom) {
    struct {
        int width;
        double textScale;
        // Where the second field is expected. A y of -1 stands for directly below the first one,
        // whose height at larger text is not fixed here: that height plus a gap of 12.
        QPoint second;
    } const cases[] = {{500, 1, {262, 0}}, {400, 1, {0, 68}}, {500, 1.5, {0, -1}}};
    for (const auto& [width, textScale, second] : cases) {
        auto* left = new KitTextField(u"left"_s, {.label = u"Нэр"_s});
        auto* right = new KitTextField(u"right"_s, {.label = u"Код"_s});
        auto* fields = new KitFieldRow({left, right});
        // Below 760 a unit is a pixel.
        ShownStage window(holder(&column()->add(fields).stretch()), {width, 600});
        window.stage.setTextScale(textScale);
        settle();
        EXPECT_EQ(right->x(), second.x()) << width << textScale;
        EXPECT_EQ(right->y(), second.y() >= 0 ? second.y() : left->height() + 12);
        EXPECT_EQ(fields->height(), right->y() + right->height());
    }
}

struct Editor : QWidget {
    KitPanelWindow::Content content(const Answer<int>& answer) {
        auto* body = new InspectorBody;
        body->add(
            &(new InspectorSection(u"Үндсэн"_s))->add(new KitTextField(u"name"_s, {.label = u"Нэр"_s})));
        auto* footer = new InspectorFooter(
            {.cancelKey = u"record-cancel"_s, .saveLabel = u"Хадгалах"_s, .saveKey = u"record-save"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        // The first request to close is only counted and the second dismisses, so a window that
        // closes without asking its screen is noticed. The footer's cancel button dismisses
        // without being counted.
        return {.body = body, .footer = footer, .close = [this, answer] {
                    if (++closings > 1) answer.dismiss();
                }};
    }
    Task<> open() {
        const Inspector inspector{.key = u"record-inspector"_s, .title = u"Шинэ салбар"_s};
        const auto build = [this](const Answer<int>& answer) { return content(answer); };
        co_await showInspector<int>(this, inspector, build);
        // Reached only after the inspector has ended, so it tells whether the window is really
        // gone.
        over = true;
    }
    int closings = 0;
    bool over = false;
    Flows flows;
};

TEST(KitFieldRow, FieldsThatAWindowBringsAreWholeInLargeTexts) {
    ShownStage window(holder(column()), {1024, 768});
    window.stage.setTextScale(1.5);
    auto* field = new KitDropdownField(u"storage"_s, {.label = u"Агуулах"_s});
    auto* fields = new KitFieldRow({field});
    // Asks for the size before the row stands in the window, while it knows nothing of the larger
    // text. A size remembered from here would cut the field off later.
    fields->sizeHint();
    window.stage.layer().open(holder(&column()->add(fields).stretch()), {.shape = OverlayShape::window});
    settle();
    EXPECT_GE(field->height(), field->sizeHint().height());
}

TEST(Inspector, ClosesOnlyAsItsScreenSays) {
    auto* editor = new Editor;
    ShownStage window(editor);
    editor->flows.start(editor->open());
    settle();
    // Without work there is nothing to save.
    window.press(u"record-save"_s);
    // Neither the save button, which has no handler, nor a click outside may count as a request to
    // close.
    QTest::mouseClick(window.stage.childAt(5, 5), Qt::LeftButton, {}, {5, 5});
    settle();
    EXPECT_EQ(editor->closings, 0);
    // The first request, which Editor refuses. The close button makes the second, and that one
    // ends the window.
    window.key(Qt::Key_Escape);
    EXPECT_FALSE(editor->over);
    window.press(u"inspector-close"_s);
    EXPECT_EQ(editor->closings, 2);
    EXPECT_TRUE(editor->over);
}

}  // namespace zeq

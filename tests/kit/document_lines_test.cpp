#include "app/kit/tables/document_lines.h"

#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

// Whoever types what a lorry brought doesn't look up: a digit, or an Enter, is meant for the next number.
TEST(DocumentLines, TheTabKeyLeadsFromNumberToNumber) {
    std::vector<DocumentColumn> columns{{u"qty"_s, u"Тоо"_s, DocumentColumn::quantity},
                                        {u"cost"_s, u"Өртөг"_s, DocumentColumn::cost}};
    auto* lines = new DocumentLines(u"line"_s, std::move(columns));
    int removed = -1;
    lines->whenTyped([](int, const QString&, const QString&) {});
    lines->whenRemoved([&](int line) { removed = line; });
    ShownStage window(lines);
    const std::vector<DocumentCell> cells{{.text = u"1"_s}, {.text = u"500"_s}};
    lines->setLines({{u"a"_s, u"Талх"_s, {}, cells}, {u"b"_s, u"Сүү"_s, {}, cells}});
    settle();
    const auto hasFocus = [&](const QString& key) {
        const QWidget* widget = window.spot(key).widget;
        return widget == QApplication::focusWidget() || widget->isAncestorOf(QApplication::focusWidget());
    };
    lines->focusField(0, u"qty"_s);
    for (const QString& key : {u"line-0-cost"_s, u"line-1-qty"_s, u"line-1-cost"_s}) {
        window.key(Qt::Key_Tab);
        EXPECT_TRUE(hasFocus(key)) << key.toStdString();
    }
    // The button is reached on the way back.
    lines->focusField(1, u"qty"_s);
    window.key(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(hasFocus(u"line-0-remove"_s));
    window.key(Qt::Key_Return);
    EXPECT_EQ(removed, 0);
}

}  // namespace
}  // namespace zeq

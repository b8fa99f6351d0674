/*
 * Drives the loyalty page and the members page with key presses and button presses, then compares
 * the points module behind them with what was entered. Each test builds its page on the stage
 * first, since typing, pressing and pictures all go through it. The till has its tables and its
 * one member before that, because the fixture's constructor fills them.
 */
#include <gtest/gtest.h>

#include "app/database/preview_tables.h"
#include "app/members/ui/loyalty_page.h"
#include "app/members/ui/member_editor.h"
#include "app/members/ui/members_page.h"
#include "tests/kit/shown_stage.h"
#include "tests/members/members_till.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

class PointsScreens : public testing::Test {
  protected:
    PointsScreens() {
        addPreviewTables(till.database);
        till.readList(R"([{"id":"bat","name":"Бат","tier_id":"plain"}])");
    }
    void type(const QString& key, const QString& text) {
        const Spot field = stage->spot(key);
        ASSERT_TRUE(field) << key.toStdString();
        field.focus();
        // Selects what the field already holds, so that the new text replaces it; a 2 typed after
        // the 0 would otherwise join it.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::ControlModifier);
        // Only Latin-1 text can be typed this way, as toLatin1 gives 0 for other characters.
        for (const QChar character : text)
            QTest::keyClick(QApplication::focusWidget(), character.toLatin1());
        settle();
    }
    void picture(const QString& name) {
        keepPictures(u"points-"_s + name, stage->stage, stage->theme, {{1366, 768}, {1024, 768}, {600, 960}});
    }

    MembersTill till;
    MembersDesk desk{till.module, till.shop};
    // Declared last and so destroyed first, before the desk and the till that the page on it was
    // built from.
    std::optional<ShownStage> stage;
};

TEST_F(PointsScreens, TheOwnerChangesTheProgramme) {
    stage.emplace(new LoyaltyPage(desk), QSize(1366, 768));
    picture(u"1-programme"_s);
    type(u"loyalty-points-per-unit"_s, u"0"_s);
    stage->press(u"loyalty-save"_s);
    EXPECT_EQ(till.module.points().program()->pointsPerUnit, 1) << "half a rule";
    type(u"loyalty-points-per-unit"_s, u"2"_s);
    picture(u"2-changed"_s);
    stage->press(u"loyalty-save"_s);
    EXPECT_EQ(till.module.points().program()->pointsPerUnit, 2);
}

TEST_F(PointsScreens, AMembersPointsAreCorrectedByHand) {
    stage.emplace(new MembersPage(desk), QSize(1366, 768));
    stage->press(u"customers-row-bat"_s);
    if (!stage->spot(u"member-points-adjust"_s)) stage->press(u"customers-row-bat"_s);
    stage->press(u"member-points-adjust"_s);
    stage->press(u"member-points-add"_s);
    type(u"member-points-amount"_s, u"300"_s);
    stage->press(u"member-points-record"_s);
    // The refused form stays open with its 300, so the second record below needs just a reason.
    EXPECT_EQ(till.module.points().balanceOf(u"bat"_s), 0) << "without a reason";
    stage->press(u"customer-cancel"_s);
    ASSERT_TRUE(stage->spot(u"question-yes"_s)) << "half a correction would be gone";
    stage->press(u"question-no"_s);
    stage->press(u"member-points-reason"_s);
    stage->press(u"member-points-reason-2"_s);
    picture(u"3-form"_s);
    stage->press(u"member-points-record"_s);
    EXPECT_EQ(till.module.points().balanceOf(u"bat"_s), 300);
    picture(u"4-history"_s);
    stage->press(u"customer-cancel"_s);
    // Looked for once the form is cancelled, so the figure has to come from the page's own labels.
    const auto texts = stage->spot(u"customers-hero"_s).widget->findChildren<Label*>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Label* label) { return label->text() == u"300"; }))
        << "the list tells the old ones";
}

}  // namespace

/*
 * Checks that the text scale settings and the theme mode chosen in one run are read back from the
 * same folder by the next.
 */
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/kit/look/theme.h"
#include "app/shell/ui/display_settings.h"

namespace zeq {

TEST(DisplayChoices, AreThereAtTheNextStart) {
    const QTemporaryDir folder;
    {
        // This block is the first run. Its objects are gone before the second set is made, so the
        // values below can come from the folder alone.
        QObject run;
        Theme theme;
        Observable<DisplayPreferences> preferences;
        keepDisplayChoices(&run, folder.path(), theme, preferences);
        EXPECT_EQ(*preferences, DisplayPreferences());
        preferences.set({1.5, true});
        theme.choose(ThemeModeChoice::system);
    }
    QObject run;
    Theme theme;
    Observable<DisplayPreferences> preferences;
    keepDisplayChoices(&run, folder.path(), theme, preferences);
    EXPECT_EQ(*preferences, (DisplayPreferences{1.5, true}));
    EXPECT_EQ(theme.choice(), ThemeModeChoice::system);
}

}  // namespace zeq

#pragma once

#include <QDir>

#include "tests/kit/shown_stage.h"

namespace zeq {

/// Keeps what the window shows, wide and tall and in both themes, where ZEQ_PICTURES names a folder: to look
/// at.
inline void keepPictures(ShownStage& shown, const QString& name) {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (folder.isEmpty()) return;
    QDir().mkpath(folder);
    const QSize usual = shown.stage.size();
    for (const QSize size : {QSize(1366, 768), QSize(600, 960)}) {
        for (const ThemeModeChoice mode : {ThemeModeChoice::light, ThemeModeChoice::dark}) {
            shown.theme.choose(mode);
            shown.stage.resize(size);
            settle();
            shown.stage.grab().save(
                u"%1/%2-%3-%4.png"_s.arg(folder, name, size.width() > 760 ? u"wide"_s : u"tall"_s,
                                         mode == ThemeModeChoice::dark ? u"dark"_s : u"light"_s));
        }
    }
    shown.theme.choose(ThemeModeChoice::light);
    shown.stage.resize(usual);
    settle();
}

}  // namespace zeq

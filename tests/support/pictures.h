#pragma once

#include <QDir>

#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/kit/stage.h"
#include "tests/support/flow.h"

namespace zeq {

/// Keeps a window as pictures where ZEQ_PICTURES names a folder, to look at: in both themes and these sizes,
/// and once with large texts.
inline void keepPictures(const QString& name, Stage& stage, Theme& theme,
                         const std::vector<QSize>& sizes = {{1366, 768}, {1024, 768}, {600, 960}}) {
    const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
    if (folder.isEmpty()) return;
    QDir().mkpath(folder);
    const QSize usual = stage.size();
    const auto keep = [&](const QString& variant) {
        settle();
        // Reports are worked out there.
        workers().waitForDone();
        settle();
        stage.grab().save(u"%1/%2-%3.png"_s.arg(folder, name, variant));
    };
    for (const auto& [mode, colour] :
         {std::pair(ThemeModeChoice::light, u"light"_s), {ThemeModeChoice::dark, u"dark"_s}}) {
        theme.choose(mode);
        for (const QSize size : sizes) {
            stage.resize(size);
            keep(u"%1-%2"_s.arg(colour).arg(size.width()));
        }
    }
    theme.choose(ThemeModeChoice::light);
    stage.setTextScale(2);
    stage.resize(1366, 768);
    keep(u"large"_s);
    stage.setTextScale(1);
    stage.resize(usual);
    settle();
}

}  // namespace zeq

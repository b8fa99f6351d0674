#pragma once

#include "app/kit/look/theme.h"
#include "tests/looks/frame_judge.h"
#include "tests/looks/judge.h"

namespace zeq {

/// From a narrow window to a large screen.
const std::vector<QSize>& sizesToLookAt();
std::string nameOf(QSize size);

/// Judges what a window shows with usual and with large texts, one of them on dark and one on light ground:
/// at the next look the other way round. Where ZEQ_PICTURES names a folder, it keeps them there.
class Album {
  public:
    Album(Theme& theme, std::function<void(double)> setTextScale)
        : theme_(theme), setTextScale_(std::move(setTextScale)) {}
    /// Leaves the texts large.
    void look(QString name, QWidget& window);

  private:
    void judge(const QString& name, QWidget& window, double textScale, bool isDark);

    Theme& theme_;
    std::function<void(double)> setTextScale_;
    int looks_ = 0;
    Judge judge_;
    FrameJudge frames_;
};

}  // namespace zeq

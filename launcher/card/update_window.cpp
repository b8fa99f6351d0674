/*
 * Shows how an update goes on, in a window that the first show creates and later ones reuse. The
 * caller reports the steps and calls close at the end. A failure with a fallback is remembered in
 * failedAt_, which keeps opening from covering the message and makes close wait until it could be
 * read.
 */
#include "launcher/card/update_window.h"

#include <algorithm>

#include "app/core/literals.h"

namespace zeq::launch {

namespace {

constexpr int downloadShare = 85;
constexpr auto readingTime = 3s;

cardwin::View progressView(const QString& step, int percent) {
    return {.title = u"Шинэчилж байна"_s,
            .line = u"Түр хүлээнэ үү"_s,
            .bar = true,
            .barLabel = step,
            .percent = percent};
}

}  // namespace

int downloadPercent(qint64 done, qint64 total) {
    if (done <= 0 || total <= 0) return 0;
    // Multiplies before it divides, as whole numbers would otherwise give 0 up to the end: 40 of
    // 100 bytes are 3400 / 100 = 34. More bytes than announced stay at 85.
    return done < total ? int(done * downloadShare / total) : downloadShare;
}

void UpdateWindow::downloading(qint64 done, qint64 total) {
    show(progressView(u"Татаж байна"_s, downloadPercent(done, total)));
}

void UpdateWindow::installing() {
    // A fixed figure just past the download's 85, since this step reports no progress.
    show(progressView(u"Суулгаж байна"_s, 90));
}

void UpdateWindow::failed(bool fallback) {
    if (!fallback) return window_.reset();
    failedAt_ = now();
    show({.mark = cardwin::Mark::error,
          .title = u"Шинэчилж чадсангүй"_s,
          .line = u"Хуучин хувилбараар нээнэ"_s,
          .bar = true,
          .barLabel = u"Нээж байна"_s,
          .percent = 100,
          .barFailed = true});
}

void UpdateWindow::opening() {
    if (failedAt_) return;
    // How long it takes nobody knows.
    show({.title = u"ZEQ нээгдэж байна"_s, .line = u"Түр хүлээнэ үү"_s});
}

Task<> UpdateWindow::close() {
    if (window_ && failedAt_)
        co_await pause(std::clamp<milliseconds>(*failedAt_ + readingTime - now(), 0ms, readingTime));
    window_.reset();
}

void UpdateWindow::show(const cardwin::View& view) {
    if (window_) return window_->setView(view);
    window_ = std::make_unique<cardwin::Window>(view);
    window_->open();
}

static QString adviceFor(Cause cause) {
    switch (cause) {
        case Cause::noApp:
            return u"Интернэтээ шалгана уу"_s;
        case Cause::diskFull:
            return u"Диск дүүрсэн. Зай гаргана уу"_s;
        case Cause::noPermission:
            return u"Администраторын эрхээр дахин суулгана уу"_s;
        default:
            return u"Дахин оролдоно уу"_s;
    }
}

cardwin::View alertView(Cause cause) {
    // With only a secondary button on it, Enter presses that one, and Escape or closing counts as
    // 1 for nextButton too.
    return {.mark = cardwin::Mark::error,
            .title = u"ZEQ нээгдсэнгүй"_s,
            .line = adviceFor(cause),
            .buttons = {{1, u"Хаах"_s, cardwin::Kind::secondary}}};
}

}  // namespace zeq::launch

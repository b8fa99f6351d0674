/*
 * Cuts a scale's byte stream into frames that end in "\n\r" and reads a weight in grams from the
 * first five characters of each. The unfinished frame, the last weight and its count of repeats
 * stay in the object between calls, so a frame may arrive in pieces and a weight becomes steady
 * across calls.
 */
#include "app/sale/scale_frames.h"

#include "app/core/text.h"

namespace zeq {

namespace {

constexpr int frameLength = 20;
constexpr int weightLength = 5;
constexpr int mostRubbish = 80;
constexpr int steadyAfter = 3;

// "  250", " -125": blanks, a sign and digits up to the end.
std::optional<qint64> gramsIn(const QByteArray& frame) {
    static const QRegularExpression form(u" *(-?) *([0-9]+)"_s);
    const QString field = QString::fromLatin1(frame.first(weightLength));
    if (!matchesWhole(form, field)) return {};
    const auto match = form.match(field);
    const qint64 grams = match.captured(2).toLongLong();
    return match.capturedLength(1) ? -grams : grams;
}

}  // namespace

std::vector<ScaleReading> ScaleFrames::take(const QByteArray& bytes) {
    std::vector<ScaleReading> readings;
    for (const char byte : bytes) {
        frame_ += byte;
        if (frame_.endsWith("\n\r")) {
            if (const auto reading = endFrame()) readings.push_back(*reading);
            frame_.clear();
        } else if (frame_.size() > mostRubbish) {
            // Without an end mark the buffer would grow for ever. The newest 80 bytes stay, so a
            // mark split between two pieces is still found.
            frame_ = frame_.last(mostRubbish);
        }
    }
    return readings;
}

std::optional<ScaleReading> ScaleFrames::endFrame() {
    frame_.chop(2);
    const auto grams = frame_.size() == frameLength ? gramsIn(frame_) : std::nullopt;
    // A frame of another length or without a number leaves the last weight and its count as they
    // were.
    if (!grams) return {};
    // 250, 250, 250 counts 1, 2, 3 and is steady at the third; 251 starts again at 1. The cap
    // keeps the count from growing while goods lie still.
    repeats_ = last_ == grams ? std::min(repeats_ + 1, steadyAfter) : 1;
    last_ = grams;
    return ScaleReading{*grams, repeats_ == steadyAfter};
}

QString kilogramText(qint64 grams) {
    // The sign is written apart, so that -1234 gives "-1.234" and -5 keeps its minus as "-0.005".
    const qint64 size = std::abs(grams);
    return (grams < 0 ? u"-"_s : QString()) +
           u"%1.%2"_s.arg(size / 1000).arg(size % 1000, 3, 10, QChar(u'0'));
}

}  // namespace zeq

#pragma once

#include <QByteArray>
#include <optional>
#include <vector>

namespace zeq {

struct ScaleReading {
    qint64 grams = 0;
    /// The scale said the same three times.
    bool steady = false;
    bool operator==(const ScaleReading&) const = default;
};

/// Puts the frames of a scale together from whatever pieces its bytes come in.
class ScaleFrames {
  public:
    std::vector<ScaleReading> take(const QByteArray& bytes);

  private:
    std::optional<ScaleReading> endFrame();

    QByteArray frame_;
    std::optional<qint64> last_;
    int repeats_ = 0;
};

/// "1.234"
QString kilogramText(qint64 grams);

}  // namespace zeq

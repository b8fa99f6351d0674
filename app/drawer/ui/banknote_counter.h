#pragma once

#include <map>

#include "app/core/task.h"
#include "app/drawer/day_close_form.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/layout/box.h"

namespace zeq {

class CashCountRow;

/// Counts cash by banknote. It reports every new count; its owner stores it and sets the counts.
class BanknoteCounter : public QWidget {
    Q_OBJECT
  public:
    /// Keys of rows: the prefix, "-", the face value and "-row".
    explicit BanknoteCounter(const QString& prefix, QWidget* parent = nullptr);

    void setCounts(const NoteCounts& counts);
    void whenChanged(std::function<void(qint64 note, qint64 count)> call) { changed_ = std::move(call); }

  protected:
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void change(qint64 note, qint64 count);
    /// The row that is being counted.
    void light(qint64 note);
    /// On to the next note; one that is counted already waits for its first digit or Enter.
    NumberPrompt countOf(qint64 note);
    Task<> typeCounts(qint64 first);

    NoteCounts counts_;
    qint64 lit_ = 0;
    std::map<qint64, CashCountRow*> rows_;
    std::function<void(qint64, qint64)> changed_;
};

}  // namespace zeq

/*
 * Lets the user pick how a stock count shall end and see the outcome before confirming. The panel
 * works on the lines it was given when the window opened: a choice applies its mode to those same
 * lines, sums them up again and updates the figures, the warning and the marked row. The coroutine
 * opens the window, and its footer either dismisses it or answers with the mode that the panel
 * holds at that moment. The count itself is left unchanged here; the caller acts on the answer.
 */
#include "app/counts/ui/count_finish.h"

#include "app/core/literals.h"
#include "app/counts/local_count_sheet.h"
#include "app/counts/ui/count_cards.h"
#include "app/kit/cards/figure_strip.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

class FinishPanel : public QWidget {
  public:
    explicit FinishPanel(CountLines lines)
        : lines_(std::move(lines)),
          figures_(new FigureStrip(u"count-finish-figures"_s)),
          note_(new KitMessageBanner(u"count-finish-uncounted"_s)),
          others_(noteText(
              u"Өөр касс тоолсон бараа ч 0 болно. Хувааж тоолсон бол «Тоолсноо л засна» сонгоно уу."_s,
              u"count-finish-others"_s)) {
        auto* all = column(this);
        auto* twice = new KitMessageBanner(u"count-finish-twice"_s);
        twice->setText(countedTwiceText(summarizeCountLines(*lines_)), Tone::problem);
        all->gap(12).add(twice).add(figures_);
        // Both rows share this beginning and differ in the ending, which says what the mode does
        // to these goods. With 3 uncounted lines they read "Тоолоогүй 3 бараа хэвээр" and
        // "Тоолоогүй 3 бараа 0 болно".
        const QString uncounted = u"Тоолоогүй %1 бараа "_s.arg(summarizeCountLines(*lines_).uncounted);
        addMode(all, StockCountMode::partial, u"Тоолсноо л засна"_s, uncounted + u"хэвээр"_s);
        addMode(all, StockCountMode::full, u"Бүгдийг тоолсон"_s, uncounted + u"0 болно"_s);
        all->add(note_).add(others_);
        // Comes after both rows are in rows_, so that the starting mode's row gets marked and the
        // figures are filled before the window is shown.
        choose(StockCountMode::partial);
    }
    StockCountMode mode() const { return mode_; }

  private:
    void addMode(Box* all, StockCountMode mode, const QString& title, const QString& effect) {
        RowTile* row =
            radioRow(u"count-finish-"_s + wireText(mode), title, effect, [this, mode] { choose(mode); });
        rows_.emplace_back(mode, row);
        all->add(row);
    }
    void choose(StockCountMode mode) {
        mode_ = mode;
        // Sets the other row as well as the pressed one, so the marks follow mode_ and two rows
        // can't stay on together.
        for (const auto& [each, row] : rows_)
            row->setOn(each == mode);
        // As it will have ended then.
        const StockCountSummary summary =
            summarizeCountLines(finishedCountSheet({.lines = *lines_}, mode).lines);
        figures_->setFigures(countFigures(summary));
        // Partial mode leaves uncounted goods as they are, so it needs no warning. The number here
        // can be smaller than the one in the rows: of 5 uncounted goods with 2 in stock, the rows
        // say 5 and the note says 2.
        const bool isRisky = mode == StockCountMode::full && summary.uncountedWithStock > 0;
        note_->setText(isRisky ? u"%1 бараа тоологдоогүй байна. Бүрэн тооллогод тэдгээр 0 болно."_s.arg(
                                     summary.uncountedWithStock)
                               : QString(),
                       Tone::care);
        // Two tills that share the shelves each count for themselves.
        setShown(others_, isRisky);
    }

    const CountLines lines_;
    StockCountMode mode_ = StockCountMode::partial;
    std::vector<std::pair<StockCountMode, RowTile*>> rows_;
    FigureStrip* figures_;
    KitMessageBanner* note_;
    QWidget* others_;
};

}  // namespace

Task<std::optional<StockCountMode>> askHowToFinish(const QWidget* from, const StockCount& count,
                                                   CountLines lines) {
    const PanelWindow window{.key = u"count-finish-window"_s,
                             .head = {.title = u"Тооллого дуусгах"_s,
                                      .icon = KitIconName::check,
                                      .subtitle = countPlaceAndDay(count)},
                             .width = 720};
    // Capturing by reference works because lines lives in the coroutine's frame, which stays until
    // the window has answered.
    const auto build = [&](const Answer<StockCountMode>& answer) {
        auto* panel = new FinishPanel(lines);
        auto* footer = new InspectorFooter({.cancelKey = u"count-finish-no"_s,
                                            .saveLabel = u"Дуусгах"_s,
                                            .saveKey = u"count-finish-yes"_s,
                                            .cancelLabel = u"Буцах"_s});
        footer->whenCancelled([answer] { answer.dismiss(); });
        // Reads the mode when the button is pressed, not when the window is built, so the last
        // choice counts. The panel must live as long as this footer.
        footer->whenSaved([answer, panel] { answer(panel->mode()); });
        return KitPanelWindow::Content{panel, footer};
    };
    co_return co_await showPanelWindow<StockCountMode>(from, window, build);
}

}  // namespace zeq

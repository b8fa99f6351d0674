#pragma once

#include "app/kit/buttons/summary_footer.h"
#include "app/kit/layout/surface.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

class Box;

/// The violet banner at the head of a list or summary: one large figure, with facts or a control beside it.
/// Its action stands beside the figure where there is room, else below. Without a figure it is a compact
/// banner with a title and a subtitle.
class KitListHero : public Surface {
    Q_OBJECT
  public:
    KitListHero(const QString& key, const QString& title, QWidget* parent = nullptr);

    void setTitle(const QString& title);
    /// `label` isn't used; the figure's text bears the key.
    void setFigure(SummaryRow figure);
    void setSubtitle(const QString& subtitle);
    void setFacts(const std::vector<FactRow>& facts);
    /// Stands in the facts' place.
    void setTrailing(QWidget* widget);
    void setAction(PanelPrimaryAction* action);
    /// The most pressed button of a screen has the whole width on every one.
    void setActionBelow();

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    bool isOpaque() const override { return true; }
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void reshape();
    void placeAction();
    bool needsColumn() const;
    void showFigure();

    Label* title_;
    Label* figure_;
    Label* subtitle_;
    Box* all_;
    Box* top_;
    Box* factLines_;
    Surface* factPanel_;
    QWidget* trailing_ = nullptr;
    PanelPrimaryAction* action_ = nullptr;
    Box* actionPlace_ = nullptr;
    SummaryRow shown_;
    CountUp count_;
    bool isNarrow_ = false;
    bool isActionBelow_ = false;
};

}  // namespace zeq

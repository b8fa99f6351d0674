/*
 * Draws a report's content as a column of sections, with side sections in a pane of their own or,
 * on tall windows, above and below the column. setContent() compares the shape of the new content
 * with what stands: the same shape hands new values to the parts, another one has make() build
 * everything anew. A change between tall and other layouts builds it anew as well, from the
 * content that was kept. Parts are plain pointers into panel_, so parts_, side_ and panel_ are
 * replaced together.
 */
#include "app/reports/ui/report_view.h"

#include "app/core/literals.h"
#include "app/kit/layout/halves.h"
#include "app/kit/marks/label.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

// The first of key, name and isCompact that the part's type has decides; a part with none of them
// gives an empty text and is told apart by its kind alone. With isCompact in it, a switch between
// compact and not counts as another shape.
QString keyOf(const ReportSection& section) {
    return std::visit(
        [](const auto& part) -> QString {
            if constexpr (requires { part.key; }) return part.key;
            if constexpr (requires { part.name; }) return part.name;
            if constexpr (requires { part.isCompact; }) return QString::number(part.isCompact);
            return {};
        },
        section);
}

// A section of kind 1 with key "a" and a side section of kind 0 with key "b" give "1a |0b". The
// bar keeps a section that moves to the side from passing for the same shape.
QString shapeOf(const ReportContent& content) {
    QStringList parts;
    for (const ReportSection& section : content.sections)
        parts += QString::number(section.index()) + keyOf(section);
    for (const ReportSide& side : content.side)
        parts += u'|' + QString::number(side.section.index()) + keyOf(side.section);
    return parts.join(u' ');
}

template <class Part>
bool is(const ReportSection& section) {
    return std::holds_alternative<Part>(section);
}

/// Charts stand beside each other, and the headline beside its figures.
bool standsBeside(const ReportSection& section, const ReportSection& before) {
    // The order counts: a strip joins the headline before it, but a headline after a strip begins
    // a new row.
    return (is<ReportChart>(section) && is<ReportChart>(before)) ||
           (is<ReportStrip>(section) && is<ReportHeadline>(before));
}

/// Columns look the better the higher they are; bars and rings don't.
bool staysLow(const ReportSection& section) {
    const auto* chart = std::get_if<ReportChart>(&section);
    return chart && chart->kind != ReportChart::Kind::columns;
}

}  // namespace

ReportView::ReportView(const QString& key, ReportPresses presses, QWidget* parent)
    : QWidget(parent), key_(key), presses_(std::move(presses)), all_(column(this)) {
    // There is no content yet, so this only settles isTall_ for the first make().
    reshape();
}

void ReportView::reshape() {
    const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
    // Within the same layout kind the pane's width is all that has to follow the window.
    if (isTall_ == isTall && sidePane_) {
        sidePane_->setFixedWidth(lookOf(this).px(sidePaneWidth(screenLayoutOf(this), true)));
    }
    // isTall_ is changed before make() runs, because make() calls reshape() again at its end: that
    // call finds no difference and doesn't build a second time.
    if (std::exchange(isTall_, isTall) != isTall && content_) make(*content_);
}

bool ReportView::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) reshape();
    return QWidget::event(event);
}

void ReportView::setContent(const ReportContent& content) {
    content_ = std::make_shared<const ReportContent>(content);
    const QString shape = shapeOf(content);
    // Content without sections leaves parts_ empty and is therefore built anew each time.
    if (std::exchange(shape_, shape) != shape || parts_.empty()) return make(content);
    for (size_t i = 0; i < parts_.size(); ++i)
        parts_[i].show(content.sections[i]);
    // The stored place leads back to the right section, as side_ may hold fewer entries than the
    // content, and in another order.
    for (const auto& [place, part] : side_)
        part.show(sideSection(content.side[place]));
    showSource(content);
}

void ReportView::make(const ReportContent& content) {
    // These hold pointers to widgets of the old panel, so they are emptied before it is deleted.
    // On the first call panel_ is null and the delete does nothing.
    parts_.clear();
    side_.clear();
    sidePane_ = nullptr;
    delete panel_;

    source_ = new Label({}, {}, {.lines = 2});
    source_->setObjectName(u"report-source"_s);
    auto* lines = column();
    lines->gap(16).add(source_);
    if (isTall_) addSide(*lines, content, ReportSide::above);
    const bool isFull = addSections(*lines, content);
    if (isTall_) addSide(*lines, content, ReportSide::below);
    // When no section takes the height that is left, the stretch does, and the sections stay
    // together at the top.
    if (!isFull) lines->stretch();

    // A list alone scrolls by itself: its captions and totals stay in sight.
    const bool isList = content.sections.size() == 1 && is<ReportTable>(content.sections.front()) &&
                        (!isTall_ || content.side.empty());
    QWidget* page = isList ? holder(lines) : new ScrollBox(holder(lines));
    page->setObjectName(key_);
    QWidget* ground = page;
    if (!isTall_) {
        // As far from the edge as on other pages, with room for the cards' shadows.
        lines->insets(14);
        ground = new Surface(&SurfaceTheme::panel, 26, &SurfaceTheme::shadowRaised);
        column(ground)->insets(8).add(page, 1);
    }
    auto* panes = row();
    panes->gap(20).add(ground, 1);
    if (!isTall_ && !content.side.empty()) panes->add(sidePane_ = makeSidePane(content));
    panel_ = holder(panes);
    all_->add(panel_, 1);
    // The new side pane has no width of its own until this sets it.
    reshape();
    showSource(content);
    // New widgets know nothing of a wait that began before them, so the dimming is put on again.
    showWaiting();
}

void ReportView::setWaiting(bool waiting) {
    if (std::exchange(isWaiting_, waiting) != waiting) showWaiting();
}

void ReportView::showWaiting() {
    const MotionEffect::Change change{.opacity = isWaiting_ ? 0.4 : 1};
    for (const ReportPart& part : parts_)
        motionOf(part.widget).set(change);
    for (const auto& [place, part] : side_)
        motionOf(part.widget).set(change);
}

bool ReportView::addSections(Box& lines, const ReportContent& content) {
    // One chart of bars or rings is enough to keep the charts of the whole report from filling the
    // height.
    const bool fills = !isTall_ && std::ranges::none_of(content.sections, staysLow);
    std::vector<QWidget*> beside;
    bool grows = false;
    // It runs before the next part sets grows, so the row takes the flag of its own last part.
    // Headline, strip, chart, chart, table become three rows: the first two parts, the two charts,
    // and the table alone.
    const auto endRow = [&] {
        if (beside.empty()) return;
        lines.add(beside.size() == 1 ? beside.front() : new Halves(beside, 300), grows ? 1 : 0);
        beside.clear();
    };
    for (size_t i = 0; i < content.sections.size(); ++i) {
        const ReportSection& section = content.sections[i];
        if (i > 0 && !standsBeside(section, content.sections[i - 1])) endRow();
        const bool isLast = i + 1 == content.sections.size();
        parts_.push_back(makeReportPart(section, presses_, fills));
        beside.push_back(parts_.back().widget);
        // A table in the middle is as high as its rows.
        grows = parts_.back().grows && (isLast || !is<ReportTable>(section));
    }
    endRow();
    return grows;
}

void ReportView::addSide(Box& lines, const ReportContent& content, ReportSide::Place place) {
    for (const ReportSide& side : content.side) {
        if (side.tallPlace != place) continue;
        // The place counts in the whole list, not among those shown: with sides for above, below
        // and above, the first pass stores 0 and 2, the second 1.
        side_.push_back(
            {size_t(&side - content.side.data()), makeReportPart(sideSection(side), presses_, false)});
        lines.add(side_.back().second.widget);
    }
}

ReportSection ReportView::sideSection(const ReportSide& side) const {
    // The copy lets the lines be cleared without touching the content, which is needed whole when
    // the window turns tall.
    ReportSection section = side.section;
    // Beside the list a headline's button takes the place of its lines.
    auto* headline = std::get_if<ReportHeadline>(&section);
    if (headline && headline->printsDay && !isTall_) headline->lines.clear();
    return section;
}

QWidget* ReportView::makeSidePane(const ReportContent& content) {
    auto* lines = column();
    lines->gap(16);
    bool isFull = false;
    for (size_t i = 0; i < content.side.size(); ++i) {
        const ReportSection section = sideSection(content.side[i]);
        const ReportPart part = makeReportPart(section, presses_, is<ReportChart>(section));
        lines->add(part.widget, part.grows ? 1 : 0);
        isFull |= part.grows;
        side_.push_back({i, part});
    }
    if (!isFull) lines->stretch();
    return new ScrollBox(holder(lines));
}

void ReportView::showSource(const ReportContent& content) {
    const bool isNotable = content.source.contains(u" · "_s);
    source_->setRole({.size = 13,
                      .weight = isNotable ? TextWeight::bold : TextWeight::regular,
                      .colour = isNotable ? &AppColors::warningText : &AppColors::mutedText});
    source_->setText(content.source);
    setShown(source_, !content.source.isEmpty());
}

}  // namespace zeq

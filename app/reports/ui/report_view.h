#pragma once

#include <QWidget>

#include "app/reports/report_content.h"

namespace zeq {

class Box;
class Label;

/// What a press in a report asks for.
struct ReportPresses {
    /// The row of a table whose rows have keys.
    std::function<void(const QString& key)> row;
    std::function<Task<>(QString dayId)> printDay;
};

/// A part of a report on the screen, which other values can be given to.
struct ReportPart {
    QWidget* widget = nullptr;
    std::function<void(const ReportSection&)> show;
    /// Takes the height that is left.
    bool grows = false;
};
/// `fills`: a chart gets all the height that there is.
ReportPart makeReportPart(const ReportSection& section, const ReportPresses& presses, bool fills);

/// Draws any report's content. As long as the same parts come, their controls stay and only their values
/// change.
class ReportView : public QWidget {
  public:
    /// `key`: of the part that scrolls.
    ReportView(const QString& key, ReportPresses presses, QWidget* parent = nullptr);
    void setContent(const ReportContent& content);
    /// What shows isn't what was asked for.
    void setWaiting(bool waiting);

  protected:
    void resizeEvent(QResizeEvent*) override { reshape(); }
    bool event(QEvent* event) override;

  private:
    void make(const ReportContent& content);
    /// Whether the last of them takes all the height that is left.
    bool addSections(Box& lines, const ReportContent& content);
    void addSide(Box& lines, const ReportContent& content, ReportSide::Place place);
    /// As it shows on this window.
    ReportSection sideSection(const ReportSide& side) const;
    QWidget* makeSidePane(const ReportContent& content);
    void reshape();
    void showSource(const ReportContent& content);
    void showWaiting();

    QString key_;
    ReportPresses presses_;
    /// The kinds and keys of the parts that stand.
    QString shape_;
    bool isTall_ = false;
    bool isWaiting_ = false;
    std::vector<ReportPart> parts_;
    /// With their places in the content: on tall windows not all of them show.
    std::vector<std::pair<size_t, ReportPart>> side_;
    Box* all_;
    Label* source_ = nullptr;
    QWidget* panel_ = nullptr;
    QWidget* sidePane_ = nullptr;
    std::shared_ptr<const ReportContent> content_;
};

}  // namespace zeq

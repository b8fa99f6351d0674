#pragma once

#include "app/kit/fields/select_field.h"
#include "app/kit/pickers/date_pickers.h"

namespace zeq {

/// A day that is typed, or chosen in the calendar that a press opens. It never changes by itself. What is
/// typed counts once it is whole, or when the person goes on or saves.
class DateField : public SelectField {
    Q_OBJECT
  public:
    DateField(const QString& key, const QString& label, QWidget* parent = nullptr);

    void setValue(std::optional<QDate> day);
    std::optional<QDate> value() const { return day_; }
    void setBounds(DayBounds bounds) { bounds_ = bounds; }
    /// What it says of a text that is no day, or none that may be chosen.
    void setWrongText(const QString& text) { wrong_ = text; }
    void whenChanged(std::function<void(QDate)> call);
    QString endTyping() override;

  protected:
    TextStyle inputStyle() const override { return withTabularFigures(SelectField::inputStyle()); }
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    Task<> choose();
    void type(const QString& text);
    /// What was typed is the day, or is refused.
    void settle();
    void showDay();
    /// Empty: nothing is wrong.
    void refuse(const QString& slip);

    std::optional<QDate> day_;
    /// Not yet a day.
    QString typed_;
    QString wrong_ = QStringLiteral("Буруу огноо");
    /// Whoever saves hasn't heard that it couldn't be read, or only just.
    bool isUntold_ = false;
    std::optional<Instant> toldAt_;
    /// The day whose last digit was just typed: Enter behind it ends it, Backspace corrects it.
    QString ended_;
    DayBounds bounds_;
    std::function<void(QDate)> changed_;
};

/// A range of days on a raised card, above lists and reports.
class DateRangeField : public Control {
    Q_OBJECT
  public:
    /// `title` names the calendar that it opens.
    DateRangeField(const QString& key, const QString& title, QWidget* parent = nullptr);

    void setRange(DateRange range);
    const DateRange& range() const { return range_; }
    void setBounds(DayBounds bounds) { bounds_ = bounds; }
    void whenChanged(std::function<void(DateRange)> call);
    QString accessibleValue() const override { return formatDateRange(range_); }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {140, wishedSize().height()}; }
    const Shadows* shadows() const override;

  private:
    Task<> choose();
    TextStyle style() const;

    QString title_;
    DateRange range_;
    DayBounds bounds_;
    std::function<void(DateRange)> changed_;
};

}  // namespace zeq

/*
 * Builds the settings page for the till's look and windows, and keeps the look's choices in a file
 * on the PC. The cards, the size choice and the switches share one pattern: a press writes to a
 * shared object, and a watcher reads that object back and sets the control. Each watcher is also
 * called once by hand, so that the control starts out right. keepDisplayChoices() watches the same
 * theme and preferences apart from the page, so a choice is stored whether or not the page is
 * still open.
 */
#include "app/shell/ui/display_settings.h"

#include "app/core/device_file.h"
#include "app/core/device_settings.h"
#include "app/core/names.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/look/canvas.h"
#include "app/kit/look/theme.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/rows/row_tile.h"
#include "app/shell/till.h"
#include "app/shell/ui/customer_idle_preview.h"
#include "app/shell/window_channel.h"

namespace zeq {

// The order here is the order of the cards. The middle text ends a card's key, the last one is
// what the card says.
template <>
std::span<const Name<ThemeModeChoice>> namesOf<ThemeModeChoice>() {
    using enum ThemeModeChoice;
    // Static, because the returned span points into the array and has to outlive the call.
    static constexpr Name<ThemeModeChoice> names[] = {
        {light, u"light", u"Гэрэлтэй"}, {dark, u"dark", u"Харанхуй"}, {system, u"system", u"Системээр"}};
    return names;
}

namespace {

// A scale's place in this array is also its place in the segmented choice. The sizes have to be
// whole percents, as the file holds 125 for 1.25; a scale of 1.125 would be written as 113 and not
// be recognised at the next start.
constexpr double scales[] = {1.0, 1.25, 1.5};

Label* title(const QString& text) {
    return new Label(text, {.size = 22, .weight = TextWeight::heavy, .letterSpacing = -0.3});
}
Label* sectionLabel(const QString& text) {
    return new Label(text, {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted},
                     {.lines = 2});
}

/// One of the three themes, with a small picture of the till in its own colours.
class ThemeModeCard : public Control {
  public:
    ThemeModeCard(const QString& key, ThemeModeChoice mode, const QString& name, Work work)
        : Control(key), mode_(mode), name_(name) {
        setAccessibleName(name);
        whenPressed(std::move(work));
    }
    // Changes the mark alone and doesn't run the card's work, so a watcher can call it without
    // choosing the theme again.
    void setSelected(bool selected) {
        selected_ = selected;
        stateChanged();
    }
    bool isChecked() const override { return selected_; }
    QAccessible::Role accessibleRole() const override { return QAccessible::RadioButton; }

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        selected_ ? canvas.fill(box, 22, canvas.surface().panel) : canvas.well(box, 22);
        // The 38 kept free below the picture are 6 of space, 26 for the line with the name, and 6
        // to the card's edge.
        const QRectF picture = box.adjusted(8, 8, -8, -38);
        if (mode_ == ThemeModeChoice::system) {
            paintSwatch(canvas, picture, false);
            // The light picture is painted whole, then the dark one over it, clipped to the right
            // half. Both have the same shapes, so they meet in the middle as one picture. Without
            // save and restore the clip would also cut the name below.
            canvas.painter.save();
            canvas.painter.setClipRect(picture.adjusted(picture.width() / 2, 0, 0, 0));
            paintSwatch(canvas, picture, true);
            canvas.painter.restore();
        } else {
            paintSwatch(canvas, picture, mode_ == ThemeModeChoice::dark);
        }
        const QRectF line(box.left() + 8, picture.bottom() + 6, box.width() - 16, 26);
        const TextStyle style{14, selected_ ? TextWeight::heavy : TextWeight::strong, canvas.surface().ink};
        // A selected card needs 22 more for its check mark: 18 for the icon and 4 of space. Mark
        // and name are centred together: on a card 160 wide the line has 144, and a name of 60
        // makes 82 in all, which begins 41 left of the middle.
        const double mark = selected_ ? 22 : 0;
        const double text = std::min(line.width() - mark, canvas.width(name_, style));
        const double left = line.center().x() - (text + mark) / 2;
        if (selected_) {
            canvas.icon({left, line.center().y() - 9, 18, 18}, KitIconName::checkCircle,
                        canvas.surface().accent);
        }
        // A name wider than the line has its width capped above, so it begins at the line's left
        // end, after the mark if there is one, and is shrunk into what is left.
        canvas.text({left + mark, line.top(), line.right() - left - mark, line.height()}, name_, style,
                    {.fit = TextFit::shrink});
    }
    QSizeF wishedSize() const override { return {160, 180}; }
    QSizeF leastSize() const override { return {90, 140}; }
    double radius() const override { return 22; }
    const Shadows* shadows() const override { return selected_ ? &look().surface().shadowRaised : nullptr; }

  private:
    static void paintSwatch(Canvas& canvas, QRectF box, bool dark) {
        // Takes its colours by the argument and not from the canvas, so a dark picture stays dark
        // while the till itself is light.
        const SurfaceTheme& theme = surfaceTheme(dark);
        canvas.fill(box, 14, theme.canvasBottom);
        // Four bars in steps of 8, from 16 above the middle to 12 below it; the first is the
        // strongest. They end 28 from the left, which leaves 8 before the page at 36.
        for (int i = 0; i < 4; ++i) {
            canvas.fill({box.left() + 8, box.center().y() - 16 + 8 * i, 20, 4}, 2,
                        withOpacity(theme.ink, i == 0 ? 0.6 : 0.22));
        }
        const QRectF page = box.adjusted(36, 8, -8, -8);
        canvas.fill(page, 8, theme.panel);
        canvas.fill({page.left() + 8, page.top() + 8, 32, 4}, 2, withOpacity(theme.ink, 0.6));
        canvas.fill({page.right() - 40, page.bottom() - 20, 32, 12}, 4, theme.accent);
    }

    ThemeModeChoice mode_;
    QString name_;
    bool selected_ = false;
};

QWidget* themePicker(Theme& theme) {
    auto* cards = row();
    cards->gap(10);
    for (const auto& [mode, wire, label] : namesOf<ThemeModeChoice>()) {
        auto* card =
            new ThemeModeCard(u"display-theme-"_s + QString::fromUtf16(wire), mode, QString::fromUtf16(label),
                              [&theme, mode = mode] { theme.choose(mode); });
        const auto show = [card, &theme, mode = mode] { card->setSelected(theme.choice() == mode); };
        // The card owns its watch, which ends with it. As each card watches for itself, choosing
        // one also takes the mark from the card chosen before, though the cards don't know each
        // other.
        theme.watch(card, show);
        show();
        cards->add(card, 1);
    }
    return holder(cards);
}

/// Lines of a sale in the till's own texts; the newest is marked.
QWidget* textPreview() {
    auto* card = new KitCard(KitCardSize::small, u"display-text-preview"_s);
    auto* lines = column(card);
    lines->insets(6).gap(2);
    const std::pair<QString, qint64> samples[] = {{u"Сүү 1 л"_s, 1200},
                                                  {u"Цагаан талх"_s, 1500},
                                                  {u"Жүржийн шүүс 1 л"_s, 4500},
                                                  {u"Өндөг 10 ш"_s, 6500}};
    for (const auto& [name, price] : samples) {
        // The column is empty for the first sample alone, so that one gets the tint; the others
        // get an invalid colour, which stands for no fill.
        auto* line = new Surface(lines->isEmpty() ? ThemeColour(&SurfaceTheme::accentTint) : QColor(), 14);
        row(line)
            ->insets(12, 6)
            .gap(12)
            .add(new Label(name, {.size = 15, .weight = TextWeight::strong}), 1)
            .add(new Label(formatMoney(Tugriks(price)),
                           {.size = 15, .weight = TextWeight::heavy, .tabular = true}));
        lines->add(line);
    }
    return card;
}

QWidget* textSize(Observable<DisplayPreferences>& preferences) {
    auto* choice = new KitSegmentedChoice(u"display-text"_s);
    std::vector<ChoiceOption> options;
    for (const double scale : scales) {
        const QString percent = QString::number(qRound(scale * 100));
        options.push_back({u"display-text-"_s + percent, percent + u'%'});
    }
    choice->setOptions(options);
    choice->setExpanded(true);
    choice->whenChosen([&preferences](int place) {
        // Preferences are replaced as a whole. The other field has to be carried over, or a new
        // text size would turn reduced motion off.
        preferences.set({scales[place], preferences->reducedMotion});
    });
    const auto show = [choice, &preferences] {
        // Turns a scale into its place, 1.25 into 1. The exact comparison works because the scales
        // come from this same array or from a whole percent divided by 100, which gives the same
        // double.
        choice->setSelected(int(std::ranges::find(scales, preferences->textScale) - std::begin(scales)));
    };
    preferences.watch(choice, show);
    show();
    return choice;
}

QWidget* motionSwitch(Observable<DisplayPreferences>& preferences) {
    auto* toggle = settingSwitch(u"display-reduce-motion"_s, u"Хөдөлгөөн багасгах"_s,
                                 u"Шилжилтийг унтраана"_s, [&preferences](bool on) {
                                     preferences.set({preferences->textScale, on});
                                 });
    const auto show = [toggle, &preferences] { toggle->setOn(preferences->reducedMotion); };
    preferences.watch(toggle, show);
    show();
    return toggle;
}

// This choice goes into the device settings and not into DisplayPreferences, so
// keepDisplayChoices() neither sees nor stores it.
QWidget* orderSwitch(DeviceSettings& settings) {
    auto* toggle =
        settingSwitch(u"display-order-column"_s, u"Захиалгыг нэг баганаар"_s, u"Тоог мөрөнд нь бичнэ"_s,
                      [&settings](bool on) { settings.setOrderInOneColumn(on); });
    const auto show = [toggle, &settings] { toggle->setOn(*settings.orderInOneColumn()); };
    settings.orderInOneColumn().watch(toggle, show);
    show();
    return toggle;
}

/// A wish that fails leaves the switch where it was, and the action tells why.
QWidget* mainWindowSwitch(WindowChannel& windows) {
    auto* toggle =
        settingSwitch(u"main-window-fullscreen"_s, u"Бүтэн дэлгэц"_s, u"Цонхны хүрээг нууна"_s, {});
    // Asks for the opposite of what the channel reports. The switch itself is moved by the watcher
    // below, once the channel's value has changed.
    toggle->whenPressed([&windows] { windows.setMainFullscreen(!*windows.mainFullscreen()); });
    const auto show = [toggle, &windows] { toggle->setOn(*windows.mainFullscreen()); };
    windows.mainFullscreen().watch(toggle, show);
    show();
    return toggle;
}

// The channel's answer about a second display has three states. Found and not found both leave the
// switch and the button usable, as the window can also open small; while the answer is still empty
// both are blocked and say why.
QWidget* customerDisplay(WindowChannel& windows) {
    auto* head = row();
    head->gap(10).add(sectionLabel(u"Үйлчлүүлэгчийн дэлгэц"_s), 1);
    auto* status = kitStatusPill({}, Tone::plain, u"customer-display-status"_s);
    head->add(status);
    auto* toggle = settingSwitch(u"customer-display-fullscreen"_s, u"Бүтэн дэлгэцээр"_s, {}, {});
    auto* open = new KitButton(u"customer-display-open"_s, u"Цонх нээх"_s, KitButtonTone::tonal);
    const auto showStatus = [status, toggle, open, &windows] {
        const std::optional<bool> isFound = *windows.hasSecondaryDisplay();
        if (isFound)
            status->setText(*isFound ? u"Дэлгэц илэрсэн"_s : u"Дэлгэц алга"_s,
                            *isFound ? Tone::good : Tone::plain);
        else
            status->setText(u"Дэлгэц тодорхойгүй"_s, Tone::plain);
        // Starts from the present content, so that replacing the subtitle leaves the title as it
        // is.
        RowContent content = toggle->content();
        // An empty optional isn't equal to false, so an unknown display gets the same subtitle as
        // one that was found.
        content.subtitle = isFound == false ? u"Цонх жижиг нээгдэнэ"_s : u"Хоёр дахь дэлгэцэд"_s;
        toggle->setContent(content);
        // The text is the reason for the block; an empty one frees the control.
        for (Control* control : std::initializer_list<Control*>{toggle, open})
            control->setBlocked(isFound ? QString() : u"Дэлгэц тодорхойгүй"_s);
    };
    windows.hasSecondaryDisplay().watch(status, showStatus);
    showStatus();
    toggle->whenPressed([&windows] { windows.setCustomerFullscreen(!*windows.customerFullscreen()); });
    const auto show = [toggle, &windows] { toggle->setOn(*windows.customerFullscreen()); };
    windows.customerFullscreen().watch(toggle, show);
    show();
    open->whenPressed([&windows] { windows.openCustomerDisplay(); });
    auto* lines = column();
    lines->gap(10).add(head).add(new CustomerIdlePreview).add(toggle).add(open);
    return holder(lines);
}

}  // namespace

// Applies the stored choices first and starts to watch afterwards, so taking them up doesn't write
// the file again. With no stored values the theme stays as it is, the text is at 100 percent and
// motion isn't reduced.
void keepDisplayChoices(QObject* owner, const QString& folder, Theme& theme,
                        Observable<DisplayPreferences>& preferences) {
    const DeviceFile file(folder + u"/zeq_display.json"_s);
    const Json stored = file.readJson().value_or(Json::object());
    const Fields kept(stored, {}, Fields::lenient);
    const int percent = int(kept.optionalInteger("text").value_or(100));
    // A percent that isn't offered falls back to 1: 125 is found as 1.25, while 130 matches
    // nothing.
    const bool isOffered = std::ranges::find(scales, percent / 100.0) != std::end(scales);
    if (const auto mode = fromWire<ThemeModeChoice>(kept.optionalText("theme").value_or(QString())))
        theme.choose(*mode);
    preferences.set({isOffered ? percent / 100.0 : 1, kept.optionalFlag("lessMotion").value_or(false)});

    const auto choices = [&theme, &preferences] {
        return Json{{"theme", wireText(theme.choice())},
                    {"text", qRound(preferences->textScale * 100)},
                    {"lessMotion", preferences->reducedMotion}};
    };
    // Both watches get a copy of this function; the shared pointer makes them compare with one
    // last state. The references to theme and preferences are read at the time of the call, so a
    // change of one writes the present value of the other too.
    const auto keep = [file, choices, last = std::make_shared<Json>(choices())] {
        const Json now = choices();
        // A notice that changes nothing in the stored form ends here. The new state is remembered
        // before it is written, so after a failed write the next attempt comes with the next
        // change.
        if (std::exchange(*last, now) == now) return;
        try {
            file.writeJson(now);
        } catch (const Failure&) {
            // It holds for this run all the same.
            reportFailure(std::current_exception(), u"keep the display's settings"_s);
        }
    };
    theme.watch(owner, keep);
    preferences.watch(owner, keep);
}

DisplaySettingsScreen::DisplaySettingsScreen(Till& till, Theme& theme,
                                             Observable<DisplayPreferences>& preferences, QWidget* parent)
    : QWidget(parent) {
    setObjectName(u"display-settings"_s);
    // The row is given no work here; it just states the language.
    auto* language =
        new RowTile(u"display-language"_s, rowStyles::setting, {.title = u"Хэл"_s, .value = u"Монгол"_s});
    auto* look = column();
    look->insets(18)
        .gap(10)
        .add(title(u"Харагдац"_s))
        .add(sectionLabel(u"Өнгөний горим"_s))
        .add(themePicker(theme));
    look->add(sectionLabel(u"Үсгийн хэмжээ"_s)).add(textSize(preferences)).add(textPreview()).stretch();
    look->add(motionSwitch(preferences)).add(orderSwitch(till.settings())).add(language);
    auto* windows = column();
    windows->insets(18).gap(10).add(title(u"Цонх"_s)).add(sectionLabel(u"Кассын цонх"_s));
    windows->add(mainWindowSwitch(till.windows())).space(8).add(customerDisplay(till.windows())).stretch();

    std::vector<QWidget*> cards;
    // Both columns are finished before they are wrapped, each in a card of its own. One scroll box
    // then holds the pair, so the halves scroll together.
    for (Box* half : {look, windows}) {
        cards.push_back(new KitCard(KitCardSize::large));
        column(cards.back())->add(half, 1);
    }
    column(this)->add(new ScrollBox(new Halves(cards, 280)), 1);
}

}  // namespace zeq

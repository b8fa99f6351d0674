/*
 * Builds gallery pages for heroes, banners, badges, chips, empty states, figure cards, product
 * tiles and code cards, filled with fixed texts and amounts. Each Page pairs a name with a
 * function that creates its widgets, sets their state, and passes them through line and sheet or a
 * column. Small helpers cover the repeated set-up: wide scales design widths, action makes a
 * primary button that is live or blocked, and banner makes a message of one width. Handlers are
 * mostly empty, because the pages show looks and states rather than real work.
 */
#include "app/core/literals.h"
#include "app/kit/cards/code_cards.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/figure_cards.h"
#include "app/kit/cards/item_tile.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/preset_tiles.h"
#include "app/kit/gallery/page.h"
#include "app/kit/icon_button.h"
#include "app/kit/kit_button.h"
#include "app/kit/progress.h"

namespace zeq::gallery {

namespace {

// Fixes the width at 0.8 of the given units, rounded to a whole pixel, so 720 becomes 576 and 460
// becomes 368. It returns the same pointer with its own type, which lets a call sit inside line or
// setTrailing without a cast.
template <class Widget>
Widget* wide(Widget* widget, double units) {
    widget->setFixedWidth(qRound(units * 0.8));
    return widget;
}

/// A product as the sale's grid paints it.
class PaintedTile : public Control {
  public:
    // Takes the item by value and moves it in, so the tile keeps its own copy for later repaints.
    explicit PaintedTile(ItemTile item) : item_(std::move(item)) {}

  protected:
    void paint(Canvas& canvas, QRectF box) override {
        // The card background has to go down first; painted after the item, it would cover it.
        canvas.fill(box, 18, canvas.surface().card);
        paintItemTile(canvas, box, item_);
    }
    // A starting size of 150 by 150; the figures page then fixes both the width and the height of
    // its tiles, and those limits override it.
    QSizeF wishedSize() const override { return {150, 150}; }

  private:
    ItemTile item_;
};

// Makes a primary action in one of two states, chosen by reason. An empty reason gives a button
// with a press handler; a filled one gives no handler and passes the text to setBlocked.
PanelPrimaryAction* action(const QString& text, const QString& hint, const QString& reason = {}) {
    auto* action = new PanelPrimaryAction(u"action"_s, text, KitIconName::checkCircle);
    action->setHint(hint);
    if (reason.isEmpty()) action->whenPressed([] {});
    // Called in both cases: an empty reason here means the action is not blocked.
    action->setBlocked(reason);
    return action;
}

// The lambda runs when the page is built, not when this constant is initialised, so the widgets
// are not created during static initialisation.
const Page heroes{"heroes", [] {
                      auto* total = new KitListHero(u"total"_s, u"Төлөх дүн"_s);
                      total->setFigure({.value = u"145 800 ₮"_s, .key = u"sell-total-due"_s});
                      total->setAction(action(u"Төлөх"_s, u"F12"_s));
                      auto* facts = new KitListHero(u"facts"_s, u"Цэвэр борлуулалт"_s);
                      facts->setFigure({.value = u"12 480 000 ₮"_s});
                      // The facts add up to the figure above them: 13 200 000 less 520 000 and 200
                      // 000 is 12 480 000. Keep that true when changing an amount.
                      facts->setFacts({{u"Нийт үнэ"_s, u"13 200 000 ₮"_s},
                                       {u"Хөнгөлөлт"_s, u"-520 000 ₮"_s},
                                       {u"Буцаалт"_s, u"-200 000 ₮"_s}});
                      auto* narrow = new KitListHero(u"narrow"_s, u"Баркодгүй"_s);
                      narrow->setFigure({.value = u"24"_s});
                      // The hint is empty and the reason is filled, so this is the blocked form of
                      // the action.
                      narrow->setAction(action(u"Баркод үүсгэх"_s, {}, u"Бүх бүтээгдэхүүн баркодтой."_s));
                      auto* compact = new KitListHero(u"compact"_s, u"Өдөр нээгээгүй"_s);
                      compact->setSubtitle(u"Борлуулалт эхлэхийн өмнө өдрөө нээнэ."_s);
                      auto* keep = new KitListHero(u"keep"_s, u"Хураасан"_s);
                      keep->setFigure({.value = u"1 250 000 ₮"_s});
                      auto* tile = new KitAmountTile(u"drawer-keep"_s, u"Кассанд үлдээх"_s);
                      tile->setText(u"200 000"_s);
                      tile->whenPressed([] {});
                      keep->setTrailing(tile);
                      auto* price = new KitListHero(u"price"_s, u"Борлуулах үнэ"_s);
                      price->setFigure({.value = u"4 500 ₮"_s});
                      auto* field =
                          new AmountField(u"item-price"_s, {.suffix = u"₮"_s}, AmountField::Size::large);
                      field->setOnAccent(true);
                      field->setAmount(Tugriks(4500));
                      // 200 units become 160 pixels for the field; the hero around it is sized on
                      // its own, to 512 pixels from 640 units.
                      price->setTrailing(wide(field, 200));
                      return sheet({{u"Wide"_s, line({wide(total, 720), wide(facts, 760)}, 20)},
                                    {u"Narrow, compact"_s, line({wide(narrow, 360), wide(compact, 420)}, 20)},
                                    {u"With an amount"_s, line({wide(keep, 640), wide(price, 640)}, 20)}});
                  }};

// Makes a banner 368 pixels wide (460 units), whatever the text length, so a long message has to
// fit the same width as a short one. The action button appears only when hasAction is set, and its
// handler does nothing.
QWidget* banner(const QString& text, NoticeTone tone, bool hasAction = false) {
    auto* banner = new KitMessageBanner(u"banner"_s, text, tone);
    if (hasAction) banner->setAction(u"do"_s, u"Өдөр хаах"_s, [] {});
    return wide(banner, 460);
}

const Page messages{
    "messages", [] {
        using enum NoticeTone;
        auto* bar = new PercentBar;
        bar->setShare(0.62);
        // Gets no setShare call, so it shows the bar as it is before a share is known, next to the
        // one at 0.62.
        auto* none = new PercentBar;
        std::vector<QWidget*> badges, pills;
        const std::vector<std::pair<NoticeTone, QString>> tones{{plain, u"Идэвхгүй"_s},
                                                                {good, u"Идэвхтэй"_s},
                                                                {care, u"Цаг зөрүүтэй"_s},
                                                                {problem, u"Кодгүй"_s},
                                                                {news, u"Шинэ хувилбар"_s}};
        // One list of tones feeds both rows, so a badge and a pill of the same tone carry the same
        // text and stand in the same order. A tone added to the list appears in both.
        for (const auto& [tone, text] : tones) {
            badges.push_back(kitBadge(text, tone));
            auto* pill = kitStatusPill(text, tone);
            pill->whenPressed([] {});
            pills.push_back(pill);
        }
        auto* toned = new RemovableChip(u"toned"_s, u"Сүү, цагаан идээ"_s, u"Мөр хасах"_s, [] {});
        toned->setColour(ColourKey(2));
        auto* member = new RemovableChip(u"member"_s, u"Болдбаатар"_s, u"Гишүүн хасах"_s, [] {});
        // The member chip gets a mark built from the same name as its text, while the chip before
        // it gets a colour key instead.
        member->setMark({.name = u"Болдбаатар"_s, .size = 28});
        auto* add = addChip(u"add"_s, u"Шошго нэмэх"_s);
        add->whenPressed([] {});
        return sheet(
            {{u"Banners"_s, line({banner(u"Өмнөх өдрөө хаана уу"_s, problem, true),
                                  banner(u"Өчигдрийн өдөр хаагдаагүй"_s, care)},
                                 20)},
             {{},
              line(
                  {banner(u"Бараа санд олдлоо"_s, good),
                   banner(u"Энэ хугацаанд борлуулалт бүртгэгдээгүй тул тайлан хоосон байна."_s, plain, true)},
                  20)},
             {u"Badges, pills, chips"_s, line(badges)},
             {{}, line(pills)},
             {{},
              line({toned, member, new RemovableChip(u"chip"_s, u"Б-2026/03-118"_s, u"Мөр хасах"_s, [] {}),
                    add})},
             {u"Progress"_s,
              line({wide(bar, 240), wide(none, 120), new KitBusyIndicator, new KitBusyIndicator(24)}, 20)}});
    }};

const Page empty{"empty", [] {
                     auto* button = new KitButton(u"add"_s, u"Бараа нэмэх"_s);
                     button->whenPressed([] {});
                     auto* state =
                         new KitEmptyState(u"empty"_s,
                                           {u"Бүтээгдэхүүн бүртгэгдээгүй байна."_s,
                                            u"Эхний бараагаа нэмэх эсвэл бэлэн жагсаалтаас сонгоно уу."_s,
                                            KitIconName::product},
                                           button);
                     // The first state is given room to spread with a minimum of 440, while the
                     // second is held at exactly 180 and has a title alone, which shows the short
                     // form.
                     state->setMinimumHeight(440);
                     auto* low = new KitEmptyState(u"low"_s, {u"Хайлтад тохирох бүртгэл олдсонгүй."_s});
                     low->setFixedHeight(180);
                     auto* all = column();
                     all->insets(24).gap(20).add(state).add(low);
                     return holder(all);
                 }};

const Page figures{
    "figures", [] {
        // Shared by two strips, one 640 and one 272 pixels wide, so any difference between them
        // comes from the width and not from the data.
        const std::vector<FactRow> counted{{u"Тоолсон"_s, u"184 / 240"_s, KitIconName::check},
                                           {u"Дутсан"_s, u"-12"_s, KitIconName::minus},
                                           {u"Илүүдсэн"_s, u"3"_s, KitIconName::plus}};
        auto* strip = new FigureStrip(u"strip"_s);
        strip->setFigures(counted);
        auto* narrow = new FigureStrip(u"narrow"_s);
        narrow->setFigures(counted);
        auto* balanced = new BalanceCard(u"ok"_s);
        balanced->setBalance({true, u"Зөрүүгүй"_s, u"0 ₮"_s, {u"Тоолсон мөнгө таарч байна"_s}});
        // The underscore is needed because short is a C++ keyword. The amounts agree: 245 000
        // counted against 250 000 expected gives -5 000.
        auto* short_ = new BalanceCard(u"short"_s);
        short_->setBalance(
            {false, u"Дутсан"_s, u"-5 000 ₮"_s, {u"Байх ёстой 250 000 ₮"_s, u"Тоолсон 245 000 ₮"_s}});
        auto* presets = new PresetTiles(u"presets"_s, 4);
        presets->setTiles(
            {{u"a"_s, u"50 000"_s}, {u"b"_s, u"100 000"_s}, {u"c"_s, u"150 000"_s}, {u"d"_s, u"200 000"_s}});
        std::vector<QWidget*> items;
        // Pairs a name with a height in design units. Long names meet both tall and low tiles, and
        // the last, 76 units, comes to 60.8 and rounds to 61 pixels.
        const std::vector<std::pair<QString, int>> sizes{{u"Сүү 1 л"_s, 160},
                                                         {u"Үзэмтэй талх, гэрийн аргаар хийсэн"_s, 160},
                                                         {u"Өглөөний цайны багц"_s, 140},
                                                         {u"Алкохолгүй коктейль, томоор"_s, 110},
                                                         {u"Ус"_s, 76}};
        for (const auto& [name, height] : sizes) {
            // The colour key is made from the name, so a renamed product may get another colour.
            auto* tile = new PaintedTile({name, u"12 500 ₮"_s, ColourKey(name)});
            tile->setFixedHeight(qRound(height * 0.8));
            items.push_back(wide(tile, 150));
        }
        return sheet({{u"Key figures"_s, line({wide(strip, 800), wide(narrow, 340)}, 20)},
                      {u"Cash balance, presets"_s,
                       line({wide(balanced, 420), wide(short_, 460), wide(presets, 440)}, 20)},
                      {u"Products"_s, line(items)}});
    }};

const Page codes{
    "codes", [] {
        auto* qr = new QrCodeBox(u"qr"_s, 184);
        qr->setText(u"https://zeq.mn/count/7F3A-22"_s);
        auto* card = new BarcodeCard(u"code"_s, u"Үндсэн баркод"_s, u"Баркод алга."_s);
        card->setCode(u"590123412345"_s);
        auto* text = new BarcodeCard(u"text"_s, u"Үндсэн баркод"_s, u"Баркод алга."_s);
        // Letters and a hyphen, in contrast to the twelve digits of the card before it.
        text->setCode(u"ZEQ-18"_s);
        // No setCode call follows, so this card stays without a code and has its last text, the
        // no-barcode message, to fall back on.
        auto* none = new BarcodeCard(u"none"_s, u"Үндсэн баркод"_s, u"Баркод алга."_s);
        auto* chosen = new ColorDot(QColor(0x2B7759));
        // Selected by hand, so a chosen dot can be compared with the plain one beside it.
        chosen->setSelected(true);
        return sheet(
            {{u"Codes"_s, line({qr, card, text, none}, 20)},
             {u"Paper, guides, colours"_s,
              line({paperPreview(
                        wide(paragraph(u"ЦАЙНЫ ГАЗАР\nНийт 12 500 ₮"_s, {.colour = QColor(Qt::black)}), 200)),
                    new DimensionGuide(u"h"_s, Qt::Vertical, 160, u"40 мм"_s),
                    new DimensionGuide(u"w"_s, Qt::Horizontal, 240, u"60 мм"_s),
                    new ColorDot(QColor(0xE9A23B)), chosen},
                   20)}});
    }};

}  // namespace

}  // namespace zeq::gallery

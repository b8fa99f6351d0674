/*
 * One gallery page shows how Label draws text: bold at falling sizes, figures in columns, and
 * lines too long for their place. The lambda builds three groups and hands them to sheet under
 * their titles.
 */
#include "app/core/literals.h"
#include "app/kit/gallery/page.h"

namespace zeq::gallery {

static const Page page{
    "text", [] {
        auto* sizes = column();
        for (const int size : {32, 24, 20, 16, 14, 13, 11}) {
            sizes->add(new Label(u"Өргөө Үнэ 1 234 567 ₮ — "_s + QString::number(size),
                                 {.size = size, .weight = TextWeight::bold}));
        }
        // Same digit count, right-aligned: with tabular figures the ones take as much width as the
        // eights, so the digits stand in columns. Proportional figures would make the lines differ
        // in width.
        auto* figures = column();
        for (const QString& text : {u"1 111 111 ₮"_s, u"8 888 888 ₮"_s, u"1 010 101 ₮"_s}) {
            figures->add(new Label(text, {.size = 16, .tabular = true},
                                   {.alignment = Qt::AlignRight | Qt::AlignVCenter}));
        }
        auto* card = new KitCard;
        card->setLayout(
            &column()
                 ->insets(16)
                 .gap(8)
                 .add(new Label(u"Энэ нэг мөрөнд багтахгүй урт нэртэй бүтээгдэхүүний нэр энд таслагдана"_s,
                                {.size = 16, .weight = TextWeight::bold}))
                 .add(new Label(u"Энэ нэг мөрөнд багтахгүй урт нэртэй бүтээгдэхүүн багасаж багтана"_s,
                                {.size = 16, .weight = TextWeight::bold}, {.fit = TextFit::shrink}))
                 .add(new Label(u"Энэ нэг мөрөнд багтахгүй урт нэртэй бүтээгдэхүүн бүдгэрч дуусна"_s,
                                {.size = 16, .weight = TextWeight::bold}, {.fit = TextFit::fade}))
                 .add(paragraph(
                     u"Хэд хэдэн мөр эзлэх тайлбар. Ө, Ү, ₮ үсгүүд дээд доод ирмэгээрээ таслагдах ёсгүй. Мөр хоорондын зай тэгш, уншихад амар байна."_s,
                     {.colour = &AppColors::mutedText})));
        // The cap makes the long lines meet an edge. Without it the card could grow to fit them,
        // and the default, shrink and fade labels would look alike.
        card->setMaximumWidth(360);
        return sheet(
            {{u"Sizes"_s, sizes}, {u"Figures"_s, line({holder(figures)})}, {u"Fit"_s, line({card})}});
    }};

}  // namespace zeq::gallery

/*
 * Keeps the list of pages and lays out their contents. A Page adds its own address to the list
 * when constructed, so it must live as long as the list is read. The gallery's pages are statics,
 * made before main creates the QApplication that widgets need, so they hold a function that makes
 * the widget and not the widget.
 */
#include "app/kit/gallery/page.h"

#include "app/core/literals.h"
#include "app/kit/entrance.h"
#include "app/kit/kit_button.h"

namespace zeq::gallery {

Page::Page(const char* name, std::function<QWidget*()> make) : name(name), make(std::move(make)) {
    pages().push_back(this);
}

// Made at the first call, so a Page in any file can register whichever file is initialised first.
std::vector<const Page*>& pages() {
    static std::vector<const Page*> all;
    return all;
}

QWidget* sheet(const std::vector<Section>& sections) {
    auto* all = column();
    all->insets(24).gap(12);
    for (const Section& section : sections) {
        if (!section.title.isEmpty()) {
            all->add(new Label(section.title,
                               {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted}));
        }
        all->add(section.content).space(8);
    }
    all->stretch();
    return holder(all);
}

QLayout* line(const std::vector<QWidget*>& members, double gap) {
    auto* all = row();
    all->gap(gap);
    for (QWidget* member : members)
        all->add(member, 0, Qt::AlignTop);
    all->stretch();
    return all;
}

QWidget* opener(const QString& text, std::function<Task<>(QWidget*)> open) {
    auto* button = new KitButton(u"open"_s, text);
    button->whenPressed([button, open = std::move(open)] { return open(button); });
    whenFirstShown(button, [button] {
        // Queued, so the overlay opens in a later turn of the event loop and not inside the
        // showing itself. With the button as context, the call is dropped if the button is deleted
        // first.
        QMetaObject::invokeMethod(
            button, [button] { button->press(); }, Qt::QueuedConnection);
    });
    return sheet({{{}, line({button})}});
}

}  // namespace zeq::gallery

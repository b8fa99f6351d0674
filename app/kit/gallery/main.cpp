// Shows the kit's controls: live in a window, or as a picture.
//   kit_gallery [--page NAME] [--theme light|dark] [--size WxH] [--text-scale N] [--shot FILE]
#include <QApplication>
#include <QCommandLineParser>
#include <QTextStream>
#include <QThread>

#include "app/core/literals.h"
#include "app/kit/gallery/page.h"
#include "app/kit/kit_button.h"
#include "app/kit/motion.h"
#include "app/kit/popup_list.h"
#include "app/kit/scroll_box.h"
#include "app/kit/stage.h"

using namespace zeq;

namespace {

/// Page names at the left, the page beside them.
class Browser : public QWidget {
  public:
    // Builds the list of names, the theme button and the place for a page, then shows the page
    // asked for. A name that matches none leaves the place empty until a row is chosen, while a
    // picture run ends with an error instead.
    Browser(Theme& theme, const QString& page) {
        auto* names = new PopupList;
        std::vector<PopupRow> rows;
        for (const auto* each : gallery::pages())
            rows.push_back({.key = QString::fromLatin1(each->name), .text = QString::fromLatin1(each->name)});
        names->setRows(rows);
        // The index is a position in pages(), as the rows were added in that order. main sorts
        // pages() before it makes a Browser; a sort afterwards would make rows open the wrong
        // pages.
        names->whenChosen([this](int index) { show(*gallery::pages()[static_cast<size_t>(index)]); });
        auto* dark = new KitButton(u"theme"_s, u"Light / dark"_s, KitButtonTone::tonal);
        dark->whenPressed([&theme] {
            theme.choose(theme.choice() == ThemeModeChoice::dark ? ThemeModeChoice::light
                                                                 : ThemeModeChoice::dark);
        });
        auto* side = column();
        side->insets(12).gap(12).add(new ScrollBox(names), 1).add(dark);
        // place_ must be set before the loop below, because show() reads its layout.
        row(this)->add(side).add(place_ = holder(column()), 1);
        for (const auto* each : gallery::pages()) {
            if (QString::fromLatin1(each->name) == page) show(*each);
        }
    }

  private:
    void show(const gallery::Page& page) {
        // The old page goes first, so place_ holds one page at a time. On the first call shown_ is
        // null and the delete does nothing.
        delete shown_;
        shown_ = new ScrollBox(page.make());
        static_cast<Box*>(place_->layout())->add(shown_, 1);
    }
    QWidget* place_;
    QPointer<QWidget> shown_;
};

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    QCommandLineParser options;
    options.addHelpOption();
    options.addOptions({{u"page"_s, u"The page to show."_s, u"name"_s, u"buttons"_s},
                        {u"theme"_s, u"light or dark"_s, u"theme"_s, u"light"_s},
                        {u"size"_s, u"The window's size in pixels."_s, u"WxH"_s, u"1280x800"_s},
                        {u"text-scale"_s, u"1 to 3"_s, u"scale"_s, u"1"_s},
                        {u"shot"_s, u"Write a picture and end."_s, u"file"_s},
                        {u"list"_s, u"Print the pages' names."_s}});
    options.process(application);
    // Pages register while statics are initialised, an order that C++ leaves open between files.
    // Sorting by name makes the list steady, and string_view compares the letters instead of the
    // pointers.
    std::ranges::sort(gallery::pages(), {}, [](const auto* page) { return std::string_view(page->name); });
    if (options.isSet(u"list"_s)) {
        for (const auto* page : gallery::pages())
            QTextStream(stdout) << page->name << '\n';
        return 0;
    }

    Theme theme(options.value(u"theme"_s) == u"dark" ? ThemeModeChoice::dark : ThemeModeChoice::light);
    Stage stage(theme);
    // 1280x800 gives 1280 and 800. A missing or unreadable part becomes 0.
    const QStringList size = options.value(u"size"_s).split(u'x');
    stage.resize(size.value(0).toInt(), size.value(1).toInt());
    stage.setTextScale(options.value(u"text-scale"_s).toDouble());
    const QString name = options.value(u"page"_s);
    if (!options.isSet(u"shot"_s)) {
        stage.setContent(new Browser(theme, name));
        stage.show();
        return QApplication::exec();
    }

    const auto page = std::ranges::find(gallery::pages(), name,
                                        [](const auto* each) { return QString::fromLatin1(each->name); });
    if (page == gallery::pages().end()) {
        QTextStream(stderr) << "There is no page " << name << ".\n";
        return 1;
    }
    // Animations go off before the page is made, so that none is caught halfway in the picture.
    setMotionPreferences({.animationsDisabled = true});
    stage.setContent(new ScrollBox((*page)->make()));
    stage.show();
    // Suggestions wait for a pause.
    for (int turn = 0; turn < 20; ++turn) {
        // exec() isn't run on this path, so the page's queued calls and timers run here. Twenty
        // turns of 4 ms give them at least 80 ms.
        QApplication::processEvents();
        QThread::msleep(4);
    }
    return stage.grab().save(options.value(u"shot"_s)) ? 0 : 1;
}

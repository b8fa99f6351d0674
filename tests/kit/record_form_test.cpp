/*
 * Drives a form for one guest the way a person would, through keys, presses and typed text, while
 * the list behind it can change at another till. The fixture opens the form before each test in a
 * flow of its own; the form follows the list, and its save writes back into the same list, which
 * the expectations read. A save can be held up halfway, so tests can act while it waits. Two tests
 * leave the form aside and check directly how edits combine with a record that changes underneath
 * them.
 */
#include "app/kit/forms/record_form.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

#include "tests/kit/shown_stage.h"

namespace zeq {
namespace {

struct Guest {
    QString id;
    QString name;
    QString phone;
    bool operator==(const Guest&) const = default;
};

class GuestForm : public FormOf<Guest> {
  public:
    // The list must already hold a guest, as front() of an empty vector is undefined.
    GuestForm(Observable<std::vector<Guest>>& guests, std::function<void()> close)
        : FormOf({.key = u"guest"_s}, presentIn(guests, guests->front()), std::move(close)), guests_(guests) {
        body()
            .add(textField(u"guest-name"_s, u"Нэр"_s, &Guest::name, 20))
            .add(textField(u"guest-phone"_s, u"Утас"_s, &Guest::phone, 20));
        setSave([this] { return saveSlowly(); });
        follow(guests);
    }

    /// Storing takes until this is given.
    std::optional<Pending<Done>> stored;

  private:
    // The record is copied before the wait, so what is typed during it doesn't reach the list with
    // this save. An empty name is refused before anything is awaited or stored, and the refusal
    // carries the key of the name's field.
    Task<std::optional<Refusal>> saveSlowly() {
        const Guest wanted = record();
        if (wanted.name.isEmpty()) co_return Refusal{u"Нэр алга"_s, u"guest-name"_s};
        if (stored) co_await *stored;
        // Replaces the whole list, which fits only because the tests keep a single guest in it.
        guests_.set({wanted});
        co_return std::nullopt;
    }
    Observable<std::vector<Guest>>& guests_;
};

class RecordFormTest : public testing::Test {
  protected:
    // Members are destroyed in reverse order, so the list outlives the window and the flows, and
    // with them the form that holds a reference to it.
    Observable<std::vector<Guest>> guests{{{u"1"_s, u"Бат"_s, u"99"_s}}};
    QWidget* page = new QWidget;
    ShownStage window{page};
    Flows flows;

    // The form made last; running SetUp() again puts a new one here.
    GuestForm* form = nullptr;

    void SetUp() override {
        const auto make = [this](std::function<void()> close) {
            return form = new GuestForm(guests, std::move(close));
        };
        flows.start(open(page, make));
        settle();
    }
    // Takes the maker by value, so the coroutine keeps its own copy: the lambda in SetUp() is gone
    // once that returns.
    static Task<> open(const QWidget* page, std::function<RecordForm*(std::function<void()>)> make) {
        co_await showRecordForm(page, {.key = u"guest"_s, .title = u"Зочин"_s}, std::move(make));
    }
    // Marks the old text first, so the new text replaces it instead of joining it. The key has to
    // name a KitTextField, else the cast gives null.
    void type(const QString& key, const QString& text) {
        auto* field = dynamic_cast<KitTextField*>(window.spot(key).widget);
        field->input()->selectAll();
        typeInto(field, text);
    }
    bool isOpen() { return bool(window.spot(u"guest-save"_s)); }
};

// The name is edited here and the phone there, from 99 to 88. The untouched field shows 88, and
// saving must keep it: writing back the record as it was on opening would restore 99.
TEST_F(RecordFormTest, SavesOnlyWhatThePersonChanged) {
    type(u"guest-name"_s, u"Баяр"_s);
    // Meanwhile, at another till.
    guests.set({{u"1"_s, u"Бат"_s, u"88"_s}});
    settle();
    EXPECT_EQ(dynamic_cast<KitTextField*>(window.spot(u"guest-phone"_s).widget)->text(), u"88"_s);
    window.press(u"guest-save"_s);
    EXPECT_EQ(guests->front(), (Guest{u"1"_s, u"Баяр"_s, u"88"_s}));
}

TEST_F(RecordFormTest, IsFilledInAndSavedWithoutAMouse) {
    window.spot(u"guest-name"_s).focus();
    type(u"guest-name"_s, u"Баяр"_s);
    window.key(Qt::Key_Return);
    type(u"guest-phone"_s, u"77"_s);
    // The first Return only led on to the phone field; nothing is stored before the second.
    EXPECT_EQ(guests->front().phone, u"99"_s);
    window.key(Qt::Key_Return);
    EXPECT_EQ(guests->front(), (Guest{u"1"_s, u"Баяр"_s, u"77"_s}));
    window.key(Qt::Key_Escape);
    EXPECT_FALSE(isOpen()) << "there is nothing to ask about";
}

TEST_F(RecordFormTest, KeepsWhatIsTypedWhileItIsBeingStored) {
    type(u"guest-name"_s, u"Баяр"_s);
    // Has to stand before the press, since a save that finds this empty doesn't wait.
    form->stored.emplace();
    window.press(u"guest-save"_s);
    type(u"guest-phone"_s, u"77"_s);
    form->stored->give({});
    settle();
    EXPECT_EQ(guests->front(), (Guest{u"1"_s, u"Баяр"_s, u"99"_s}));
    EXPECT_EQ(dynamic_cast<KitTextField*>(window.spot(u"guest-phone"_s).widget)->text(), u"77"_s);
    window.key(Qt::Key_Escape);
    EXPECT_TRUE(window.spot(u"question-no"_s)) << "the phone number isn't stored";
}

// Against a and b, the first edit means: b out, mine in. Applied to a, b, theirs it gives a,
// theirs, mine. The same list set again, now that theirs is present, means that theirs goes out as
// well.
TEST_F(RecordFormTest, WhatAColleaguePutIntoAListCanBeTakenOut) {
    struct Tagged {
        QStringList tags;
    } present{{u"a"_s, u"b"_s}};
    RecordEdits<Tagged> edits([&] { return present; });
    edits.set(&Tagged::tags, {u"a"_s, u"mine"_s});
    present.tags << u"theirs"_s;
    EXPECT_EQ(edits.value().tags, (QStringList{u"a"_s, u"theirs"_s, u"mine"_s}));
    edits.set(&Tagged::tags, {u"a"_s, u"mine"_s});
    EXPECT_EQ(edits.value().tags, (QStringList{u"a"_s, u"mine"_s}));
}

// An edit counts only while it differs from the present record, so it vanishes once the
// colleague's phone is 77 too.
TEST_F(RecordFormTest, WhatAColleagueStoredAlikeIsNoChange) {
    Guest present{u"1"_s, u"Бат"_s, u"99"_s};
    RecordEdits<Guest> edits([&] { return present; });
    edits.set(&Guest::phone, u"77"_s);
    EXPECT_FALSE(edits.isEmpty());
    present.phone = u"77"_s;
    EXPECT_TRUE(edits.isEmpty());
}

TEST_F(RecordFormTest, AsksBeforeItThrowsAwayWhatWasTyped) {
    type(u"guest-phone"_s, u"99"_s);
    window.key(Qt::Key_Escape);
    EXPECT_FALSE(isOpen()) << "nothing is different";
    // The Escape closed the form, so it is opened afresh for the second half.
    SetUp();
    type(u"guest-phone"_s, u"77"_s);
    window.key(Qt::Key_Escape);
    window.press(u"question-no"_s);
    EXPECT_TRUE(isOpen());
    window.press(u"inspector-close"_s);
    window.press(u"question-yes"_s);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(guests->front().phone, u"99"_s);
}

TEST_F(RecordFormTest, TakesItsRefusalAlongWhenItCloses) {
    NoticeQueue& notices = window.stage.layer().notices();
    notices.show(u"Хэвлэсэнгүй"_s, {.isError = true});
    window.spot(u"guest-name"_s).focus();
    // Empties the name, which makes the save refuse and add a second notice.
    window.key(Qt::Key_A, Qt::ControlModifier);
    window.key(Qt::Key_Backspace);
    window.press(u"guest-save"_s);
    EXPECT_EQ(notices->size(), 2u);
    window.key(Qt::Key_Escape);
    window.press(u"question-yes"_s);
    // Only the form's own notice goes with it. Stops here on a wrong count, as front() needs an
    // entry.
    ASSERT_EQ(notices->size(), 1u) << "the printer's failure is another matter";
    EXPECT_EQ(notices->front().text, u"Хэвлэсэнгүй"_s);
}

}  // namespace
}  // namespace zeq

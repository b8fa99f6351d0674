/*
 * Plays random working hours at two tills against one server and compares the books afterwards.
 * Each step picks a till, lets it edit, register, remove or look up a member, and may then cut its
 * line, restart it or let time pass. Accepted changes are noted by place and till. After each hour
 * sendAll() works off what is pending, and check() holds the tills to the server and the server to
 * the notes. The notes then start afresh, but the removed ids stay.
 */
#include <gtest/gtest.h>

#include "app/database/database.h"
#include "app/members/member_lookup.h"
#include "app/members/members_module.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two people keep the members' book at two tills all day, whether there is a line or not: who has which
/// number and level, and may owe how much. In the night both tills have to say what the server says, and
/// nothing that only one of them changed may be undone.
class MembersBook : public testing::Test {
  protected:
    /// A member's id and what of them: a field of their record, or of what they may owe.
    using Place = std::pair<QString, std::string>;

    // The order matters: the extra terms are in the book before the tills first synchronise, and
    // truth_ is read last, as what the first check() compares unchanged places with.
    MembersBook() {
        // The owner has given some of them more than their level does.
        for (const char16_t* id : {u"member-2", u"member-3", u"member-4"}) {
            Json terms = *business_.book().find(balance_, sampleId(QString::fromUtf16(id)));
            terms.update({{"loan_enabled", true}, {"credit_limit_minor", 123'000}});
            business_.book().put(balance_, sampleId(QString::fromUtf16(id)), terms);
        }
        for (const auto& till : business_.tills())
            signIn(*till);
        business_.synchronise();
        truth_ = atServer();
    }
    // Finishes the read before returning, because work() and shownAt() dereference the profiles at
    // once. A restarted till has to come through here again.
    void signIn(PlayedTill& till) {
        till.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
        business_.finish(till->members().members().read());
    }

    // Gives 0 to count - 1, fit for an index, so count must not be zero.
    quint32 oneOf(size_t count) { return random_.bounded(quint32(count)); }
    // Names, phones and limits all draw on the same counter, so no two made-up values are alike
    // and one found at the server can be traced to a single change.
    QString next(const char16_t* what) { return QString::fromUtf16(what) + QString::number(++stamp_); }
    static bool hasGoodLine(PlayedTill& till) {
        return till.line().state == PlayedLine::up && till.line().breaks == 0;
    }
    // A later change at the same till replaces the earlier one; changes at both tills stand side
    // by side. After A, B at one till and C at the other, B and C remain, and check() accepts
    // either.
    void note(const PlayedTill& till, const QString& id, const char* field, Json value) {
        words_[{id, field}][till.number()] = std::move(value);
    }

    // Null stands for a field or terms the server doesn't have. The keys have to be those of
    // shownAt(), as check() looks one map's places up in the other.
    std::map<Place, Json> atServer() {
        std::map<Place, Json> all;
        for (const auto& [id, member] : business_.book().rows(u".customer"_s)) {
            for (const char* field : {"name", "phone", "email", "tier_id"})
                all[{id, field}] = member.value(field, Json());
            const Json* terms = business_.book().find(balance_, id);
            for (const char* field : {"loan_enabled", "credit_limit_minor"})
                all[{id, field}] = terms ? (*terms)[field] : Json();
        }
        return all;
    }
    static std::map<Place, Json> shownAt(PlayedTill& till) {
        std::map<Place, Json> all;
        for (const MemberProfile& member : *till->members().members().profiles()) {
            all[{member.id, "name"}] = member.name;
            all[{member.id, "phone"}] = member.phone;
            all[{member.id, "email"}] = member.email;
            all[{member.id, "tier_id"}] = member.tierId;
            all[{member.id, "loan_enabled"}] = member.loanEnabled;
            all[{member.id, "credit_limit_minor"}] = member.creditLimit.value;
        }
        return all;
    }

    // The draft is a full copy of what this till knows, with at most one field altered. The other
    // fields may be out of date by then, and check() notices if saving them undoes a colleague's
    // change.
    void change(PlayedTill& till, const MemberProfile& member) {
        MemberDraft draft{member.id, member.name, member.phone, member.email, member.tierId};
        const quint32 what = oneOf(4);
        if (what == 0) note(till, member.id, "name", draft.name = next(u"Гишүүн "));
        if (what == 1) note(till, member.id, "phone", draft.phone = QString::number(95'000'000 + ++stamp_));
        if (what == 2) note(till, member.id, "email", draft.email = next(u"member"));
        // Somebody without a level isn't given one here, and work() lends only to those without,
        // so a level's terms and terms set by hand don't meet in one member.
        if (what == 3 && member.tierId) {
            const std::vector<MemberTier> levels = *till->members().tiers();
            draft.tierId = levels[oneOf(levels.size())].id;
            // Drawing the same level again is not a change. If it were noted, check() would expect
            // the level's own terms even where the owner had given more.
            if (draft.tierId != member.tierId) note(till, member.id, "tier_id", *draft.tierId);
        }
        EXPECT_EQ(till->members().editing().save(draft, true), std::nullopt);
    }
    void lend(PlayedTill& till, const QString& id) {
        const bool isAllowed = oneOf(3) > 0;
        const Tugriks limit(++stamp_ * 1000);
        // Unlike the save in change(), this one is waited for and may be refused: the line may be
        // bad or the member gone. Refused terms are not noted, so they can't count as a last word.
        const auto refusal =
            business_.finish(till->members().editing().saveCreditTerms(id, isAllowed, limit));
        if (refusal) {
            EXPECT_TRUE(!hasGoodLine(till) || removed_.contains(id)) << refusal->text.toStdString();
            return;
        }
        note(till, id, "loan_enabled", isAllowed);
        note(till, id, "credit_limit_minor", limit.value);
    }
    /// Somebody new buys on credit in the same minute.
    void registerNew(PlayedTill& till) {
        const MemberDraft draft{
            .name = next(u"Шинэ "), .phone = QString::number(95'000'000 + ++stamp_), .consentAt = now()};
        QString id;
        // The save fills in the id, which the notes and lend() need.
        EXPECT_EQ(till->members().editing().save(draft, false, &id), std::nullopt);
        note(till, id, "name", draft.name);
        note(till, id, "phone", draft.phone);
        if (oneOf(2)) lend(till, id);
    }
    QString phoneOf(const QString& id) {
        const Json* member = business_.book().find(u".customer"_s, id);
        return member ? member->value("phone", QString()) : QString();
    }
    // Asks by the phone the server has now. That phone is read again after the answer, and if it
    // has changed in between, the answer proves nothing.
    void look(PlayedTill& till, const QString& id) {
        const FindMembersByPhoneCommand command{{}, phoneOf(id)};
        if (!hasGoodLine(till) || command.phone.isEmpty()) return;
        const auto found = business_.finish(till->host().carryOut(command));
        // The other one may have changed it meanwhile.
        if (phoneOf(id) == command.phone)
            EXPECT_NE(std::ranges::find(found, id, &FoundMember::id), found.end());
    }

    void work(PlayedTill& till) {
        const Members all = *till->members().members().profiles();
        // Keeps the list from running empty, which oneOf() couldn't draw from.
        if (all.size() < 5) return registerNew(till);
        const MemberProfile& member = all[oneOf(all.size())];
        // Of twenty draws one registers, one removes, four look up and four lend; the other ten
        // change. For a member with a level the four for lending are changes too, which makes
        // fourteen.
        const quint32 what = oneOf(20);
        if (what == 0) return registerNew(till);
        if (what == 1) {
            EXPECT_EQ(till->members().editing().remove(member.id), std::nullopt);
            removed_.insert(member.id);
        } else if (what < 6) {
            look(till, member.id);
        } else if (what < 10 && !member.tierId) {
            lend(till, member.id);
        } else {
            change(till, member);
        }
    }
    // Of thirty draws four switch the line, two start or end its breaks, one restarts the till,
    // seven let 1 to 40 seconds pass, and sixteen do nothing.
    void happen(PlayedTill& till) {
        const quint32 what = oneOf(30);
        PlayedLine& line = till.line();
        if (what < 4) {
            line.state = line.state == PlayedLine::up ? PlayedLine::down : PlayedLine::up;
        } else if (what < 6) {
            line.breaks = line.breaks ? 0 : 30;
        } else if (what < 7) {
            till.restart();
            signIn(till);
        } else if (what < 14) {
            business_.pass(std::chrono::seconds(1 + oneOf(40)));
        }
    }

    // Repeats because a decision on a refusal can set further work going. The limit keeps a till
    // that never finishes from hanging the test: reaching the twentieth round fails, even if
    // nothing is pending by then.
    void sendAll() {
        const auto hasWork = [](const auto& till) { return till->till().sync().summary()->pending > 0; };
        int rounds = 0;
        do {
            business_.synchronise();
            // What waits for somebody's decision on a refusal goes on.
            for (const auto& till : business_.tills())
                decide(*till);
        } while (++rounds < 20 && std::ranges::any_of(business_.tills(), hasWork));
        EXPECT_LT(rounds, 20);
        // What went last the other one has yet to hear.
        business_.synchronise();
    }
    /// Only who changes somebody that is gone is refused.
    void decide(PlayedTill& till) {
        for (const RefusedOperation& refused : readRefusals(till.database())) {
            const QString payload = refused.record.payload;
            const auto names = [&](const QString& id) { return payload.contains(id); };
            // The refused payload has to name somebody removed at either till; any other refusal
            // is a failure.
            EXPECT_TRUE(std::ranges::any_of(removed_, names))
                << refused.record.reasonCode.value_or(QString()).toStdString() << payload.toStdString();
            till->sync().putAside({refused.record.operationId});
        }
    }
    void check() {
        std::map<Place, Json> truth = atServer();
        for (const auto& till : business_.tills()) {
            business_.finish(till->till().members().members().read());
            const auto shown = shownAt(*till);
            // The loop below goes only over what the till shows, so a member it lacks would show
            // up in the size alone.
            EXPECT_EQ(shown.size(), truth.size()) << "till " << till->number();
            for (const auto& [place, value] : shown)
                EXPECT_EQ(value, truth[place]) << place.first.toStdString() << ' ' << place.second;
        }
        for (const auto& [place, value] : truth) {
            const auto& [id, field] = place;
            SCOPED_TRACE(id.toStdString() + ' ' + field);
            // Removal wins over any change the other till made to the same member, before or
            // after.
            EXPECT_FALSE(removed_.contains(id));
            const auto words = words_.find(place);
            const auto level = words_.find({id, "tier_id"});
            if (words != words_.end()) {
                // Which till's change reached the server last isn't tracked, so the last word of
                // either will do.
                EXPECT_TRUE(std::ranges::any_of(words->second,
                                                [&](const auto& word) { return word.second == value; }))
                    << value << " is nobody's last word";
            } else if (level == words_.end() || field == "name" || field == "phone" || field == "email") {
                // Somebody registered since the last check has no earlier value to compare, such
                // as the email that registerNew() leaves out.
                if (truth_.contains(place)) EXPECT_EQ(value, truth_[place]) << "nobody changed it";
            } else {
                // Takes the level the server ended up with, since both tills may have chosen one.
                // The level calls its limit loan_limit_minor, the member credit_limit_minor.
                const Json* terms =
                    business_.book().find(u"member_tier"_s, truth[{id, "tier_id"}].get<QString>());
                EXPECT_EQ(value, (*terms)[field == "loan_enabled" ? "loan_enabled" : "loan_limit_minor"])
                    << "a level brings its terms";
            }
        }
        truth_ = std::move(truth);
        words_.clear();
    }

    PlayedBusiness business_{startOfDay(QDate(2026, 5, 1)) + 9h, 2, 7};
    // Without the variable the seed is 0, so a plain run repeats the same day.
    QRandomGenerator random_{quint32(qEnvironmentVariableIntValue("ZEQ_EDITORS_SEED"))};
    const QString balance_ = u"customer_loan_balance"_s;
    int stamp_ = 0;
    std::map<Place, Json> truth_;
    /// Since the last night, by till.
    std::map<Place, std::map<int, Json>> words_;
    // Kept over the nights, because nobody removed may ever come back.
    std::set<QString> removed_;
};

TEST_F(MembersBook, SaysTheSameEverywhereInTheNight) {
    // At least two hours, so that one check() also starts from what an earlier one left. A failure
    // ends the run, as later hours would build on a wrong book.
    const int hours = std::max(2, qEnvironmentVariableIntValue("ZEQ_EDITORS_HOURS"));
    for (int hour = 1; hour <= hours && !HasFailure(); ++hour) {
        SCOPED_TRACE(hour);
        for (int step = 0; step < 100; ++step) {
            PlayedTill& till = *business_.tills()[oneOf(2)];
            work(till);
            happen(till);
        }
        sendAll();
        check();
    }
}

}  // namespace
}  // namespace zeq

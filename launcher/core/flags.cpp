#include "launcher/core/flags.h"

#include <QFileInfo>
#include <algorithm>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "platform/console.h"

namespace zeq {

namespace {

QString usage(const QString& program, const std::vector<Flag>& flags) {
    QString text = u"Usage of %1:\n"_s.arg(QFileInfo(program).completeBaseName());
    for (const Flag& flag : flags) {
        const auto* value = std::get_if<QString*>(&flag.value);
        text += u"  -%1%2\n    \t%3"_s.arg(flag.name, value ? u" text"_s : QString(), flag.help);
        if (value && !(*value)->isEmpty()) text += u" (default \"%1\")"_s.arg(**value);
        text += u'\n';
    }
    return text;
}

/// The complaint, or nothing.
QString take(const Flag& flag, std::optional<QString> given, const QStringList& arguments, qsizetype& at) {
    if (bool* const* on = std::get_if<bool*>(&flag.value)) {
        const QString value = given.value_or(u"true"_s).toLower();
        **on = value == u"true" || value == u"1";
        if (**on || value == u"false" || value == u"0") return {};
        return u"invalid boolean value %1 for -%2"_s.arg(quoted(*given), flag.name);
    }
    if (!given) {
        if (at == arguments.size()) return u"flag needs an argument: -%1"_s.arg(flag.name);
        given = arguments[at++];
    }
    *std::get<QString*>(flag.value) = *given;
    return {};
}

}  // namespace

std::optional<int> readFlags(const QStringList& arguments, const std::vector<Flag>& flags) {
    for (qsizetype at = 1; at < arguments.size();) {
        QString name = arguments[at++];
        if (!name.startsWith(u'-') || name == u"-" || name == u"--") break;
        name.remove(0, name.startsWith(u"--") ? 2 : 1);
        std::optional<QString> value;
        if (const auto cut = name.indexOf(u'='); cut > 0) {
            value = name.mid(cut + 1);
            name.truncate(cut);
        }
        const auto flag =
            std::find_if(flags.begin(), flags.end(), [&](const Flag& known) { return known.name == name; });
        if (flag == flags.end() && (name == u"h" || name == u"help")) {
            writeError(usage(arguments[0], flags));
            return 0;
        }
        const QString complaint = flag == flags.end() ? u"flag provided but not defined: -%1"_s.arg(name)
                                                      : take(*flag, value, arguments, at);
        if (complaint.isEmpty()) continue;
        writeError(complaint + u'\n' + usage(arguments[0], flags));
        return 2;
    }
    return {};
}

}  // namespace zeq

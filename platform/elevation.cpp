/*
 * Joins arguments into one command line, each in quotes of its own.
 */
#include "platform/elevation.h"

#include "app/core/literals.h"

namespace zeq {

QString quoteArgs(const QStringList& arguments) {
    QStringList quoted;
    for (QString argument : arguments) {
        argument.remove(u'"');
        while (argument.endsWith(u'\\'))
            argument.chop(1);
        quoted << u'"' + argument + u'"';
    }
    return quoted.join(u' ');
}

}  // namespace zeq

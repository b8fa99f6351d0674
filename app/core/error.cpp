/*
 * Describes exceptions as text and passes those that nobody awaits to one replaceable reporter,
 * shared by the whole program.
 */
#include "app/core/error.h"

#include <cxxabi.h>

#include <QDebug>
#include <memory>

#include "app/core/literals.h"
#include "app/core/redaction.h"

namespace zeq {

namespace {

void writeToLog(std::exception_ptr error, const QString& attempt) {
    // Redaction comes last, over the attempt and the description together.
    qWarning().noquote() << redacted(attempt + u": "_s + describe(error));
}

FailureReporter reporter = writeToLog;

}  // namespace

QString typeName(std::type_index type) {
    int status = 0;
    // __cxa_demangle allocates with malloc, so the name must go back through free. When it fails,
    // the raw name serves.
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    const QString text = QString::fromUtf8(status == 0 ? name.get() : type.name());
    return text.mid(text.lastIndexOf(u':') + 1);
}

// The message is built beforehand because what() can't throw and returns a pointer into it. It
// reads the members, as the parameters have been moved from.
Failure::Failure(FailureKind kind, QString attempt, QString text)
    : kind_(kind),
      attempt_(std::move(attempt)),
      text_(std::move(text)),
      what_((attempt_.isEmpty() ? text_ : attempt_ + u": "_s + text_).toUtf8()) {}

QString Failure::typeName() const {
    return zeq::typeName(typeid(*this));
}

QString describe(std::exception_ptr error) {
    try {
        if (error) std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return QString::fromUtf8(known.what());
    } catch (...) {
        return QStringLiteral("unknown error");
    }
    return {};
}

QString typeNameOf(std::exception_ptr error) {
    try {
        // Failure must be caught before its base class, or a name of its own from an overridden
        // typeName would be lost.
        if (error) std::rethrow_exception(error);
    } catch (const Failure& failure) {
        return failure.typeName();
    } catch (const std::exception& known) {
        return typeName(typeid(known));
    } catch (...) {
        return QStringLiteral("unknown");
    }
    return {};
}

void setFailureReporter(FailureReporter newReporter) {
    // Null brings back the log.
    reporter = newReporter ? newReporter : writeToLog;
}

void reportFailure(std::exception_ptr error, const QString& attempt) {
    reporter(error, attempt);
}

}  // namespace zeq

#pragma once

#include <QString>
#include <exception>
#include <typeindex>

namespace zeq {

/// A person's way is barred, with the sentence to show and the field that it belongs to (empty: none).
struct Refusal {
    QString text;
    QString field;
    bool operator==(const Refusal&) const = default;
};

/// `person`: it takes somebody who is signed in.
enum class FailureKind { argument, state, host, database, file, format, network, service, device, person };

/// What ended an attempt. `text` is for logs and reports; screens show a sentence of their own.
class Failure : public std::exception {
  public:
    Failure(FailureKind kind, QString attempt, QString text);

    FailureKind kind() const { return kind_; }
    /// What was being done: "open the database".
    const QString& attempt() const { return attempt_; }
    const QString& text() const { return text_; }
    const char* what() const noexcept override { return what_.constData(); }

    /// The name that error reports give it.
    virtual QString typeName() const;

  private:
    FailureKind kind_;
    QString attempt_;
    QString text_;
    QByteArray what_;
};

/// The type's own name, without its namespace.
QString typeName(std::type_index type);

QString describe(std::exception_ptr error);
QString typeNameOf(std::exception_ptr error);

/// Failures that nobody awaits end here: written to the log until the program sets its own way.
using FailureReporter = void (*)(std::exception_ptr error, const QString& attempt);
void setFailureReporter(FailureReporter reporter);
void reportFailure(std::exception_ptr error, const QString& attempt);

}  // namespace zeq

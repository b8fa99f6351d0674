#pragma once

#include <QString>
#include <chrono>

namespace zeq {

/// What only one program at a time may hold. The system frees it when that program ends, in whatever way:
/// nothing is left behind that would have to be judged later.
class ProgramLock {
  public:
    enum class Answer { mine, taken, impossible };

    explicit ProgramLock(QString path) : path_(std::move(path)) {}
    ~ProgramLock();
    ProgramLock(const ProgramLock&) = delete;

    /// Doesn't wait. Impossible: the file can't be made or opened.
    Answer take();
    /// Waits for a program that is just ending.
    Answer takeWithin(std::chrono::milliseconds limit);

  private:
    QString path_;
    /// The open file, as the system names it; −1: none.
    qintptr file_ = -1;
};

}  // namespace zeq

#pragma once

#include <QFile>
#include <memory>

struct zip;

namespace zeq::install {

/// What a package may hold when it is unpacked: 1 GiB.
constexpr qint64 expandedLimit = 1'073'741'824;

/// Where an entry goes inside the folder. Throws for names that lead out of it or that Windows takes
/// otherwise than they are written.
QString safeJoin(const QString& folder, const QByteArray& entry);

/// Unpacks a release into a folder; what was written before a failure stays there.
void extract(const QString& package, const QString& folder);

/// Reads a zip archive that lies in memory, such as a mapped file.
class Archive {
  public:
    explicit Archive(QByteArrayView bytes);

    int count() const;
    QByteArray name(int entry) const;
    /// −1: there is none.
    int find(const char* name) const;
    /// Makes a file of the entry, with its folders, that can be run as a program.
    void copyTo(int entry, const QString& path) const;
    QByteArray read(int entry) const;

    enum class Kind { file, folder, other };
    Kind kind(int entry) const;
    qint64 size(int entry) const;

  private:
    template <class Take>
    void stream(int entry, Take take) const;

    std::shared_ptr<zip> zip_;
};

}  // namespace zeq::install

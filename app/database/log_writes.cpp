#include "app/database/log_writes.h"

#include <sqlite3.h>

#include <cstring>
#include <new>
#include <string>
#include <utility>

namespace zeq {

namespace {

sqlite3_vfs& systemVfs() {
    static sqlite3_vfs& vfs = *sqlite3_vfs_find(nullptr);
    return vfs;
}

/// SQLite gives the memory; behind this stands the system's own file.
class LogFile : public sqlite3_file {
  public:
    explicit LogFile(const sqlite3_io_methods& methods) : sqlite3_file{&methods} {}
    static LogFile& of(sqlite3_file* file) { return *static_cast<LogFile*>(file); }

    sqlite3_file* system() { return reinterpret_cast<sqlite3_file*>(this + 1); }

    int write(const void* data, int size, sqlite3_int64 place) {
        if (place != place_ + sqlite3_int64(waiting_.size()) || waiting_.size() > muchToKeep) {
            if (const int error = handOver()) return error;
            place_ = place;
        }
        waiting_.append(static_cast<const char*>(data), size_t(size));
        if (size == headSize) {
            // The size of the database, in the frame that ends a commit.
            constexpr char none[4]{};
            endsCommit_ = std::memcmp(static_cast<const char*>(data) + 4, none, sizeof(none)) != 0;
            return SQLITE_OK;
        }
        // Others may read what is committed, though nobody waits for the disk.
        return std::exchange(endsCommit_, false) ? handOver() : SQLITE_OK;
    }
    /// After an error SQLite takes the transaction back and writes these places anew.
    int handOver() {
        if (waiting_.empty()) return SQLITE_OK;
        const int result =
            system()->pMethods->xWrite(system(), waiting_.data(), int(waiting_.size()), place_);
        place_ += sqlite3_int64(waiting_.size());
        waiting_.clear();
        return result;
    }

  private:
    /// Of a frame, before its page.
    static constexpr int headSize = 24;
    /// SQLite takes pieces of 128 kB and more for a full disk.
    static constexpr size_t muchToKeep = 64 << 10;

    std::string waiting_;
    bool endsCommit_ = false;
    sqlite3_int64 place_ = 0;
};

static_assert(sizeof(LogFile) % alignof(sqlite3_int64) == 0, "the system's file stands behind it");

/// What waits has to be there before the system does this.
template <auto method, class... Values>
int behindWrites(sqlite3_file* file, Values... values) {
    LogFile& log = LogFile::of(file);
    if (const int error = log.handOver()) return error;
    return (log.system()->pMethods->*method)(log.system(), values...);
}
template <auto method, class... Values>
int atOnce(sqlite3_file* file, Values... values) {
    sqlite3_file* system = LogFile::of(file).system();
    return (system->pMethods->*method)(system, values...);
}

/// A full disk doesn't keep the file open.
int closeLog(sqlite3_file* file) {
    const int written = LogFile::of(file).handOver();
    const int closed = atOnce<&sqlite3_io_methods::xClose>(file);
    LogFile::of(file).~LogFile();
    return written == SQLITE_OK ? closed : written;
}

int write(sqlite3_file* file, const void* data, int size, sqlite3_int64 place) {
    return LogFile::of(file).write(data, size, place);
}

constexpr sqlite3_io_methods logMethods{
    .iVersion = 1,
    .xClose = closeLog,
    .xRead = behindWrites<&sqlite3_io_methods::xRead>,
    .xWrite = write,
    .xTruncate = behindWrites<&sqlite3_io_methods::xTruncate>,
    .xSync = behindWrites<&sqlite3_io_methods::xSync>,
    .xFileSize = behindWrites<&sqlite3_io_methods::xFileSize>,
    .xLock = atOnce<&sqlite3_io_methods::xLock>,
    .xUnlock = atOnce<&sqlite3_io_methods::xUnlock>,
    .xCheckReservedLock = atOnce<&sqlite3_io_methods::xCheckReservedLock>,
    .xFileControl = atOnce<&sqlite3_io_methods::xFileControl>,
    .xSectorSize = atOnce<&sqlite3_io_methods::xSectorSize>,
    .xDeviceCharacteristics = atOnce<&sqlite3_io_methods::xDeviceCharacteristics>,
};

int openFile(sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* givenFlags) {
    if (!(flags & SQLITE_OPEN_WAL)) return systemVfs().xOpen(&systemVfs(), name, file, flags, givenFlags);
    auto& log = *new (file) LogFile(logMethods);
    const int result = systemVfs().xOpen(&systemVfs(), name, log.system(), flags, givenFlags);
    if (result == SQLITE_OK) return SQLITE_OK;
    log.~LogFile();
    // Otherwise SQLite would close it.
    file->pMethods = nullptr;
    return result;
}

}  // namespace

const char* vfsWithJoinedLogWrites() {
    static sqlite3_vfs vfs = [] {
        sqlite3_vfs vfs = systemVfs();
        vfs.zName = "joined-log-writes";
        vfs.szOsFile += int(sizeof(LogFile));
        vfs.xOpen = openFile;
        return vfs;
    }();
    static const int result = sqlite3_vfs_register(&vfs, false);
    return result == SQLITE_OK ? vfs.zName : nullptr;
}

}  // namespace zeq

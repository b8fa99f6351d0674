/* Preloaded into a program, this pulls the plug at the change on the disk whose number stands in
   ZEQ_CUT_AT. The first write to a file gets half of its bytes there. Programs that it starts are spared. */
#define _GNU_SOURCE
#include <dlfcn.h>
#include <fcntl.h>
#include <signal.h>
#include <stdarg.h>
#include <stdatomic.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

/* Counted over all threads of the process; each watched change takes one number, beginning with 1. */
static atomic_int steps;
static int last;

/* Runs before main. With LD_PRELOAD gone from the environment, a child process doesn't load this
   library. Without ZEQ_CUT_AT last is 0, which the count, beginning at 1, doesn't meet. */
__attribute__((constructor)) static void begin(void) {
    const char* text = getenv("ZEQ_CUT_AT");
    last = text ? atoi(text) : 0;
    unsetenv("LD_PRELOAD");
}

static int is_last(void) {
    return atomic_fetch_add(&steps, 1) + 1 == last;
}

/* SIGKILL can't be caught, so no handler tidies up and no buffer is flushed; the loop keeps the
   caller from going on until the signal strikes. */
static void cut(void) {
    kill(getpid(), SIGKILL);
    for (;;)
        pause();
}

/* The cut comes before the real call: with 3 in ZEQ_CUT_AT, changes 1 and 2 are on the disk and
   the third is missing. */
#define BEFORE(result, name, parameters, arguments)                      \
    result name parameters {                                             \
        static result(*real) parameters;                                 \
        if (!real) real = (result(*) parameters)dlsym(RTLD_NEXT, #name); \
        if (is_last()) cut();                                            \
        return real arguments;                                           \
    }

BEFORE(int, rename, (const char* from, const char* to), (from, to))
BEFORE(int, renameat2, (int a, const char* from, int b, const char* to, unsigned flags),
       (a, from, b, to, flags))
BEFORE(int, unlink, (const char* path), (path))
BEFORE(int, rmdir, (const char* path), (path))

int mkdir(const char* path, mode_t mode) {
    static int (*real)(const char*, mode_t);
    if (!real) real = (int (*)(const char*, mode_t))dlsym(RTLD_NEXT, "mkdir");
    /* A folder that exists already is no change and must not take a number, so access stands
       first. */
    if (access(path, F_OK) != 0 && is_last()) cut();
    return real(path, mode);
}

ssize_t write(int file, const void* bytes, size_t length) {
    static ssize_t (*real)(int, const void*, size_t);
    if (!real) real = (ssize_t(*)(int, const void*, size_t))dlsym(RTLD_NEXT, "write");
    struct stat status;
    /* Asked before the real write, which would change the size. Pipes, sockets and writes to a
       file that has bytes already take no number. */
    const int begins_file = fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_size == 0;
    if (begins_file && is_last()) {
        /* Of 9 bytes 4 arrive. */
        real(file, bytes, length / 2);
        cut();
    }
    return real(file, bytes, length);
}

#pragma once

#include <csignal>
#include <sys/resource.h>

// Simulates a full disk: while this exists, writes beyond `bytes` into any file fail.
class DiskLimit {
public:
    explicit DiskLimit(rlim_t bytes) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &original);
        const rlimit limit{bytes, original.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~DiskLimit() { setrlimit(RLIMIT_FSIZE, &original); }

private:
    rlimit original;
};

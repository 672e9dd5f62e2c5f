#pragma once

#include <csignal>
#include <sys/resource.h>

// While it lives, no file grows beyond so many bytes.
class FileLimitC {
public:
    explicit FileLimitC(rlim_t bytes)
    {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &m_oFormer);
        const rlimit limit{bytes, m_oFormer.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FileLimitC() { setrlimit(RLIMIT_FSIZE, &m_oFormer); }

private:
    rlimit m_oFormer{};
};

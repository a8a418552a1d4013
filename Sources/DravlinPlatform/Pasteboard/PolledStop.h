#pragma once

#include "Base/Descriptor.h"

#include <functional>
#include <stop_token>
#include <sys/eventfd.h>

// A stop for whoever polls for what another program sends.
class PolledStop {
public:
    explicit PolledStop(const std::stop_token& stop)
        : m_news(::eventfd(0, EFD_CLOEXEC)), m_tell(stop, [this] { ::eventfd_write(m_news.get(), 1); })
    {
    }

    int descriptor() const { return m_news.get(); } // readable from the stop on

private:
    const Descriptor m_news;
    const std::stop_callback<std::function<void()>> m_tell;
};

#pragma once

#include <unistd.h>
#include <utility>

// Owns an open file of the system, or none: then its number is negative.
class Descriptor {
public:
    Descriptor() = default;
    explicit Descriptor(int descriptor) : m_descriptor(descriptor) { }
    Descriptor(Descriptor&& other) : m_descriptor(std::exchange(other.m_descriptor, -1)) { }
    Descriptor& operator=(Descriptor&& other)
    {
        std::swap(m_descriptor, other.m_descriptor);
        return *this;
    }
    ~Descriptor()
    {
        if (m_descriptor >= 0)
            ::close(m_descriptor);
    }

    int get() const { return m_descriptor; }

private:
    int m_descriptor = -1;
};

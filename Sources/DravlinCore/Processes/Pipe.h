#pragma once

#include "Base/Descriptor.h"

#include <QByteArray>

#include <fcntl.h>
#include <sys/ioctl.h>
#include <system_error>

// No other program gets an end of it unless that is handed over.
struct Pipe {
    Pipe() // throws std::system_error
    {
        int ends[2];
        if (::pipe2(ends, O_CLOEXEC) != 0)
            throw std::system_error(errno, std::generic_category());
        reading = Descriptor(ends[0]);
        writing = Descriptor(ends[1]);
    }

    // What is in it now. That can't block, nor go on for ever while somebody keeps writing.
    QByteArray take() const
    {
        int count = 0;
        ::ioctl(reading.get(), FIONREAD, &count);
        QByteArray bytes(count, Qt::Uninitialized);
        if (count > 0)
            bytes.truncate(::read(reading.get(), bytes.data(), std::size_t(count)));
        return bytes;
    }

    Descriptor reading;
    Descriptor writing;
};

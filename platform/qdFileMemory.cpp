#include "platform/qdFileMemory.h"

#include <cerrno>

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

namespace platform
{
qdFileMemory::qdFileMemory(const char* path, std::size_t size) : m_size(size)
{
    const int file = open(path, O_RDWR | O_CLOEXEC);
    if (file < 0)
        return;
    // Without its room on the disk, the process would end when it writes into the memory and the disk is full.
    int reason = posix_fallocate(file, 0, static_cast<off_t>(size));
    if (reason == 0)
    {
        void* const begin = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        if (begin == MAP_FAILED)
            reason = errno;
        else
            m_begin = static_cast<std::byte*>(begin);
    }
    close(file);
    errno = reason;
}

qdFileMemory::~qdFileMemory()
{
    if (m_begin)
        munmap(m_begin, m_size);
}
} // namespace platform

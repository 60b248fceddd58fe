#pragma once

#include <cstddef>

namespace platform
{
/// Memory that the system may write to a file when it needs the room, and reads back when somebody touches it.
class qdFileMemory
{
public:
    /// Gives the file this size and leaves it to be deleted by the caller, which can be done at once. `Get` returns
    /// null when the disk has no room for it, with the reason in `errno`.
    qdFileMemory(const char* path, std::size_t size);
    ~qdFileMemory();

    qdFileMemory& operator=(qdFileMemory&&) = delete;

    std::byte* Get() const { return m_begin; }
    std::size_t GetSize() const { return m_size; }

private:
    std::byte* m_begin = nullptr;
    std::size_t m_size;
};
} // namespace platform

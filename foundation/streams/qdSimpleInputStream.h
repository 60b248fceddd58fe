#pragma once

#include <cstddef>
#include <string>

namespace misc
{
/// Hands out the bytes of a string; every read is whole or throws.
class qdSimpleInputStream
{
public:
    /// Takes new bytes and starts at their beginning.
    qdSimpleInputStream& operator=(std::string bytes);

    void Read(void* buffer, std::size_t size);

private:
    std::string m_bytes;
    std::size_t m_position = 0;
};
} // namespace misc

#pragma once

#include "foundation/streams/qdBinInputStream.h"

#include <string>

namespace misc
{
/// Hands out the bytes of a string; every read is whole or throws.
class qdSimpleInputStream : public qdBinInputStream
{
public:
    explicit qdSimpleInputStream(std::string bytes) : m_bytes(std::move(bytes)) {}

    using qdBinInputStream::Read;
    void Read(void* buffer, std::size_t& size) override;

private:
    std::string m_bytes;
    std::size_t m_position = 0;
};
} // namespace misc

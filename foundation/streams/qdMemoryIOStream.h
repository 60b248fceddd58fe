#pragma once

#include "foundation/streams/qdPresetIOStream.h"

#include <memory>

namespace misc
{
/// A stream in memory that grows as it is written. Reading and writing share one position.
class QD_API qdMemoryIOStream : public qdPresetIOStream
{
public:
    using qdBinInputStream::Read;

    /// Delivers fewer bytes at the end of the data, 0 included; never throws.
    void Read(void* buffer, std::size_t& size) override;
    void Write(const void* data, const std::size_t& size) override;

    /// Accepts every offset up to the end of the data.
    void SetPosition(const std::size_t& position) override;
    virtual std::size_t GetPosition() const { return m_position; }

    /// Works on the caller's memory from now on: never frees it and never writes beyond it.
    virtual void Attach(void* buffer, const std::size_t& size);

    /// The stream takes memory in multiples of this many bytes, at most 1 GiB.
    void SetGrowStep(const std::size_t& step);

    void* GetData() override { return m_buffer; }
    std::size_t GetSize() override { return m_size; }

private:
    void Grow(std::size_t missing);

    std::size_t m_growStep = 1;
    std::size_t m_size = 0;
    std::size_t m_capacity = 0;
    std::byte* m_buffer = nullptr;
    std::size_t m_position = 0;
    std::unique_ptr<std::byte[]> m_owned; ///< empty while the memory is the caller's
    bool m_isAttached = false;
};
} // namespace misc

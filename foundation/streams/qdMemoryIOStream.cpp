/*
 * Keeps bytes in one contiguous block, its own or the caller's. `Write` asks `Grow` for room,
 * which moves the data into a larger block, so pointers from `GetData` don't outlast it. Position,
 * size and capacity stay in rising order, which keeps the subtractions from wrapping.
 */
#include "foundation/streams/qdMemoryIOStream.h"

#include "foundation/qdMemoryException.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>

namespace misc
{
void qdMemoryIOStream::Read(void* buffer, std::size_t& size)
{
    size = std::min(size, m_size - m_position);
    if (size == 0)
        return;
    std::memcpy(buffer, m_buffer + m_position, size);
    m_position += size;
}

void qdMemoryIOStream::Write(const void* data, const std::size_t& size)
{
    const std::size_t free = m_capacity - m_position;
    if (free < size)
        Grow(size - free);
    if (size == 0)
        return;
    std::memcpy(m_buffer + m_position, data, size);
    m_position += size;
    // Overwriting doesn't shorten the data: of 10 bytes, writing 3 at position 2 leaves 10, with
    // the position at 5.
    m_size = std::max(m_size, m_position);
}

void qdMemoryIOStream::SetPosition(const std::size_t& position)
{
    if (position > m_size)
        throw qdIdxRangeException<std::uint64_t>(m_size - 1, position);
    m_position = position;
}

void qdMemoryIOStream::Attach(void* buffer, const std::size_t& size)
{
    if (!buffer)
        throw qdMemoryException(size);
    m_owned.reset();
    m_isAttached = true;
    m_buffer = static_cast<std::byte*>(buffer);
    // All of the caller's bytes count as data and can be read at once.
    m_size = m_capacity = size;
    m_position = 0;
}

void qdMemoryIOStream::SetGrowStep(const std::size_t& step)
{
    constexpr std::size_t kLargest = 1 << 30;
    // `Grow` divides by the step, so it can't be 0.
    m_growStep = std::clamp<std::size_t>(step, 1, kLargest);
}

void qdMemoryIOStream::Grow(std::size_t missing)
{
    if (m_isAttached)
        ThrowException("qdMemoryIOStream::Write -> Attempt to write beyond attached memory!");

    constexpr std::size_t kMost = std::numeric_limits<std::ptrdiff_t>::max();
    // Goes to the next multiple above: with a step of 100, both 200 and 250 missing bytes give
    // 300.
    const std::size_t growth = missing > kMost - m_growStep ? kMost : (missing / m_growStep + 1) * m_growStep;
    // Doubling keeps many small writes linear.
    const std::size_t capacity = std::max(m_capacity + growth, 2 * m_capacity);

    std::unique_ptr<std::byte[]> larger(new (std::nothrow) std::byte[capacity]);
    if (!larger)
        throw qdMemoryException(capacity);
    // Must come before the next line, which frees the old block.
    std::copy_n(m_buffer, m_size, larger.get());
    m_owned = std::move(larger);
    m_buffer = m_owned.get();
    m_capacity = capacity;
}
} // namespace misc

#pragma once

#include "foundation/memory/qdMemoryHeap.h"
#include "foundation/qdAutoPointer.h"

#include <span>
#include <vector>

namespace misc
{
/// An array of floats in a heap of its own choice, in which it stays when it is assigned to.
class qdHeapArray
{
public:
    /// Without a heap the values live in the general free store.
    explicit qdHeapArray(const qdAutoPointer<qdMemoryHeap>& heap = {})
        : m_heap(heap), m_values(heap ? heap.Get() : std::pmr::new_delete_resource())
    {
    }

    /// A copy lives in the general free store.
    qdHeapArray(const qdHeapArray& other) : qdHeapArray() { m_values = other.m_values; }
    qdHeapArray& operator=(const qdHeapArray& other)
    {
        m_values = other.m_values;
        return *this;
    }

    std::span<const float> GetValues() const { return m_values; }
    std::span<float> GetValues() { return m_values; }

    /// Sets all values to 0. A size of 0 changes nothing.
    void Resize(std::size_t size)
    {
        if (size > 0)
            m_values.assign(size, 0.0f);
    }

private:
    qdAutoPointer<qdMemoryHeap> m_heap; // outlives the values
    std::pmr::vector<float> m_values;
};
} // namespace misc

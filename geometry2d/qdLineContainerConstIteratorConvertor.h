#pragma once

#include "foundation/qdExport.h"

#include <cstddef>
#include <iterator>
#include <type_traits>
#include <vector>

namespace cadcam
{
/// Throws "Dereference of bad pointer", after the name of the operation.
[[noreturn]] QD_API void ThrowBadLineDereference(std::size_t dimensions, bool isFloat);

/// Walks a chain of points of type P as the lines of type L between them.
template <class P, class L>
class qdLineContainerConstIteratorConvertor
{
public:
    using iterator_category = std::input_iterator_tag;
    using value_type = L;
    using difference_type = std::ptrdiff_t;
    using pointer = void;
    using reference = L;

    qdLineContainerConstIteratorConvertor(const std::vector<P>& points, std::size_t position)
        : m_points(&points), m_position(position)
    {
    }

    L operator*() const
    {
        if (m_position + 1 >= m_points->size())
            ThrowBadLineDereference(sizeof(P) / sizeof(P::x), std::is_same_v<decltype(P::x), float>);
        return L((*m_points)[m_position], (*m_points)[m_position + 1]);
    }

    qdLineContainerConstIteratorConvertor& operator++()
    {
        ++m_position;
        return *this;
    }
    qdLineContainerConstIteratorConvertor& operator--()
    {
        --m_position;
        return *this;
    }
    void operator++(int) { ++m_position; }

    friend bool operator==(
        const qdLineContainerConstIteratorConvertor& a, const qdLineContainerConstIteratorConvertor& b)
    {
        return a.m_position == b.m_position;
    }

private:
    const std::vector<P>* m_points;
    std::size_t m_position;
};
} // namespace cadcam

#include "qdVerifierCore/src/nails/qdvNail.h"

#include <algorithm>
#include <new>

namespace Verifier
{
namespace
{
/// Points always come in pairs: an interval of material has two, and a cut through it makes four of them.
std::size_t RoundToPairs(std::size_t count)
{
    return (count + 1) & ~std::size_t(1);
}
} // namespace

qdvNail::Block* qdvNail::Allocate(std::size_t capacity)
{
    void* const memory = ::operator new(sizeof(Block) + capacity * sizeof(qdvSurfaceElement));
    return new (memory) Block{0, static_cast<std::uint32_t>(capacity)};
}

void qdvNail::Free()
{
    if (m_address && !IsView())
        ::operator delete(GetBlock());
}

qdvNail::qdvNail(const qdvNail& other)
{
    const std::size_t count = other.GetLastCut().HasMove() ? 1 : other.size();
    if (count == 0)
        return;
    Block* const block = Allocate(RoundToPairs(count));
    std::copy_n(other.begin(), count, GetPoints(block));
    block->size = static_cast<std::uint32_t>(other.size());
    m_address = reinterpret_cast<std::uintptr_t>(block);
}

qdvNail qdvNail::MakeView(const qdvNail& owner)
{
    qdvNail view;
    if (owner.m_address)
        view.m_address = owner.m_address | kViewBit;
    return view;
}

qdvNail::iterator qdvNail::insert(const_iterator before, std::initializer_list<qdvSurfaceElement> points)
{
    const iterator room = MakeRoom(before, points.size());
    std::ranges::copy(points, room);
    return room;
}

qdvNail::iterator qdvNail::MakeRoom(const_iterator before, std::size_t count)
{
    const std::size_t position = before - begin();
    const std::size_t newSize = size() + count;
    if (newSize > capacity() || IsView())
    {
        Block* const block = Allocate(RoundToPairs(std::max(newSize, capacity() + capacity() / 2)));
        qdvSurfaceElement* const behind = std::copy(begin(), begin() + position, GetPoints(block)) + count;
        std::copy(begin() + position, end(), behind);
        Free();
        m_address = reinterpret_cast<std::uintptr_t>(block);
    }
    else
        std::copy_backward(begin() + position, end(), begin() + newSize);
    GetBlock()->size = static_cast<std::uint32_t>(newSize);
    return begin() + position;
}

qdvNail::iterator qdvNail::erase(const_iterator first, const_iterator last)
{
    const iterator target = begin() + (first - begin());
    if (first != last)
        GetBlock()->size = static_cast<std::uint32_t>(std::copy(last, std::as_const(*this).end(), target) - begin());
    if (first != last && empty())
        SetLastCut({});
    return target;
}

std::size_t qdvNail::GetBytes() const
{
    return m_address && !IsView() ? sizeof(Block) + capacity() * sizeof(qdvSurfaceElement) : 0;
}
} // namespace Verifier

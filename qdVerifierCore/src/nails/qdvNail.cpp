/*
 * Manages the memory of a nail's points, which a single address word describes. The address leads
 * to a block with a small header and the points behind it, and a bit in it marks a view that uses
 * another nail's block without owning it. Owners can also share a block, which then counts the
 * others; an insertion moves the nail to a block of its own first.
 */
#include "qdVerifierCore/src/nails/qdvNail.h"

#include <algorithm>
#include <limits>
#include <new>

namespace Verifier
{
namespace
{
/// Points always come in pairs: an interval of material has two, and a cut through it makes four of them.
std::size_t RoundToPairs(std::size_t count)
{
    // 3 becomes 4, and 4 stays 4.
    return (count + 1) & ~std::size_t(1);
}

constexpr std::uint16_t kMostPairs = std::numeric_limits<std::uint16_t>::max();
constexpr std::uint16_t kMostSharing = std::numeric_limits<std::uint16_t>::max();
} // namespace

qdvNail::Block* qdvNail::Allocate(std::size_t capacity)
{
    void* const memory = ::operator new(sizeof(Block) + capacity * sizeof(qdvSurfaceElement));
    // The capacity is stored in pairs and capped at 65535 of them, so a huge block may state less
    // room than it has, but never more.
    return new (memory) Block{0, static_cast<std::uint16_t>(std::min<std::size_t>(capacity / 2, kMostPairs)), 0};
}

void qdvNail::Free()
{
    // `others` counts the owners besides this one. If two share, the first to leave reads 1 and
    // keeps the block; whoever reads 0 is the last and frees it.
    if (m_address && !IsView() && (!SharesPoints() || GetBlock()->others.fetch_sub(1, std::memory_order_acq_rel) == 0))
        ::operator delete(GetBlock());
}

qdvNail::qdvNail(const qdvNail& other)
{
    // An empty nail can still have a last cut, which is stored in the memory of the first point.
    const std::size_t count = other.GetLastCut().HasMove() ? 1 : other.size();
    if (count == 0)
        return;
    Block* const block = Allocate(RoundToPairs(count));
    // For an empty nail with a last cut this copies the one point that holds it, while the size
    // stays 0.
    std::copy_n(other.begin(), count, GetPoints(block));
    block->size = static_cast<std::uint32_t>(other.size());
    m_address = reinterpret_cast<std::uintptr_t>(block);
}

// The view is valid only as long as `owner` keeps its block: an insertion that needs a new one
// leaves the view behind.
qdvNail qdvNail::MakeView(const qdvNail& owner)
{
    qdvNail view;
    if (owner.m_address)
        view.m_address = owner.m_address | kViewBit;
    return view;
}

qdvNail qdvNail::Share(const qdvNail& other)
{
    if (!other.m_address || other.IsView())
        return MakeView(other);
    std::atomic<std::uint16_t>& others = other.GetBlock()->others;
    // A failed exchange reloads `count`, so the limit is checked anew each time. At 65535 the
    // counter would wrap to 0, so the nail is copied instead.
    for (std::uint16_t count = others; count < kMostSharing;)
        if (others.compare_exchange_weak(count, count + 1))
        {
            qdvNail sharing;
            sharing.m_address = other.m_address;
            return sharing;
        }
    return other;
}

qdvNail::iterator qdvNail::insert(const_iterator before, std::initializer_list<qdvSurfaceElement> points)
{
    const iterator room = MakeRoom(before, points.size());
    std::ranges::copy(points, room);
    return room;
}

qdvNail::iterator qdvNail::MakeRoom(const_iterator before, std::size_t count)
{
    // Kept as a number, because a new block makes the iterators invalid.
    const std::size_t position = before - begin();
    const std::size_t newSize = size() + count;
    if (newSize > capacity() || SharesPoints())
    {
        // Grows by half: a full block of 8 points that gets 2 more is replaced by one of 12. The
        // old points must be copied before `Free`.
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
    // The memory of the first point now counts as the last cut, so what the erased point left
    // there must be wiped.
    if (first != last && empty())
        SetLastCut({});
    return target;
}

std::size_t qdvNail::GetBytes() const
{
    // Each owner counts its portion: two nails that share 1000 bytes report 500 each.
    return m_address && !IsView()
               ? (sizeof(Block) + capacity() * sizeof(qdvSurfaceElement)) / (std::size_t{1} + GetBlock()->others)
               : 0;
}
} // namespace Verifier

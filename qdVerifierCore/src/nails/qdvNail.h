#pragma once

#include "qdVerifierCore/src/nails/qdvSurfaceElement.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <utility>

namespace Verifier
{
/// The material along one grid line, sorted by height: points at even positions enter it, points at odd ones leave it.
///
/// It works like a `std::vector` of points, but is only as large as a pointer, since stocks have millions of nails: the
/// count is stored in front of the points. Equal nails can share their points, as views of one of them or as its
/// equals. Such a nail is read-only: `OwnPoints` comes before changes.
class qdvNail
{
public:
    using value_type = qdvSurfaceElement;
    using iterator = qdvSurfaceElement*;
    using const_iterator = const qdvSurfaceElement*;

    qdvNail() = default;
    qdvNail(std::initializer_list<qdvSurfaceElement> points) { insert(begin(), points); }
    qdvNail(const qdvNail& other); ///< copies the points, also those of a view
    qdvNail(qdvNail&& other) noexcept : m_address(std::exchange(other.m_address, 0)) {}
    qdvNail& operator=(qdvNail other) noexcept
    {
        std::swap(m_address, other.m_address);
        return *this;
    }
    ~qdvNail() { Free(); }

    /// A view of another nail's points. The owner must outlive the view; its points may change, but not their number.
    static qdvNail MakeView(const qdvNail& owner);
    bool IsView() const { return m_address & kViewBit; }

    /// A nail with the same points as another, and no copy of them if that is possible. Both may change and end on
    /// their own, also on different threads.
    static qdvNail Share(const qdvNail& other);
    bool SharesPoints() const { return IsView() || (m_address && GetBlock()->others.load(std::memory_order_acquire)); }

    /// Copies the points if other nails have them, too.
    void OwnPoints()
    {
        if (SharesPoints())
            *this = qdvNail(*this);
    }

    bool empty() const { return size() == 0; }
    std::size_t size() const { return m_address ? GetBlock()->size : 0; }
    std::size_t capacity() const { return m_address ? std::size_t{2} * GetBlock()->pairs : 0; }

    iterator begin() { return GetPoints(); }
    iterator end() { return GetPoints() + size(); }
    const_iterator begin() const { return GetPoints(); }
    const_iterator end() const { return GetPoints() + size(); }

    qdvSurfaceElement& operator[](std::size_t index) { return begin()[index]; }
    const qdvSurfaceElement& operator[](std::size_t index) const { return begin()[index]; }
    qdvSurfaceElement& front() { return *begin(); }
    const qdvSurfaceElement& front() const { return *begin(); }
    qdvSurfaceElement& back() { return end()[-1]; }
    const qdvSurfaceElement& back() const { return end()[-1]; }

    void push_back(const qdvSurfaceElement& point) { insert(end(), {point}); }
    iterator insert(const_iterator before, std::initializer_list<qdvSurfaceElement> points);
    iterator MakeRoom(const_iterator before, std::size_t count); ///< inserts points, which the caller must fill
    iterator erase(const_iterator first, const_iterator last);
    void clear() { erase(begin(), end()); }

    /// The cut that removed the last material of an empty nail: it has also made the walls beside the nail. Without a
    /// move if that isn't known.
    qdvVertexData GetLastCut() const { return m_address && empty() ? GetPoints()->data : qdvVertexData(); }
    void SetLastCut(const qdvVertexData& cut) { GetPoints()->data = cut; }

    /// Memory of the nail's points, in bytes; its share if others have them, too.
    std::size_t GetBytes() const;

private:
    struct Block
    {
        std::uint32_t size;
        std::uint16_t pairs;               ///< of points that have room; may be more than can be counted
        std::atomic<std::uint16_t> others; ///< nails that share the points with this one, apart from views
    };

    static constexpr std::uintptr_t kViewBit = 1;

    static Block* Allocate(std::size_t capacity);
    static qdvSurfaceElement* GetPoints(Block* block) { return reinterpret_cast<qdvSurfaceElement*>(block + 1); }

    Block* GetBlock() const { return reinterpret_cast<Block*>(m_address & ~kViewBit); }
    qdvSurfaceElement* GetPoints() const { return m_address ? GetPoints(GetBlock()) : nullptr; }
    void Free();

    /// Address of count and points, 0 if there are none; the lowest bit tells that they belong to another nail.
    std::uintptr_t m_address = 0;
};

static_assert(sizeof(qdvNail) == sizeof(void*));
} // namespace Verifier

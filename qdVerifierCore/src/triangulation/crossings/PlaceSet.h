#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>

namespace Verifier::Dual
{
/// A grid point, cell or edge: its numbers along x, y and z. In a block they count from its first grid point.
using Place = std::array<std::int32_t, 3>;

constexpr Place operator+(const Place& a, const Place& b)
{
    return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}
constexpr Place operator-(const Place& a, const Place& b)
{
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}
inline Place GetNext(Place place, int axis)
{
    ++place[axis];
    return place;
}

/// A set of places in a block of 32 x 32 x 32, a bit for each. `Number` gives its places numbers, to find data that is
/// stored for each of them.
class PlaceSet
{
public:
    static constexpr std::int32_t kSide = 32;

    using Row = std::uint32_t;

    Row& GetRow(std::int32_t y, std::int32_t z) { return m_rows[kSide * z + y]; }
    Row GetRow(std::int32_t y, std::int32_t z) const { return m_rows[kSide * z + y]; }

    void Add(const Place& p) { GetRow(p[1], p[2]) |= Row(1) << p[0]; }
    void Remove(const Place& p) { GetRow(p[1], p[2]) &= ~(Row(1) << p[0]); }
    bool Contains(const Place& p) const { return GetRow(p[1], p[2]) >> p[0] & 1; }

    bool IsEmpty() const
    {
        return std::ranges::all_of(m_rows, [](Row row) { return row == 0; });
    }

    /// Numbers the places in their order and returns the number that comes next. Adding more makes the numbers wrong.
    std::uint32_t Number(std::uint32_t first)
    {
        for (std::size_t i = 0; i < m_rows.size(); ++i)
        {
            m_numbers[i] = first;
            first += Count(m_rows[i]);
        }
        return first;
    }
    std::uint32_t GetNumber(const Place& p) const
    {
        const Row before = GetRow(p[1], p[2]) & ((Row(1) << p[0]) - 1);
        return m_numbers[kSide * p[2] + p[1]] + Count(before);
    }

private:
    /// Counts the bits of a row, in groups of two, four and eight at once. Not all processors have an instruction for
    /// `std::popcount`, which would be a slow call there.
    static std::uint32_t Count(Row row)
    {
        row -= row >> 1 & 0x55555555;
        row = (row & 0x33333333) + (row >> 2 & 0x33333333);
        return ((row + (row >> 4)) & 0x0F0F0F0F) * 0x01010101 >> 24;
    }

    std::array<Row, kSide * kSide> m_rows{};
    std::array<std::uint32_t, kSide * kSide> m_numbers;
};

constexpr Place kWholeBlock{PlaceSet::kSide, PlaceSet::kSide, PlaceSet::kSide};

/// The places of a row from `first` to before `end`.
inline PlaceSet::Row GetStretch(std::int32_t first, std::int32_t end)
{
    const auto getBefore = [](std::int32_t x) { return static_cast<PlaceSet::Row>((std::uint64_t(1) << x) - 1); };
    return getBefore(end) & ~getBefore(first);
}

/// Calls `use(x)` for the places of a row.
template <class Use>
void ForEachPlace(PlaceSet::Row row, const Use& use)
{
    for (; row != 0; row &= row - 1)
        use(std::countr_zero(row));
}
} // namespace Verifier::Dual

#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace cadcam
{
/// Sorts a list whose order begins with small numbers, as those of points are. For long lists with few elements of each
/// number that takes a fraction of the time.
template <class T, class TGetNumber, class TLess>
void SortByNumber(std::vector<T>& list, const TGetNumber& getNumber, const TLess& isLess)
{
    std::vector<std::uint32_t> ends;
    for (const T& element : list)
    {
        const std::size_t number = getNumber(element);
        if (number >= ends.size())
            ends.resize(number + 1 + number / 2);
        ++ends[number];
    }
    std::uint32_t sum = 0;
    for (std::uint32_t& end : ends)
        end = std::exchange(sum, sum + end);

    std::vector<T> sorted(list.size());
    for (const T& element : list)
        sorted[ends[getNumber(element)]++] = element;
    auto first = sorted.begin();
    for (const std::uint32_t end : ends)
    {
        std::sort(first, sorted.begin() + end, isLess);
        first = sorted.begin() + end;
    }
    list = std::move(sorted);
}
} // namespace cadcam

/*
 * Keeps colour stops sorted by value and looks colours up in them. The editing methods wrap their
 * work in a function and pass it to `m_change`, while `SetStops` and `Insert` change the list
 * directly and so can be used inside such a function. `FindColor` takes the first stop that fits,
 * so it needs the ascending order that both keep up.
 */
#include "qdVerifierCore/src/rendering/qdvColorScheme.h"

#include "foundation/GetChecked.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace Verifier
{
void qdvColorScheme::GetItemData(std::int32_t index, float& value, float& red, float& green, float& blue)
{
    const Stop& stop = misc::GetChecked(m_stops, index);
    value = stop.value;
    std::tie(red, green, blue, std::ignore) = std::tuple_cat(stop.color.ToFloats());
}

std::uint32_t qdvColorScheme::SetItemData(std::int32_t index, float value, float red, float green, float blue)
{
    const qdvColorData color = qdvColorData::FromFloats(red, green, blue, 1);
    Stop& stop = misc::GetChecked(m_stops, index);
    std::uint32_t newIndex = index;
    // The function writes to locals by reference, so it has to run before `m_change` returns.
    m_change(
        [&]
        {
            // With the same value the stop stays where it is and keeps its alpha. Otherwise it is
            // sorted in anew, and its index may change: of stops 1, 2, 3, moving the first to 2.5
            // returns 1.
            if (stop.value == value)
                stop.color = {color.red, color.green, color.blue, stop.color.alpha};
            else
            {
                m_stops.erase(m_stops.begin() + index);
                newIndex = Insert(value, color);
            }
        });
    return newIndex;
}

void qdvColorScheme::ScaleValues(float factor)
{
    m_change(
        [&]
        {
            for (Stop& stop : m_stops)
                if (stop.value != kOpenEnd)
                    stop.value *= factor;
            SetStops(std::move(m_stops)); // a negative factor turns their order round
        });
}

void qdvColorScheme::ShiftValues(float offset)
{
    m_change(
        [&]
        {
            // One offset for all keeps their order, so nothing is sorted here.
            for (Stop& stop : m_stops)
                if (stop.value != kOpenEnd)
                    stop.value += offset;
        });
}

std::uint32_t qdvColorScheme::Add(float value, float red, float green, float blue)
{
    std::uint32_t index = 0;
    m_change([&] { index = Insert(value, qdvColorData::FromFloats(red, green, blue, 1)); });
    return index;
}

std::uint32_t qdvColorScheme::Insert(float value, const qdvColorData& color)
{
    // A new stop goes before those of equal value, so `FindColor` meets it first.
    const auto index = std::ranges::lower_bound(m_stops, value, {}, &Stop::value) - m_stops.begin();
    m_stops.insert(m_stops.begin() + index, {value, color});
    return static_cast<std::uint32_t>(index);
}

void qdvColorScheme::SetStops(std::vector<Stop> stops)
{
    std::ranges::stable_sort(stops, {}, &Stop::value);
    m_stops = std::move(stops);
}

void qdvColorScheme::Remove(std::int32_t index)
{
    misc::GetChecked(m_stops, index);
    m_change([&] { m_stops.erase(m_stops.begin() + index); });
}

std::optional<qdvColorData> qdvColorScheme::FindColor(float value) const
{
    if (m_stops.empty())
        return std::nullopt;
    // With stops at 1 and 5, a value of 3 gets the colour of 5. Comparisons with NaN are false, so
    // it reaches the end.
    const auto stop =
        std::ranges::find_if(m_stops, [value](const Stop& candidate) { return value <= candidate.value; });
    return stop == m_stops.end() ? m_stops.back().color : stop->color;
}
} // namespace Verifier

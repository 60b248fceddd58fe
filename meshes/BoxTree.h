#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <bit>
#include <cstdint>
#include <emmintrin.h>
#include <limits>
#include <span>
#include <vector>

namespace cadcam
{
/// Boxes sorted into a tree, so that a question about a place looks at few of them. Several threads may ask at once.
class BoxTree
{
public:
    using Point = qdTPoint3d<double>;

    struct Box
    {
        Box(const Point& lowest, const Point& highest); ///< surely holds them
        void Extend(const Box& other);
        int GetLongestAxis() const;

        std::array<float, 3> minimum;
        std::array<float, 3> maximum;
    };

    struct Item
    {
        Box box;
        std::uint32_t number; ///< of what is in the box, below 2^31; several boxes may have the same one
    };

    BoxTree() = default;
    explicit BoxTree(std::vector<Item> items) { m_root = items.empty() ? 0 : Build(items); }

    static constexpr float kMargin = 1.000001f; ///< for distances that are rounded to floats
    static float GetSquaredLimit(double distance);

    // They call `use(number)` for all boxes that aren't farther away than the limit, which may fall meanwhile. The
    // nearest box comes first, so that others are seldom looked at. There must be boxes.

    /// The limit is from `GetSquaredLimit`.
    template <class Use>
    void ForNear(const Box& place, const float& squaredLimit, const Use& use) const
    {
        Search(
            squaredLimit, [&place](const Node& node) { return GetSquaredDistances(node, place); }, use);
    }

    /// Those to which a ray comes as near as the distance. The limit is for the way to them, in lengths of the
    /// direction.
    template <class Use>
    void ForPassed(
        const Point& start, const Point& direction, double distance, const float& limit, const Use& use) const
    {
        const Point lengths = GetLengths(direction);
        Search(
            limit, [&](const Node& node) { return GetEntries(node, distance, start, lengths); }, use);
    }

private:
    /// Up to four boxes side by side, so that one step compares all of them with a place.
    struct alignas(64) Node
    {
        static constexpr std::uint32_t kItem = 0x80000000; ///< marks the number of an item

        using Row = std::array<float, 4>; ///< a number for each box

        void Add(const Box& box, std::uint32_t index);

        std::array<Row, 3> minimum; ///< by axis
        std::array<Row, 3> maximum;
        std::array<std::uint32_t, 4> inside; ///< the node or the item that the box holds
        std::uint32_t count = 0;
    };

    /// Rounding changes them by less than `kMargin`.
    static Node::Row GetSquaredDistances(const Node& node, const Box& place)
    {
        __m128 sum = _mm_setzero_ps();
        for (int axis = 0; axis < 3; ++axis)
        {
            const __m128 above = _mm_sub_ps(_mm_loadu_ps(node.minimum[axis].data()), _mm_set1_ps(place.maximum[axis]));
            const __m128 below = _mm_sub_ps(_mm_set1_ps(place.minimum[axis]), _mm_loadu_ps(node.maximum[axis].data()));
            const __m128 outside = _mm_max_ps(_mm_max_ps(above, below), _mm_setzero_ps());
            sum = _mm_add_ps(sum, _mm_mul_ps(outside, outside));
        }
        Node::Row distances;
        _mm_storeu_ps(distances.data(), sum);
        return distances;
    }

    static Point GetLengths(const Point& direction);
    static Node::Row GetEntries(const Node& node, double distance, const Point& start, const Point& lengths);

    template <class Measure, class Use>
    void Search(const float& limit, const Measure& getDistances, const Use& use) const
    {
        struct Found
        {
            float distance;
            std::uint32_t index;
        };
        constexpr std::size_t kMost = 64; // each level leaves three for later, and there are at most 16
        std::array<Found, kMost> found;   // the nearest last
        std::size_t count = 0;
        found[count++] = {0, m_root};
        while (count > 0)
        {
            const auto [distance, index] = found[--count];
            if (!(distance <= limit))
                continue;
            if (index & Node::kItem)
            {
                use(index ^ Node::kItem);
                continue;
            }
            const Node& node = m_nodes[index];
            const Node::Row distances = getDistances(node);
            const std::size_t first = count;
            const __m128 isNear = _mm_cmple_ps(_mm_loadu_ps(distances.data()), _mm_set1_ps(limit));
            auto near = static_cast<std::uint32_t>(_mm_movemask_ps(isNear)) & ((1U << node.count) - 1);
            for (; near != 0; near &= near - 1)
            {
                const int i = std::countr_zero(near);
                std::size_t place = count++;
                for (; place > first && found[place - 1].distance < distances[i]; --place)
                    found[place] = found[place - 1];
                found[place] = {distances[i], node.inside[i]};
            }
        }
    }

    std::uint32_t Build(std::span<Item> items);

    std::vector<Node> m_nodes;
    std::uint32_t m_root = 0; ///< a node, or the only item
};
} // namespace cadcam

#include "meshes/BoxTree.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
/// To compare with squared distances from boxes.
float BoxTree::GetSquaredLimit(double distance)
{
    constexpr double kLongest = 1e19; // whose square is a float
    return distance < kLongest ? static_cast<float>(distance * distance * kMargin)
                               : std::numeric_limits<float>::infinity();
}

/// How long a ray is for each step on an axis.
BoxTree::Point BoxTree::GetLengths(const Point& direction)
{
    constexpr double kEndless = 1e200; // times any coordinate, it is still a number
    const auto invert = [](double step) { return std::abs(step) * kEndless > 1 ? 1 / step : kEndless; };
    return {invert(direction.x), invert(direction.y), invert(direction.z)};
}

BoxTree::Box::Box(const Point& lowest, const Point& highest)
{
    constexpr float kFar = std::numeric_limits<float>::infinity();
    for (int axis = 0; axis < 3; ++axis)
    {
        minimum[axis] = static_cast<float>(lowest[axis]);
        maximum[axis] = static_cast<float>(highest[axis]);
        if (minimum[axis] > lowest[axis])
            minimum[axis] = std::nextafter(minimum[axis], -kFar);
        if (maximum[axis] < highest[axis])
            maximum[axis] = std::nextafter(maximum[axis], kFar);
    }
}

void BoxTree::Box::Extend(const Box& other)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        minimum[axis] = std::min(minimum[axis], other.minimum[axis]);
        maximum[axis] = std::max(maximum[axis], other.maximum[axis]);
    }
}

int BoxTree::Box::GetLongestAxis() const
{
    int axis = 0;
    for (int other : {1, 2})
        if (maximum[other] - minimum[other] > maximum[axis] - minimum[axis])
            axis = other;
    return axis;
}

void BoxTree::Node::Add(const Box& box, std::uint32_t index)
{
    for (int axis = 0; axis < 3; ++axis)
    {
        minimum[axis][count] = box.minimum[axis];
        maximum[axis][count] = box.maximum[axis];
    }
    inside[count++] = index;
}

/// Returns the index of the node that holds them, or of the only one.
std::uint32_t BoxTree::Build(std::span<Item> items)
{
    if (items.size() == 1)
        return items.front().number | Node::kItem;
    const auto index = static_cast<std::uint32_t>(m_nodes.size());
    m_nodes.emplace_back();
    const auto divide = [&](const auto& self, std::span<Item> part, int halvings) -> void
    {
        Box box = part.front().box;
        for (const Item& item : part)
            box.Extend(item.box);
        if (halvings == 0 || part.size() == 1)
        {
            const std::uint32_t inside = Build(part);
            m_nodes[index].Add(box, inside);
            return;
        }
        const int axis = box.GetLongestAxis();
        const std::size_t half = part.size() / 2;
        std::ranges::nth_element(part, part.begin() + half, {},
            [axis](const Item& item) { return item.box.minimum[axis] + item.box.maximum[axis]; });
        self(self, part.first(half), halvings - 1);
        self(self, part.subspan(half), halvings - 1);
    };
    divide(divide, items, 2);
    return index;
}

/// How far along a ray it comes as near to the boxes as the distance, infinite where it doesn't. `lengths` are from
/// `GetLengths`.
BoxTree::Node::Row BoxTree::GetEntries(const Node& node, double distance, const Point& start, const Point& lengths)
{
    constexpr double kRoom = 1e-9; // so that rounding loses no box
    std::array<double, 4> entries{};
    std::array<double, 4> exits;
    exits.fill(std::numeric_limits<float>::max());
    for (int axis = 0; axis < 3; ++axis)
    {
        const double low = start[axis] + distance + kRoom;
        const double high = start[axis] - distance - kRoom;
        for (int i = 0; i < 4; ++i)
        {
            const double toLow = (node.minimum[axis][i] - low) * lengths[axis];
            const double toHigh = (node.maximum[axis][i] - high) * lengths[axis];
            entries[i] = std::max(entries[i], std::min(toLow, toHigh));
            exits[i] = std::min(exits[i], std::max(toLow, toHigh));
        }
    }
    Node::Row distances;
    for (int i = 0; i < 4; ++i)
        distances[i] = entries[i] <= exits[i] ? static_cast<float>(entries[i]) : std::numeric_limits<float>::infinity();
    return distances;
}
} // namespace cadcam

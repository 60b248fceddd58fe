#include "qdVerifierCore/src/workpiece/WireCuts.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
namespace
{
using Vector = WireCuts::Vector;
using Box = OrderedBoxes::Box;

/// Whether a point lies in front of a triangle's plane.
bool IsInFront(const Vector& a, const Vector& b, const Vector& c, const Vector& point)
{
    return Dot(Cross(b - a, c - a), point - a) > 0;
}

bool GoesThroughTriangle(const Vector& from, const Vector& to, const Vector& a, const Vector& b, const Vector& c)
{
    const bool side = IsInFront(from, to, a, b);
    return IsInFront(a, b, c, from) != IsInFront(a, b, c, to) && side == IsInFront(from, to, b, c) &&
           side == IsInFront(from, to, c, a);
}

/// Between both triangles of which the way consists.
bool GoesThrough(const Vector& from, const Vector& to, const WireWay& way)
{
    const auto& [start, end] = way;
    return GoesThroughTriangle(from, to, start.first, start.second, end.second) !=
           GoesThroughTriangle(from, to, start.first, end.second, end.first);
}
} // namespace

void WireCuts::Add(const WireWay& way, double radius)
{
    constexpr double kMostSteps = 1000;
    m_ways.resize(m_count);
    m_boxes.Truncate(m_count);
    const double twist = Length(way.end.GetWire() - way.start.GetWire());
    const double steps = std::clamp(std::ceil(twist / radius), 1.0, kMostSteps);
    for (double i = 0; i < steps; ++i)
    {
        const WireWay& step = m_ways.emplace_back(way.At(i / steps), way.At((i + 1) / steps));
        Box box;
        for (const Vector& corner : {step.start.first, step.start.second, step.end.first, step.end.second})
            box.Extend(cadcam::qdTPoint3d<float>(corner));
        m_boxes.Add(box);
    }
    m_count = m_ways.size();
}

bool WireCuts::HavePassed(std::span<const cadcam::qdTPoint3d<float>> line) const
{
    Box space;
    for (const auto& point : line)
        space.Extend(point);
    bool havePassed = false;
    m_boxes.ForEach(space,
        [&](std::size_t way)
        {
            bool isBehind = false;
            for (std::size_t i = 1; i < line.size() && !havePassed && way < m_count; ++i)
                isBehind ^= GoesThrough(Vector(line[i - 1]), Vector(line[i]), m_ways[way]);
            havePassed |= isBehind;
        });
    return havePassed;
}
} // namespace Verifier

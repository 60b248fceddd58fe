/*
 * Collects debugging shapes in named groups that the whole process shares, and hands them to
 * whoever draws. One mutex guards the registry of names, and each group has another for its
 * shapes. Calls for all groups take the registry's mutex first and then the group's, an order that
 * new code has to keep to avoid a deadlock.
 */
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

#include "platform/qdProcess.h"

#include <map>

namespace Verifier
{
namespace
{
/// Groups are never taken out, so that references to them stay good.
struct Registry
{
    std::mutex mutex;
    // A map leaves its elements in place when others are added, which the references handed out by
    // Get rely on.
    std::map<std::string, qdvDebugDrawGroup> groups;
};

Registry& GetRegistry()
{
    return platform::GetOfProcess<Registry>(); // hosts may keep engines in objects with static lifetime
}
} // namespace

qdvDebugDrawGroup& qdvDebugDrawGroup::Get(const std::string& name)
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    // Makes a missing group in place. The lock covers just this lookup; later calls on the group
    // take its own mutex.
    return registry.groups[name];
}

void qdvDebugDrawGroup::VisitAll(const std::function<void(const Shapes&)>& visit)
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    // The visitor runs with the registry and the group locked. It must not call Get, ClearAll or
    // methods of that group, as these mutexes aren't recursive.
    for (const auto& [name, group] : registry.groups)
        group.Visit(visit);
}

void qdvDebugDrawGroup::ClearAll()
{
    Registry& registry = GetRegistry();
    const std::lock_guard lock(registry.mutex);
    // Empties the groups but keeps them registered, so references held by callers remain usable.
    for (auto& [name, group] : registry.groups)
        group.Clear();
}

void qdvDebugDrawGroup::AddPoint(const Place& place, float size, const Color& color)
{
    const std::lock_guard lock(m_mutex);
    m_shapes.points.push_back({place, size, color});
}

void qdvDebugDrawGroup::AddLine(const Place& from, const Place& to, const Color& color, float width)
{
    const std::lock_guard lock(m_mutex);
    m_shapes.lines.push_back({from, to, width, color});
}

void qdvDebugDrawGroup::AddTriangle(const std::array<Place, 3>& corners, const Color& color)
{
    const std::lock_guard lock(m_mutex);
    m_shapes.triangles.push_back({corners, color});
}

void qdvDebugDrawGroup::AddText(const Place& place, std::wstring text, const Color& color)
{
    const std::lock_guard lock(m_mutex);
    m_shapes.texts.push_back({place, std::move(text), color});
}

void qdvDebugDrawGroup::AddBox(const Box& box, const Color& color, float width, const MATH::Frame<float>& frame)
{
    if (!box.IsInitialized())
        return;
    const Place corners[] = {box.GetMinimum(), box.GetMaximum()};
    // Four parallel edges for each axis, 12 in all; the two bits of edge choose the ends on the
    // other two axes. Axis 0 with edge 2 runs along x at the lowest y and highest z.
    for (int axis = 0; axis < 3; ++axis)
        for (int edge = 0; edge < 4; ++edge)
        {
            Place from = corners[0];
            from[(axis + 1) % 3] = corners[edge & 1][(axis + 1) % 3];
            from[(axis + 2) % 3] = corners[edge >> 1][(axis + 2) % 3];
            Place to = from;
            to[axis] = corners[1][axis];
            // AddLine locks for itself, so holding the mutex around the loop would deadlock. A
            // visit in between may see part of the box.
            AddLine(frame.Transform(from), frame.Transform(to), color, width);
        }
}

void qdvDebugDrawGroup::AddFaces(const Box& box, const Color& color)
{
    if (!box.IsInitialized())
        return;
    const Place corners[] = {box.GetMinimum(), box.GetMaximum()};
    for (int axis = 0; axis < 3; ++axis)
        for (const int side : {0, 1})
        {
            const auto getCorner = [&](int next, int last)
            {
                Place corner;
                corner[axis] = corners[side][axis];
                corner[(axis + 1) % 3] = corners[next][(axis + 1) % 3];
                corner[(axis + 2) % 3] = corners[last][(axis + 2) % 3];
                return corner;
            };
            // The side swaps the middle corner so that both triangles are counter-clockwise from
            // outside. On the upper x side the corners go (0, 0), (1, 0), (1, 1) in y and z; on
            // the lower one (0, 0), (0, 1), (1, 1).
            AddTriangle({getCorner(0, 0), getCorner(side, 1 - side), getCorner(1, 1)}, color);
            AddTriangle({getCorner(0, 0), getCorner(1, 1), getCorner(1 - side, side)}, color);
        }
}

void qdvDebugDrawGroup::Clear()
{
    const std::lock_guard lock(m_mutex);
    m_shapes = {};
}

void qdvDebugDrawGroup::Visit(const std::function<void(const Shapes&)>& visit) const
{
    const std::lock_guard lock(m_mutex);
    // The shapes are passed by reference under the lock, so a visitor that needs them later has to
    // copy them.
    visit(m_shapes);
}
} // namespace Verifier

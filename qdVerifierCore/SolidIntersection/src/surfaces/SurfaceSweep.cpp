#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceSweep.h"

#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/src/tooltraces/qdvLinearToolTrace.h"

#include <algorithm>
#include <cmath>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Quaternion = MATH::Quaternion<double>;

Quaternion GetRotation(const MATH::Frame<float>& frame)
{
    const MATH::Quaternion<float>& q = frame.rotation;
    return Quaternion{q.w, q.x, q.y, q.z}.Normalized();
}

double GetAngle(const Quaternion& from, const Quaternion& to)
{
    const Quaternion turn = to * from.Conjugated();
    return 2 * std::atan2(std::hypot(turn.x, turn.y, turn.z), std::abs(turn.w));
}
} // namespace

std::vector<SurfaceStep> DivideIntoSteps(
    const qdvLinearToolTrace& move, const ClosedSurface& surface, const TurnLimits& limits)
{
    const auto getMiddle = [&](const MATH::Frame<float>& frame)
    { return Vector(frame.position) + GetRotation(frame).Rotate(surface.middle); };
    const MATH::Frame<float> start = move.GetStartPosition();
    const MATH::Frame<float> end = move.GetEndPosition();
    constexpr double kNoTurn = 1e-6;
    const double angle = GetAngle(GetRotation(start), GetRotation(end));
    if (angle <= kNoTurn)
        return {{GetRotation(start), getMiddle(start), getMiddle(end)}};

    const int count = CountTurnSteps(angle, surface.radius, limits);
    std::vector<SurfaceStep> steps;
    for (int i = 0; i <= count; ++i)
    {
        const double startTime = i == 0 ? 0 : (i - 0.5) / count;
        const double endTime = i == count ? 1 : (i + 0.5) / count;
        steps.push_back({GetRotation(move.GetPositionAt(static_cast<float>(i) / static_cast<float>(count))),
            i == 0 ? getMiddle(start) : steps.back().to, getMiddle(move.GetPositionAt(static_cast<float>(endTime))),
            startTime, endTime});
    }
    return steps;
}

SurfaceSweep::SurfaceSweep(const ClosedSurface& surface, const SurfaceStep& step)
    : m_surface(surface), m_step(step), m_way(step.to - step.from)
{
    const Vector x = step.rotation.Rotate({1, 0, 0});
    const Vector y = step.rotation.Rotate({0, 1, 0});
    const Vector z = step.rotation.Rotate({0, 0, 1});
    m_points.reserve(surface.points.size());
    for (const Vector& point : surface.points)
    {
        const Vector p = point - surface.middle;
        m_points.push_back(step.from + x * p.x + y * p.y + z * p.z);
    }
    const Vector wayInTool = step.rotation.Conjugated().Rotate(m_way);
    m_looksAhead.reserve(surface.triangles.size());
    for (const ClosedSurface::Triangle& triangle : surface.triangles)
        m_looksAhead.push_back(Dot(triangle.normal, wayInTool) > 0);
}

geom::TAlignedBox3<float> SurfaceSweep::GetBox() const
{
    geom::TAlignedBox3<float> box;
    for (const Vector& point : m_points)
        box.Extend(cadcam::qdTPoint3d<float>(point));
    const cadcam::qdTPoint3d<float> way(m_way);
    box.Extend({box.min + way, box.max + way});
    return box;
}

void SurfaceSweep::AddTo(NailCrossings& crossings) const
{
    using GridPoint = NailCrossings::GridPoint;
    const std::vector<GridPoint> start = crossings.ToGrid(m_points, {});
    const std::vector<GridPoint> end = crossings.ToGrid(m_points, m_way);

    const auto& triangles = m_surface.triangles;
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const auto& [a, b, c] = triangles[i].corners;
        const std::vector<GridPoint>& points = m_looksAhead[i] ? end : start;
        crossings.AddTriangle(points[a], points[b], points[c], i);
    }
    const auto& edges = m_surface.edges;
    for (std::uint32_t i = 0; i < edges.size(); ++i)
    {
        const ClosedSurface::Edge& edge = edges[i];
        if (m_looksAhead[edge.left] == m_looksAhead[edge.right])
            continue;
        const std::uint32_t from = m_looksAhead[edge.left] ? edge.from : edge.to;
        const std::uint32_t to = m_looksAhead[edge.left] ? edge.to : edge.from;
        const auto name = static_cast<std::uint32_t>(triangles.size()) + i;
        crossings.AddTriangle(start[from], start[to], end[to], name);
        crossings.AddTriangle(start[from], end[to], end[from], name);
    }
}

Vector SurfaceSweep::GetNormal(std::uint32_t triangle, const Vector& place) const
{
    const auto count = static_cast<std::uint32_t>(m_surface.triangles.size());
    if (triangle >= count)
        return GetWallNormal(m_surface.edges[triangle - count], place);
    return GetFaceNormal(m_surface.triangles[triangle], m_looksAhead[triangle] ? m_way : Vector{}, place);
}

Vector SurfaceSweep::GetFaceNormal(const ClosedSurface::Triangle& face, const Vector& way, const Vector& place) const
{
    const Vector flat = m_step.rotation.Rotate(face.normal);
    Vector sum;
    for (int k = 0; k < 3; ++k)
    {
        const Vector next = m_points[face.corners[(k + 1) % 3]] + way - place;
        const Vector last = m_points[face.corners[(k + 2) % 3]] + way - place;
        const double share = std::max(Dot(Cross(next, last), flat), 0.0);
        sum += Vector(m_surface.cornerNormals[face.cornerNormals[k]]) * share;
    }
    const Vector normal = cadcam::Normalized(m_step.rotation.Rotate(sum));
    return normal == Vector{} ? flat : normal;
}

Vector SurfaceSweep::GetWallNormal(const ClosedSurface::Edge& edge, const Vector& place) const
{
    const Vector& from = m_points[edge.from];
    const Vector across = Cross(m_points[edge.to] - from, m_way);
    const double square = Dot(across, across);
    if (!(square > 0))
        return {};
    const Vector flat = across * ((m_looksAhead[edge.left] ? 1 : -1) / std::sqrt(square));
    const double share = std::clamp(Dot(Cross(place - from, m_way), across) / square, 0.0, 1.0);
    return cadcam::Normalized(
        GetWallEndNormal(edge, edge.from, flat) * (1 - share) + GetWallEndNormal(edge, edge.to, flat) * share);
}

/// Square to the way. Beside a sharp edge only one of the faces, or none, goes on in the wall.
Vector SurfaceSweep::GetWallEndNormal(
    const ClosedSurface::Edge& edge, std::uint32_t end, const Vector& wallNormal) const
{
    constexpr double kSoft = 0.9;
    for (const std::uint32_t side : {edge.left, edge.right})
    {
        const ClosedSurface::Triangle& face = m_surface.triangles[side];
        const int corner = face.corners[0] == end ? 0 : face.corners[1] == end ? 1 : 2;
        const Vector normal = m_step.rotation.Rotate(Vector(m_surface.cornerNormals[face.cornerNormals[corner]]));
        const Vector square = cadcam::Normalized(normal - m_way * (Dot(normal, m_way) / Dot(m_way, m_way)));
        if (Dot(square, wallNormal) > kSoft)
            return square;
    }
    return wallNormal;
}
} // namespace Verifier::SI

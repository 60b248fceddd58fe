#include "qdVerifierCore/src/deviation/DistanceFunctor.h"

#include "foundation/qdException.h"
#include "meshes/GetTriangles.h"
#include "qdVerifierCore/src/deviation/PullDownSurface.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Verifier::ge
{
namespace
{
using Triangles = std::vector<cadcam::TriangleTree::Triangle>;
using Crossings = std::vector<cadcam::TriangleTree::Crossing>;
} // namespace

DistanceFunctor::DistanceFunctor(std::vector<VerifierUtil::TargetData> targets, bool hasSeparateBodies)
    : m_targets(std::move(targets)), m_hasSeparateBodies(hasSeparateBodies)
{
}

bool DistanceFunctor::Prepare(Model model, bool pullDown, int signMode)
{
    if (std::exchange(m_model, model) != model)
    {
        m_surface = nullptr;
        m_preparation =
            std::async(std::launch::async, &DistanceFunctor::Build, m_targets, pullDown && model == Model::HeightField);
    }
    return std::exchange(m_signMode, signMode) != signMode;
}

void DistanceFunctor::WaitForPreparation()
{
    if (m_surface)
        return;
    const Surface& surface = m_preparation.get();
    m_surface = &surface.triangles;
    for (const std::string& note : surface.notes)
        LogLine() << note.c_str();
    if (m_surface->IsEmpty())
        misc::ThrowException("The targets have no triangles!");
}

DistanceFunctor::Surface DistanceFunctor::Build(const std::vector<VerifierUtil::TargetData>& targets, bool pullDown)
{
    Triangles all;
    std::vector<std::string> notes;
    for (std::size_t i = 0; i < targets.size(); ++i)
    {
        const auto owner = static_cast<std::int32_t>(i);
        const Triangles triangles =
            pullDown ? PullDown(*targets[i].mesh, owner, notes) : cadcam::GetTriangles(*targets[i].mesh, owner);
        if (triangles.empty())
            notes.push_back("Target does not contain a mesh!");
        all.insert(all.end(), triangles.begin(), triangles.end());
    }
    return {cadcam::TriangleTree(std::move(all)), std::move(notes)};
}

DistanceFunctor::Nearest DistanceFunctor::FindNearest(const ExactPoint& place) const
{
    return m_surface->FindNearest(place).value();
}

DistanceFunctor::Top DistanceFunctor::FindTop(const ExactPoint& place) const
{
    thread_local Crossings crossings;
    m_surface->FindCrossings(place, 2, crossings);
    if (crossings.empty()) // the last nails may stand on the end of the surface
        m_surface->FindCrossings(place, 2, crossings, true);
    Top top{-std::numeric_limits<double>::max(), 0};
    for (const auto& crossing : crossings)
        if (crossing.height > top.height)
            top = {crossing.height, crossing.owner};
    return top;
}

bool DistanceFunctor::IsBesideWall(const ExactPoint& place, const ExactPoint& step) const
{
    return IsBelowTop(place + step) != IsBelowTop(place - step);
}

Deviation DistanceFunctor::GetDistanceAt3x(const Point& point, float precision, bool hasZGouge) const
{
    constexpr double kStraightDown = -0.9986;
    const ExactPoint place(point);
    const Nearest nearest = FindNearest(place);
    const Top top = FindTop(place);
    const bool isBelow = top.height > place.z;
    const Deviation outside{static_cast<float>(nearest.distance), nearest.triangle->owner};
    const Deviation belowWall{static_cast<float>(-nearest.distance), nearest.triangle->owner};
    const Deviation belowTop{static_cast<float>(hasZGouge ? place.z - top.height : -nearest.distance), top.target};

    const ExactPoint direction =
        nearest.distance > 0 ? (nearest.point - place) / nearest.distance : nearest.triangle->GetNormal();
    if (direction.z == 0 && precision > nearest.distance)
    {
        const ExactPoint step = direction * precision;
        const bool isBelowAhead = IsBelowTop(place + step);
        const bool isBelowBehind = IsBelowTop(place - step);
        if (isBelow)
        {
            const ExactPoint beyond = isBelowAhead ? place - step * 2.0 : place + step * 2.0;
            return isBelowAhead != isBelowBehind && !IsBelowTop(beyond) ? belowWall : belowTop;
        }
        if (!isBelowAhead || !isBelowBehind)
            return outside;
        // a gap that is narrower than the nails are apart
        const Top ahead = FindTop(place + step);
        const Top behind = FindTop(place - step);
        return {static_cast<float>(place.z - (ahead.height + behind.height) / 2),
            behind.height < ahead.height ? ahead.target : behind.target};
    }

    if (!isBelow)
        return outside;
    if (precision <= nearest.distance)
        return belowTop;
    if (direction.z > 0)
        return belowWall;
    if (direction.z <= kStraightDown)
        return belowTop;
    const ExactPoint sideways = Normalized(ExactPoint{direction.x, direction.y, 0});
    return IsBesideWall(place, sideways * precision) ? belowWall : belowTop;
}

Deviation DistanceFunctor::GetDistanceAt5x(const Point& point, const Point& normal, const Point* toolAxis) const
{
    enum Mode
    {
        Refused = 0,
        BySurfaceNormal = 2,
        ByToolAxis = 3,
        Unsigned = 4,
        ByInsideTest = 5
    };
    constexpr double kOnSurface = 1e-6;

    const ExactPoint place(point);
    const Nearest nearest = FindNearest(place);
    const Deviation outside{static_cast<float>(nearest.distance), nearest.triangle->owner};
    const Deviation inside{static_cast<float>(-nearest.distance), nearest.triangle->owner};

    ExactPoint reference = nearest.triangle->GetNormal();
    switch (m_signMode)
    {
    case Refused:
        misc::ThrowException("Verifier::ge::DistanceFunctor::GetDistanceAt5x: Mode should not use DistToolComparer");
    case Unsigned:
        return outside;
    case ByInsideTest:
        if (nearest.distance <= kOnSurface)
            return {0, nearest.triangle->owner};
        return IsInside(place, normal) ? inside : outside;
    case BySurfaceNormal:
        reference = ExactPoint(normal);
        break;
    case ByToolAxis:
        if (toolAxis)
            reference = ExactPoint(*toolAxis);
        break;
    default:
        break;
    }
    return Dot(place - nearest.point, reference) < 0 ? inside : outside;
}

/// First along lines that meet the surface of the stock most steeply.
bool DistanceFunctor::IsInside(const ExactPoint& place, const Point& normal) const
{
    std::array<int, 3> axes{0, 1, 2};
    std::ranges::sort(axes, std::greater<>(), [&normal](int axis) { return std::abs(normal[axis]); });
    return m_surface->IsInside(place, axes, m_hasSeparateBodies);
}
} // namespace Verifier::ge

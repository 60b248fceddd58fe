#include "diagnostics/MovePicture.h"

#include "diagnostics/SelectedMove.h"
#include "foundation/qdException.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/intersection/qdvSweptBoxFinder.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace Verifier
{
namespace
{
constexpr qdvColorData kCollided{255, 0, 0, 191};
constexpr qdvColorData kChecked{0, 255, 128, 191};

/// The second colour over the first one, as far as it isn't transparent.
qdvColorData Mix(const qdvColorData& below, const qdvColorData& above)
{
    const auto mix = [share = above.alpha / 255.f](std::uint8_t a, std::uint8_t b)
    { return ((1 - share) * a + share * b) / 255; };
    return qdvColorData::FromFloats(
        mix(below.red, above.red), mix(below.green, above.green), mix(below.blue, above.blue), 1);
}

/// Of a thin part nothing is left to be checked.
bool IsGone(const qdvToolElement& element, float offset)
{
    const auto size = element.GetBox().GetSize();
    return std::min({size.x, size.y, size.z}) <= -2 * offset;
}

float GetPartOfMove(float t)
{
    return std::fmod(t, 1.f);
}
} // namespace

const PictureShapes& MovePicture::Update(const SelectedMove& selected, float time)
{
    m_shapes.lines.Clear();
    if (showsTool)
    {
        MakeSurface(selected);
        Animate(time);
        m_shapes.placements = GetPlacements(selected);
    }
    else
        m_shapes.placements.clear();
    if (!selected.engine.HasWorkpiece())
        return m_shapes;
    if (showsWay)
        m_shapes.AddWay(selected.trace, selected.engine.GetActiveWorkpiece(), qdvDebugDrawGroup::kYellow, 3);
    if (showsSweptBox)
        AddSweptBox(selected);
    return m_shapes;
}

bool MovePicture::CanInterpolate(const SelectedMove& selected)
try
{
    selected.trace.GetPositionAt(0.5f);
    return true;
}
catch (const misc::qdException&)
{
    return false;
}

MovePicture::Look MovePicture::GetLook(const SelectedMove& selected) const
{
    const auto& tolerances = selected.parameters.collisionTolerances;
    Look look{selected.tool.GetOriginal(), {}};
    for (std::size_t i = 0; i < look.parts.size(); ++i)
    {
        const qdvToolElementType part = FromIndex(i);
        if (showsCollisionElements && !GetToolElementBehavior(selected.behavior, part).MustNotTouch(selected.IsRapid()))
            continue;
        const float tolerance = selected.IsRapid()
                                    ? tolerances.m_rapid
                                    : qdvCollisionHandling::GetToolElementCollisionTolerance(part, tolerances);
        qdvColorData color = selected.engine.GetParameters().m_toolColors[i];
        if (selected.HasCollided(part))
            color = Mix(color, kCollided);
        else if (showsCollisionElements)
            color = Mix(color, kChecked);
        look.parts[i] = {color, showsCollisionElements ? -tolerance : 0};
    }
    return look;
}

void MovePicture::MakeSurface(const SelectedMove& selected)
{
    const Look look = GetLook(selected);
    if (m_look == look)
        return;
    m_look = look;
    m_shapes.surface.clear();
    const auto add = [&](const cadcam::qdTMesh<float>& mesh, const qdvColorData& color)
    {
        const Picture picture = MakePicture(mesh, color);
        m_shapes.surface.insert(m_shapes.surface.end(), picture.begin(), picture.end());
    };
    for (const qdvToolElement& element : selected.tool.GetElements())
    {
        const auto& part = look.parts[ToIndex(element.GetType())];
        if (part && part->offset == 0)
            add(element.GetMesh(), part->color);
        else if (part && !IsGone(element, part->offset))
            add(*qdvToolMeshUtility::CreateToolElementMesh(element, element.GetMeshTolerance(), part->offset),
                part->color);
    }
}

void MovePicture::Animate(float time)
{
    constexpr float kFastest = 0.25f; // of the move between two pictures; nobody sees where a faster tool goes
    static std::minstd_rand random;
    if (!isAnimated)
    {
        m_animationTime = 0;
        return;
    }
    const float step = time * animationSpeed;
    m_animationTime =
        GetPartOfMove(m_animationTime + (step > kFastest ? std::uniform_real_distribution<float>()(random) : step));
}

std::vector<PictureShapes::Frame> MovePicture::GetPlacements(const SelectedMove& selected) const
{
    constexpr float kMostTools = 200;
    const qdvToolTrace& trace = selected.trace;
    if (!CanInterpolate(selected))
        return {toolPosition < 0.5f ? trace.GetStartPosition() : trace.GetEndPosition()};

    const float middle = isAnimated ? GetPartOfMove(m_animationTime + toolPosition) : toolPosition;
    const int count = std::max(static_cast<int>(std::ceil(sweepDensity * kMostTools - 0.5f)), 1);
    if (count == 1 || sweepSize <= 0)
        return {trace.GetPositionAt(middle)};
    std::vector<PictureShapes::Frame> placements;
    for (int i = 0; i < count; ++i)
    {
        const float share = static_cast<float>(i) / static_cast<float>(count - 1);
        placements.push_back(
            trace.GetPositionAt(sweepSize >= 1 ? share : GetPartOfMove(middle + 1 + sweepSize * (share - 0.5f))));
    }
    return placements;
}

void MovePicture::AddSweptBox(const SelectedMove& selected)
{
    qdSweepBBox::Box box;
    qdvSweptBoxFinder finder;
    for (const auto& ofElement :
        finder.Find(selected.engine.GetSimulationList(), selected.index, selected.engine.GetActiveWorkpiece()))
        box.Extend(ofElement);
    m_shapes.lines.AddBox(box, qdvDebugDrawGroup::kOrange, 3);
}
} // namespace Verifier

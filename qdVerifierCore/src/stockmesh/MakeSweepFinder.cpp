#include "qdVerifierCore/src/stockmesh/MakeSweepFinder.h"

#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/FindPassingTime.h"
#include "qdVerifierCore/src/tooltraces/GetToolElementBehavior.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceUtil.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <limits>

namespace Verifier
{
namespace
{
using Vector = cadcam::qdTPoint3d<double>;

/// The solid that a tool sweeps in one move, with all of its parts that cut or add material. Empty for turning moves.
class Sweep
{
public:
    Sweep(const qdvListedMove& listed, const qdvWorkpiece& stock, const qdvAdditionalToolData& data,
        const EccentricSettings& settings)
        : m_trace(listed.move.GetTrace())
    {
        const auto& [move, tool, behavior, tracked, number] = listed;
        const auto& parameters = move.GetParameters();
        if (FindMoveSpindle(m_trace, parameters, tool, behavior, stock, {}, settings).mode != qdvMoveMode::Milling)
            return;
        for (const qdvToolElement& element : tool.GetElements())
        {
            const auto mode = GetToolElementBehavior(behavior, element.GetType()).GetMode(parameters.isRapid);
            if (mode == VerifierUtil::qdvMaterialMode::None || !data.HasToolElementProfileData(element.GetId()))
                continue;
            m_adds = mode == VerifierUtil::qdvMaterialMode::Add;
            m_profiles.push_back(&data.GetToolElementProfileData(element.GetId()));
        }
    }

    bool IsEmpty() const { return m_profiles.empty(); }
    bool AddsMaterial() const { return m_adds; }

    /// The point of the solid's surface that is nearest to a point outside the solid.
    Vector FindNearest(const Vector& from) const
    {
        constexpr float kFewest = 10;
        constexpr float kMost = 1000;
        float diameter = 0;
        for (const auto* profile : m_profiles)
            diameter = std::max(diameter, profile->GetDiameter());
        const float count = 2 * ToolTraceUtil::ComputeTipTranslationLength(m_trace) / diameter; // steps of a radius
        return FindNearest(from, FindPassingTime(static_cast<int>(std::clamp(count, kFewest, kMost)),
                                     [&](float time) { return Length(FindNearest(from, time) - from); }));
    }

private:
    /// The same for the tool at one time of the move.
    Vector FindNearest(const Vector& from, float time) const
    {
        const auto frame = m_trace.GetPositionAt(time);
        const Vector tip(frame.position);
        const Vector axis = Normalized(Vector(frame.GetAxis()));
        const double height = Dot(from - tip, axis);
        const Vector side = from - tip - axis * height;
        const double radius = Length(side);
        double least = std::numeric_limits<double>::infinity();
        Vector nearest;
        for (const auto* profile : m_profiles)
            for (const auto& piece : profile->GetElements())
            {
                const auto foot = cadcam::qdMinSquaredDistance::CalculateFoot<double>({radius, height}, *piece);
                if (foot.squaredDistance >= least)
                    continue;
                least = foot.squaredDistance;
                nearest = tip + axis * foot.point.y + (radius > 0 ? side * (foot.point.x / radius) : Vector());
            }
        return nearest;
    }

    const qdvToolTrace& m_trace;
    bool m_adds = false;
    std::vector<const qdvRevolvedToolElementProfileData*> m_profiles;
};
} // namespace

/// The nail tells which move has made the surface, but one of its neighbours may have swept deeper between the nails.
/// So the function looks at all these moves, from a point that lies `depth` behind the surface, on the side where the
/// tool wasn't: inside the material after a cut, outside of it if the move has added material. The solid that is
/// nearest to this point has made the surface.
Dual::SweepFinder MakeSweepFinder(const qdvWorkpiece& stock, const qdvSimulationList& simulation)
{
    return [&stock, &simulation, settings = EccentricSettings(), range = qdDebugSettings::GetSweepDistMoveRange()](
               Dual::Crossing& end, const Dual::Vector& place, float depth)
    {
        constexpr double kSmooth = 0.9; // the cosine of the angle between normals of one surface
        const auto last = static_cast<std::int64_t>(simulation.GetMoveList().GetCount()) - 1;
        if (!end.data || !simulation.FindMoveOfNail(end.data->GetMove()))
            return;
        const std::int64_t move = end.data->GetMove();
        const std::int64_t reach = std::clamp<std::int64_t>(range, 0, last);
        const Vector normal(end.normal);
        double least = 2 * depth; // anything farther away is another surface
        for (std::int64_t i = std::max<std::int64_t>(move - reach, 0); i <= std::min(move + reach, last); ++i)
        {
            const Sweep sweep(simulation.GetMove(i), stock, simulation.GetAdditionalToolData(), settings);
            if (sweep.IsEmpty())
                continue;
            const Vector towards = sweep.AddsMaterial() ? normal * -1.0 : normal;
            const Vector from = Vector(place) - towards * depth;
            const Vector nearest = sweep.FindNearest(from);
            const double distance = Length(nearest - from);
            if (distance >= least || Dot(nearest - from, towards) <= kSmooth * distance)
                continue;
            least = distance;
            end.position = Dual::Vector(nearest);
            end.normal = Dual::Vector((nearest - from) * ((sweep.AddsMaterial() ? -1 : 1) / distance));
        }
    };
}
} // namespace Verifier

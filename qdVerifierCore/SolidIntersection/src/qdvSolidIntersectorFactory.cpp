#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorFactory.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/SolidIntersection/src/classic/qdvSolidIntersector.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/ExportProfile.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace Verifier::qdvSolidIntersectorFactory
{
namespace
{
using Point = cadcam::qdTPoint2d<double>;

constexpr float kThinnest = 1e-6f; ///< parts that are flatter or narrower are dropped

/// Turns the lines and arcs of a profile, radius in x and height in y, into intersectors.
class Old3axIntersectorCreator : public cadcam::qd2dGeometryConstVisitor<double>
{
public:
    Old3axIntersectorCreator(const qdvSolidIntersectorStaticOptions& options, qdvHeightField2d& field)
        : m_collection(misc::MakeAutoPointer<qdvSolidIntersectorCollection>(options)),
          m_options(options),
          m_field(field)
    {
    }

    const misc::qdAutoPointer<qdvSolidIntersectorCollection>& GetCollection() const { return m_collection; }

    void Visit(const cadcam::qd2dContour<double>& contour) override
    {
        for (const auto& element : contour.GetElements())
            element->AcceptVisitor(*this);
    }

    void Visit(const cadcam::qd2dPolyLine<double>& polyLine) override
    {
        for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
            Visit(*line);
    }

    void Visit(const cadcam::qd2dPoint<double>&) override {}

    void Visit(const cadcam::qd2dLine<double>& line) override
    {
        const Point bottom = line.GetStartPoint();
        const Point top = line.GetEndPoint();
        const float height = static_cast<float>(top.y) - static_cast<float>(bottom.y);
        if (height < 0)
            Throw("invalid height!");

        // What narrows upwards hides behind its own bottom.
        if (static_cast<float>(top.x) <= static_cast<float>(bottom.x))
            CreateCylinder(bottom, height);
        else
            CreateCone(bottom, top, height);
    }

    void Visit(const cadcam::qd2dArc<double>& arc) override
    {
        const Point bottom = arc.GetStartPoint();
        const Point top = arc.GetEndPoint();
        const Point& center = arc.GetCenter();
        const bool bulgesDownwards = !arc.IsClockwise() && bottom.x <= top.x && top.y <= center.y + kThinnest;
        if (bottom.y > top.y || center.x < -kThinnest || bottom.x < center.x - kThinnest || !bulgesDownwards)
            Throw("not a sphere/torus!");
        CreateCorner(bottom, top, std::max(center.x, 0.0), arc.GetRadius());
    }

private:
    [[noreturn]] static void Throw(const char* text)
    {
        misc::ThrowException(
            (std::string("Verifier::qdvSolidIntersectorFactory::Old3axIntersectorCreator::Visit: ") + text).c_str());
    }

    template <class Shape>
    void Append(const Shape& shape, double heightAboveTip)
    {
        if (shape.GetRadius() <= m_largestRadius)
            return;
        m_largestRadius = shape.GetRadius();
        m_collection->AppendIntersector(misc::qdAutoPointer<qdvSolidIntersectorInterface>(
            new qdvSolidIntersector<Shape>(m_field, m_options, shape, static_cast<float>(heightAboveTip))));
    }

    void CreateCylinder(const Point& bottom, float height)
    {
        if (height > kThinnest)
            Append(SI::qdvDiscShape(static_cast<float>(bottom.x)), bottom.y);
    }

    void CreateCone(const Point& bottom, const Point& top, float height)
    {
        const float bottomRadius = std::max(static_cast<float>(bottom.x), 0.0f);
        const float topRadius = static_cast<float>(top.x);
        if (height > kThinnest && topRadius > bottomRadius && topRadius > kThinnest / 2)
            Append(SI::qdvConeShape(bottomRadius, topRadius, height), bottom.y);
    }

    void CreateCorner(const Point& bottom, const Point& top, double centerDistance, double cornerRadius)
    {
        const float radius = static_cast<float>(cornerRadius);
        const bool startsOnAxis = bottom.x <= kThinnest;
        const bool isHalfRound = std::abs(top.x - cornerRadius) <= kThinnest;
        if (centerDistance <= kThinnest && startsOnAxis && isHalfRound)
            Append(SI::qdvBallShape(radius), bottom.y);
        else
        {
            const float center = static_cast<float>(centerDistance);
            const float share = static_cast<float>((bottom.x - centerDistance) / cornerRadius);
            const float flat = center + radius * std::clamp(share, 0.0f, 1.0f);
            Append(SI::qdvCornerShape(center, radius, flat, std::max(static_cast<float>(top.x), flat)), bottom.y);
        }
    }

    misc::qdAutoPointer<qdvSolidIntersectorCollection> m_collection;
    const qdvSolidIntersectorStaticOptions& m_options;
    qdvHeightField2d& m_field;
    float m_largestRadius = 0;
};

cadcam::qd2dContour<double> GetProfile(const SI::qdvConvexSolid& solid)
{
    cadcam::qd2dContour<double> profile;
    const auto& discs = solid.GetDiscs();
    Point from(0, discs.front().height + solid.GetMiddle());
    for (std::size_t i = 0; i < discs.size(); ++i)
    {
        const Point to(discs[i].radius, discs[i].height + solid.GetMiddle());
        if (i > 0 && solid.GetWalls()[i - 1].IsArc())
        {
            const SI::qdvConvexSolid::Wall& wall = solid.GetWalls()[i - 1];
            const Point center(wall.centerDistance, wall.centerHeight + solid.GetMiddle());
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<double>>(center, from, to, false));
        }
        else if (to != from)
            profile.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(from, to));
        from = to;
    }
    return profile;
}

/// For those who look for faults.
void Export(const SI::ConvexSolids& solids, float offset)
{
    static std::atomic<std::uint64_t> count = 0;
    for (std::size_t i = 0; i < solids.size(); ++i)
        ExportProfile("elementProfile_" + std::to_string(count++) + "_offset_" + std::to_string(offset) +
                          "_convexPart_" + std::to_string(i) + ".txt",
            GetProfile(solids[i]));
}

template <class Intersector, class Nails>
misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateForConvexSolids(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile, Nails& nails,
    float spacing)
{
    auto collection = misc::MakeAutoPointer<qdvSolidIntersectorCollection>(options);
    const double tolerance = GetContourTolerance(spacing, options.m_cuttingTolerance);
    SI::ConvexSolids solids = SI::MakeSolidsOfElement(profile, options.m_radialOffset, options.m_offset, tolerance);
    if (qdDebugSettings::GetExportToolProfiles() && options.m_interleaving.GetDivisionNumber() == 0)
        Export(solids, options.m_offset);
    for (SI::qdvConvexSolid& solid : solids)
        collection->AppendIntersector(
            misc::qdAutoPointer<qdvSolidIntersectorInterface>(new Intersector(nails, options, std::move(solid))));
    return collection;
}
} // namespace

misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateOld3axIntersectors(
    const qdvSolidIntersectorStaticOptions& options, const cadcam::qd2dContour<double>& profile,
    qdvHeightField2d& field)
{
    Old3axIntersectorCreator creator(options, field);
    profile.AcceptVisitor(creator);
    return creator.GetCollection();
}

misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateOneSidedIntersector(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile,
    qdvHeightField2d& field)
{
    const auto collection = CreateForConvexSolids<qdvSolidIntersectorOneSide>(
        options, profile, field, std::max(field.GetAxisX().spacing, field.GetAxisY().spacing));
    if (qdDebugSettings::GetDebugIntersectors())
        LogLine() << "thread " << options.m_interleaving.GetDivisionNumber() << "Created one-sided intersectors at "
                  << &*collection << ", offset " << options.m_offset;
    return collection;
}

misc::qdAutoPointer<qdvSolidIntersectorCollection> CreateTwoSidedIntersectors(
    const qdvSolidIntersectorStaticOptions& options, const qdvRevolvedToolElementProfileData& profile,
    qdvListSurface& board)
{
    if (qdDebugSettings::GetDebugIntersectors())
        LogLine() << "thread " << options.m_interleaving.GetDivisionNumber()
                  << " Creating two-sided intersectors, offset " << options.m_offset;
    return CreateForConvexSolids<qdvSolidIntersectorTwoSides>(
        options, profile, board, std::max(board.GetFirstAxis().spacing, board.GetSecondAxis().spacing));
}

double GetContourTolerance(float spacing, float cuttingTolerance)
{
    constexpr double kSmallestShare = 1e-4; // the setting comes unchecked
    const double tolerance = std::max(qdDebugSettings::GetToolContourToleranceMultiplier(), kSmallestShare) * spacing;
    return cuttingTolerance > 0 ? std::min(tolerance, cuttingTolerance * 0.5) : tolerance;
}
} // namespace Verifier::qdvSolidIntersectorFactory

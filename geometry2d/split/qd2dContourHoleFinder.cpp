#include "geometry2d/split/qd2dContourHoleFinder.h"

#include "geometry2d/intersect/qd2dIntersectionKernels.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

namespace cadcam
{
namespace
{
/// Follows a profile whose pieces don't turn back in y, so that their ends tell all.
class DescentVisitor : public qd2dElementVisitor<double>
{
public:
    explicit DescentVisitor(double tolerance) : m_tolerance(tolerance) {}

    void Visit(const qd2dArc<double>& arc) override { Follow(arc); }
    void Visit(const qd2dLine<double>& line) override
    {
        const bool isOnAxis = line.GetStartPoint().x <= m_tolerance && line.GetEndPoint().x <= m_tolerance;
        if (!isOnAxis)
            Follow(line);
    }
    void Visit(const qd2dPoint<double>&) override {}

    bool hasDescended = false;

private:
    void Follow(const qd2dGeometry<double>& piece)
    {
        const qdTPoint2d<double> start = piece.GetStartPoint();
        if (m_previousEnd && Length(start - *m_previousEnd) > m_tolerance)
            m_highest = kLowest;
        Reach(start.y);
        Reach(piece.GetEndPoint().y);
        m_previousEnd = piece.GetEndPoint();
    }

    void Reach(double height)
    {
        hasDescended |= m_highest > height + m_tolerance;
        m_highest = std::max(m_highest, height);
    }

    static constexpr double kLowest = std::numeric_limits<double>::lowest();

    double m_tolerance;
    double m_highest = kLowest; ///< since the last gap
    std::optional<qdTPoint2d<double>> m_previousEnd;
};
} // namespace

bool qd2dContourHoleFinder::HasHole(const qd2dContour<double>& profile)
{
    if (profile.IsEmpty())
        return false;
    constexpr double kShare = 1e-5;
    DescentVisitor visitor(kShare * GetMaxAbsCoordinate(profile));
    qd2dGeometryYMonotoneSplitter<double>::Split(profile).AcceptVisitor(visitor);
    return visitor.hasDescended;
}
} // namespace cadcam

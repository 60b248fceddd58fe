#include "geometry2d/split/qd2dMonotoneContourConvexSplitter.h"

#include "foundation/qdException.h"
#include "geometry2d/measure/qd2dGeometryTangentCalc.h"
#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qdGeometryCopy.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dGeometryMonotoneSplitter.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qd2dMonotoneContourConvexSplitter
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Geometry = qd2dGeometry<double>;
using TangentCalc = qd2dGeometryTangentCalc<double>;

constexpr double kTolerance = 1e-12;

class PartCollector : public qd2dElementVisitor<double>
{
public:
    explicit PartCollector(const Contour& contour)
    {
        constexpr double kShare = 1e-6;
        const auto box = contour.GetBoundingBox();
        m_gap = kShare * std::max(box.GetWidth(), box.GetHeight());
    }

    using qd2dElementVisitor::Visit;

    void Visit(const qd2dLine<double>& line) override
    {
        if (AreNear(line.GetStartPoint(), line.GetEndPoint()))
            return;
        if (line.GetStartPoint().y - kTolerance > line.GetEndPoint().y)
            misc::ThrowException("Line is not y-monotone! Can't split contour into convex parts.");
        Take(line);
    }
    void Visit(const qd2dArc<double>& arc) override
    {
        if (IsNegligible(arc, kTolerance))
            return;
        if (arc.IsClockwise())
            TakeClockwiseArc(arc);
        else
            Take(arc);
    }
    void Visit(const qd2dPoint<double>&) override {}

    std::vector<Contour> parts;

protected:
    void Take(const Geometry& element)
    {
        const bool continues = !parts.empty() && AreNear(parts.back().GetEndPoint(), element.GetStartPoint()) &&
                               CanFollow(*parts.back().GetElements().back(), element);
        if (!continues)
            parts.emplace_back();
        parts.back().AddGeometry(qdGeometryCopy::Copy(element));
    }

private:
    virtual bool CanFollow(const Geometry& last, const Geometry& next) const = 0;
    virtual void TakeClockwiseArc(const qd2dArc<double>& arc) = 0;

    bool AreNear(const Point& a, const Point& b) const
    {
        return std::abs(a.x - b.x) <= m_gap && std::abs(a.y - b.y) <= m_gap;
    }

    double m_gap;
};

class ConvexPartCollector : public PartCollector
{
public:
    ConvexPartCollector(const Contour& contour, double chordTolerance)
        : PartCollector(contour), m_chordTolerance(chordTolerance)
    {
    }

private:
    bool CanFollow(const Geometry& last, const Geometry& next) const override
    {
        const Point arrival = TangentCalc::GetEndDirection(last);
        const auto turnsLeft = [&](const Point& direction)
        { return Cross(arrival, direction) >= -kTolerance && Dot(arrival, direction) >= -kTolerance; };
        return turnsLeft(TangentCalc::GetStartDirection(next)) && turnsLeft(TangentCalc::GetEndDirection(next));
    }

    void TakeClockwiseArc(const qd2dArc<double>& arc) override
    {
        Visit(qd2dGeometryPolygonizer<double>::Polygonize(arc, m_chordTolerance));
    }

    double m_chordTolerance;
};

class YConvexPartCollector : public PartCollector
{
public:
    using PartCollector::PartCollector;

private:
    bool CanFollow(const Geometry& last, const Geometry& next) const override
    {
        return !RunsTo(-1, last) || !RunsTo(1, next);
    }

    static bool RunsTo(double side, const Geometry& element)
    {
        return side * TangentCalc::GetStartDirection(element).x > kTolerance ||
               side * TangentCalc::GetEndDirection(element).x > kTolerance;
    }

    /// In x these arcs may fall before they rise.
    void TakeClockwiseArc(const qd2dArc<double>& arc) override
    {
        const Contour pieces = qd2dGeometryXMonotoneSplitter<double>::Split(arc);
        for (const auto& piece : pieces.GetElements())
            Take(*piece);
    }
};

std::vector<Contour> CollectParts(const Contour& contour, PartCollector& collector)
{
    contour.AcceptVisitor(collector);
    return std::move(collector.parts);
}
} // namespace

std::vector<Contour> SplitIntoConvexParts(const Contour& contour, double chordTolerance)
{
    if (contour.IsEmpty())
        return {contour};
    ConvexPartCollector collector(contour, chordTolerance);
    return CollectParts(contour, collector);
}

std::vector<Contour> SplitIntoYConvexParts(const Contour& contour)
{
    if (contour.IsEmpty())
        return {contour};
    YConvexPartCollector collector(contour);
    return CollectParts(contour, collector);
}
} // namespace cadcam::qd2dMonotoneContourConvexSplitter

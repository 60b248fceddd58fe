/*
 * Answers questions about the elements of a profile, mostly by sending visitors through them. One
 * visitor notes which kinds of curves occur, the other whether a piece is too small; both only
 * ever set their flags, so one hit at any depth decides the answer. A fresh visitor serves each of
 * these queries, while the axis test just looks at the ends of a single line.
 */
#include "tools/profiles/qdProfileElements.h"

#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/shaping/qdArcCreation.h"

#include <cmath>

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using PolyLine = qd2dPolyLine<double>;

/// The kinds of curves that a profile holds at any depth.
class qd2dContourItemTypesInfo : public qd2dGeometryConstVisitor<double>
{
public:
    // Starts with the elements rather than with the profile itself, which would otherwise count as
    // nested.
    explicit qd2dContourItemTypesInfo(const Contour& profile) { VisitElements(profile); }

    // The segments of a polyline aren't looked into, so it sets no other flag.
    void Visit(const PolyLine&) override { hasNested = true; }
    void Visit(const Contour& contour) override
    {
        hasNested = true;
        VisitElements(contour);
    }
    void Visit(const qd2dArc<double>&) override { hasArc = true; }
    void Visit(const qd2dLine<double>&) override {}
    void Visit(const qd2dPoint<double>&) override { hasPoint = true; }

    bool hasPoint = false;
    bool hasArc = false;
    bool hasNested = false;

private:
    void VisitElements(const Contour& contour)
    {
        for (const auto& element : contour.GetElements())
            element->AcceptVisitor(*this);
    }
};

class DegeneratedSegmentsChecker : public qd2dElementVisitor<double>
{
public:
    explicit DegeneratedSegmentsChecker(double tolerance) : m_tolerance(tolerance) {}

    using qd2dElementVisitor<double>::Visit;

    void Visit(const PolyLine& polyLine) override
    {
        // A polyline of one point has no segment whose length could be measured, so it is counted
        // here.
        isDegenerate |= polyLine.GetPoints().size() == 1;
        qd2dElementVisitor<double>::Visit(polyLine);
    }
    void Visit(const qd2dArc<double>& arc) override { isDegenerate |= IsNegligible(arc, m_tolerance); }
    void Visit(const qd2dLine<double>& line) override { isDegenerate |= line.GetLength() <= m_tolerance; }
    void Visit(const qd2dPoint<double>&) override { isDegenerate = true; }

    bool isDegenerate = false;

private:
    double m_tolerance;
};

} // namespace

bool HasDegeneratedSegments(const qd2dGeometry<double>& geometry, double tolerance)
{
    DegeneratedSegmentsChecker checker(tolerance);
    geometry.AcceptVisitor(checker);
    return checker.isDegenerate;
}

bool ContainsPoint(const Contour& profile)
{
    return qd2dContourItemTypesInfo(profile).hasPoint;
}

bool ContainsArc(const Contour& profile)
{
    return qd2dContourItemTypesInfo(profile).hasArc;
}

bool ContainsNestedGeometry(const Contour& profile)
{
    return qd2dContourItemTypesInfo(profile).hasNested;
}

bool IsLineOnAxis(const qd2dGeometry<double>& geometry, double tolerance)
{
    // An arc may start and end on the axis and still bulge away from it, like a half circle from
    // (0, -5) to (0, 5), so only lines qualify.
    return IsLine(geometry) && std::abs(geometry.GetStartPoint().x) <= tolerance &&
           std::abs(geometry.GetEndPoint().x) <= tolerance;
}
} // namespace cadcam

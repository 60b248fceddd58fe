#include "tools/meshing/CreateSolidMesh.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"
#include "tools/meshing/CreateExtrudedMesh.h"
#include "tools/meshing/CreateRevolvedMesh.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"

namespace cadcam
{
namespace
{
using Contour = qd2dContour<double>;
using Point = qdTPoint2d<double>;
using Mesh = qdTMesh<double>;

/// A wire ends round at the bottom when it is long enough. One without end reaches far both ways.
Contour GetWireProfile(const qdWireSolidDefinition<double>& wire)
{
    constexpr double kFar = 10000;
    const double radius = wire.GetWireDiameter() / 2;
    const double bottom = wire.HasInfiniteLength() ? -kFar : 0;
    const double top = wire.HasInfiniteLength() ? kFar : wire.GetWireLength();
    const bool isRound = !wire.HasInfiniteLength() && radius <= top;
    const Point side{radius, isRound ? radius : bottom};

    Contour profile;
    if (isRound)
        profile.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(Point{0, radius}, Point{0, 0}, side, false));
    else
        profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(Point{0, bottom}, side));
    profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(side, Point{radius, top}));
    profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(Point{radius, top}, Point{0, top}));
    return profile;
}

class SolidMesher : public qdSolidDefinitionVisitorGetter<double>
{
public:
    SolidMesher(double tolerance, double growth) : m_tolerance(tolerance), m_growth(growth) {}

    const misc::qdAutoPointer<Mesh>& GetMesh() const { return m_mesh; }

    void Visit(const qdRevolvedSolidDefinition<double>& solid) override { Revolve(solid.GetProfile(), solid); }
    void Visit(const qdWireSolidDefinition<double>& solid) override { Revolve(GetWireProfile(solid), solid); }
    void Visit(const qdExtrudedSolidDefinition<double>& solid) override
    {
        m_mesh = CreateExtrudedMesh(solid, m_tolerance, m_growth);
    }
    void Visit(const qdMeshSolidDefinition<double>& solid) override
    {
        m_mesh = misc::MakeAutoPointer<Mesh>(solid.GetMesh());
    }
    void Visit(const qdContourTurningSolidDefinition<double>&) override { throw qdcadcamException(3414); }
    void Visit(const qdTurningSolidDefinition<double>&) override { throw qdcadcamException(2030); }
    void Visit(const qdSolidDefinition<double>&) override { throw qdcadcamException(2177); }

private:
    void Revolve(const Contour& profile, const qdSolidDefinition<double>& solid)
    {
        const Contour grown = qdRevolvedToolApproximationHelpers::ApproximateContour(profile, m_tolerance, -m_growth);
        m_mesh = CreateRevolvedMesh(
            qd2dGeometryPolygonizer<double>::Polygonize(grown, m_tolerance), m_tolerance, solid.GetUnits());
    }

    double m_tolerance;
    double m_growth;
    misc::qdAutoPointer<Mesh> m_mesh;
};
} // namespace

misc::qdAutoPointer<Mesh> CreateSolidMesh(const qdSolidDefinition<double>& solid, double tolerance, double growth)
{
    SolidMesher mesher(tolerance, growth);
    solid.AcceptVisitor(mesher);
    return mesher.GetMesh();
}
} // namespace cadcam

/*
 * Copies a curve whose kind is known only at run time. The curve calls the visitor's operation for
 * its kind, that operation builds a new object, and the visitor hands it over in a member.
 */
#include "geometry2d/qdGeometryCopy.h"

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"

namespace cadcam::qdGeometryCopy
{
namespace
{
template <class T>
class qd2dGeometryCopyVisitor : public qd2dGeometryConstVisitor<T>
{
public:
    void Visit(const qd2dPolyLine<T>& polyLine) override { Keep(polyLine); }
    void Visit(const qd2dContour<T>& contour) override { Keep(contour); }
    void Visit(const qd2dArc<T>& arc) override { Keep(arc); }
    void Visit(const qd2dLine<T>& line) override { Keep(line); }
    void Visit(const qd2dPoint<T>& point) override { Keep(point); }

    // Carries the result out, since visiting returns nothing; a further visit replaces it.
    misc::qdAutoPointer<qd2dGeometry<T>> copy;

private:
    // Kind is the curve's own type, so the copy constructor sees the whole object and not just its
    // base. For a contour that constructor copies the elements in turn.
    template <class Kind>
    void Keep(const Kind& source)
    {
        copy = misc::MakeAutoPointer<Kind>(source);
    }
};
} // namespace

template <class T>
misc::qdAutoPointer<qd2dGeometry<T>> Copy(const qd2dGeometry<T>& geometry)
{
    qd2dGeometryCopyVisitor<T> visitor;
    geometry.AcceptVisitor(visitor);
    return visitor.copy;
}

template misc::qdAutoPointer<qd2dGeometry<float>> Copy(const qd2dGeometry<float>&);
template misc::qdAutoPointer<qd2dGeometry<double>> Copy(const qd2dGeometry<double>&);
} // namespace cadcam::qdGeometryCopy

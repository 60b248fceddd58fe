/*
 * Stores plane curves with Boost: lines, arcs, and contours made of them. The values of a line or
 * an arc are copied into local variables, passed through the archive, and on loading put together
 * to a new curve. A contour passes its list of elements directly. Boxes, limits and flags that the
 * curves don't need are written to keep the layout, and are read and dropped on loading.
 */
#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierCore/src/persistence/StoredPointers.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"

#include <boost/serialization/list.hpp>
#include <boost/serialization/version.hpp>

namespace Verifier
{
using StoredCurve = StoredBase<cadcam::qd2dGeometry<float>>;

/// A value with its range; the curves know their ranges themselves.
struct StoredClampedValue
{
    // The limits come before the value. Loading an arc reads them, but takes only the value.
    auto GetFields() { return std::tie(minimum, maximum, value); }

    float minimum;
    float maximum;
    float value;
};

/// The box of a curve, which is found anew.
struct StoredCurveBox
{
    auto GetFields() { return std::tie(minimum.x, minimum.y, maximum.x, maximum.y); }

    cadcam::qdTPoint2d<float> minimum;
    cadcam::qdTPoint2d<float> maximum;
};
} // namespace Verifier

BOOST_CLASS_VERSION(cadcam::qd2dContour<float>, 1)

namespace boost::serialization
{
template <class Archive, class Curve>
void SerializeBox(Archive& archive, const Curve& curve)
{
    // On loading, the box and the flag are read just to move on in the stream.
    Verifier::StoredCurveBox box;
    bool isStale = false;
    if (Archive::is_saving::value)
        box = {curve.GetBoundingBox().GetMinimum(), curve.GetBoundingBox().GetMaximum()};
    Verifier::SerializeAll(archive, box, isStale);
}

template <class Archive>
void serialize(Archive& archive, cadcam::qd2dLine<float>& line, unsigned int)
{
    // The base is stored as a StoredCurve and not with base_object, which would tell Boost of the
    // relation of the two classes. Without this call, Boost couldn't convert between pointers to
    // the base and to the line.
    void_cast_register<cadcam::qd2dLine<float>, cadcam::qd2dGeometry<float>>();
    Verifier::StoredCurve base;
    auto start = line.GetStartPoint();
    auto end = line.GetEndPoint();
    Verifier::SerializeAll(archive, base, start.x, start.y, end.x, end.y);
    SerializeBox(archive, line);
    if (Archive::is_loading::value)
        line = {start, end};
}

template <class Archive>
void serialize(Archive& archive, cadcam::qd2dArc<float>& arc, unsigned int)
{
    void_cast_register<cadcam::qd2dArc<float>, cadcam::qd2dGeometry<float>>();
    Verifier::StoredCurve base;
    auto center = arc.GetCenter();
    Verifier::StoredClampedValue radius{0, 3e38f, arc.GetRadius()};
    Verifier::StoredClampedValue startAngle{0, 360, arc.GetStartAngle()};
    Verifier::StoredClampedValue sweepAngle{-360, 360, arc.GetSweepAngle()};
    // The end points are stored beside the angles and handed to the new arc as they were, so they
    // aren't computed again with other rounding.
    auto start = arc.GetStartPoint();
    auto end = arc.GetEndPoint();
    bool isStale = false;
    bool flag = false;
    // A flag follows each of the two points. One variable serves for both, since saving writes
    // false and loading ignores it.
    Verifier::SerializeAll(archive, base, center.x, center.y, radius, startAngle, sweepAngle, start.x, start.y, isStale,
        end.x, end.y, isStale);
    SerializeBox(archive, arc);
    archive& flag;
    if (Archive::is_loading::value)
        arc = {center, radius.value, startAngle.value, sweepAngle.value, start, end};
}

template <class Archive>
void load_construct_data(Archive&, cadcam::qd2dArc<float>* arc, unsigned int)
{
    // Boost calls this for an arc that is loaded through a pointer, before it reads the values.
    // The arc made here is just a place for them, and serialize replaces it.
    new (arc) cadcam::qd2dArc<float>({}, 0, 0, 0);
}

/// Of lines, arcs and other contours.
template <class Archive>
void serialize(Archive& archive, cadcam::qd2dContour<float>& contour, unsigned int version)
{
    void_cast_register<cadcam::qd2dContour<float>, cadcam::qd2dGeometry<float>>();
    Verifier::StoredCurve base;
    float unusedNumber = 0;
    bool unusedFlag = false;
    // Contours of version 0 have a number and a flag between the elements and the box. They must
    // be read there, or the box would start at the wrong place.
    Verifier::SerializeAll(archive, base, contour.GetElements(), Verifier::When(version < 1, unusedNumber, unusedFlag));
    SerializeBox(archive, contour);
}
} // namespace boost::serialization

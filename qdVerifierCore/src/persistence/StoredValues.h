/*
 * Gives Boost the layout of points, rotations, frames, boxes, colours and axis scalings, with one
 * function for both directions. The order of the fields is the file format. Points and rotations
 * that are not finite are refused by an exception while loading, and nothing is tested while
 * saving.
 */
#pragma once

#include "qdVerifierCore/src/persistence/SerializeAll.h"
#include "qdVerifierCore/src/persistence/qdVerifierBIArchive.h"
#include "qdVerifierCore/src/persistence/qdVerifierBOArchive.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"
#include "qdverifiermath/Frame.h"
#include "qdverifiermath/IsFinite.h"

#include <boost/serialization/split_free.hpp>

#include <cmath>

namespace Verifier
{
/// Throws for what is no axis, with which an engine could do nothing any more.
inline void CheckAxis(VerifierUtil::TurningRotaryAxis axis)
{
    CheckStored(axis >= VerifierUtil::X_AXIS && axis <= VerifierUtil::Z_AXIS);
}
} // namespace Verifier

/// How the small values look that are everywhere in stored states.
namespace boost::serialization
{
template <class Archive>
void serialize(Archive& archive, cadcam::qdTPoint3d<float>& point, unsigned int)
{
    Verifier::SerializeAll(archive, point.x, point.y, point.z);
    if (Archive::is_loading::value && !IsFinite(point))
        Verifier::ThrowUnknownFormat();
}

template <class Archive>
void serialize(Archive& archive, MATH::Quaternion<float>& rotation, unsigned int)
{
    Verifier::SerializeAll(archive, rotation.w, rotation.x, rotation.y, rotation.z);
    // A component that is infinite or not a number spoils the length, so one test covers all four.
    if (Archive::is_loading::value && !std::isfinite(rotation.GetLength()))
        Verifier::ThrowUnknownFormat();
}

template <class Archive>
void serialize(Archive& archive, MATH::Frame<float>& frame, unsigned int)
{
    // Both parts bring their own tests for loading.
    Verifier::SerializeAll(archive, frame.position, frame.rotation);
}

template <class Archive>
void serialize(Archive& archive, cadcam::qd3dBoundingBox<float>& box, unsigned int)
{
    // The corners go through copies, and the box itself is replaced on loading alone.
    auto minimum = box.GetMinimum();
    auto maximum = box.GetMaximum();
    Verifier::SerializeAll(archive, minimum, maximum);
    // Corners that are crossed in x stand for an empty box: a minimum of 1 and a maximum of -1
    // give a default one.
    if (Archive::is_loading::value)
        box =
            minimum.x > maximum.x ? cadcam::qd3dBoundingBox<float>() : cadcam::qd3dBoundingBox<float>(minimum, maximum);
}

template <class Archive>
void serialize(Archive& archive, Verifier::qdvColorData& color, unsigned int)
{
    Verifier::SerializeAll(archive, color.red, color.green, color.blue, color.alpha);
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdFieldCoordinateScaling& axis, unsigned int)
{
    // Nothing is tested here, so a reader has to check count and spacing before using them, as
    // GetLines does for turned nails.
    Verifier::SerializeAll(archive, axis.count, axis.spacing, axis.length, axis.start);
}
} // namespace boost::serialization

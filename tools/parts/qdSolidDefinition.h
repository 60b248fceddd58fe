#pragma once

#include "foundation/qdMeasurable.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
/// The body of one tool part, in the part's own frame: the tool axis is +z.
template <>
class QD_API qdSolidDefinition<double> : public measures::qdMeasurable
{
public:
    using measures::qdMeasurable::qdMeasurable;

    virtual qd3dBoundingBox<double> GetBoundingBox() const = 0;

    virtual void AcceptVisitor(qdSolidDefinitionVisitorGetter<double>& visitor) const = 0;

    virtual double GetHeight() const; ///< 0 for an empty solid

    /// Takes what it shares with its copies or with the host for its own.
    virtual void StopSharing() {}

    /// The x and z extents of the bounding box.
    virtual qd2dBoundingBox<double> GetProfileBoundingBox() const;
};
} // namespace cadcam

#pragma once

#include "foundation/qdMeasurable.h"
#include "qdVerifierGeom/qd2dBoundingBox.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "tools/parts/qdSolidDefinitionVisitorGetter.h"

namespace cadcam
{
/// The body of one tool part, in the part's own frame: the tool axis is +z.
template <class T>
class QD_API qdSolidDefinition : public measures::qdMeasurable
{
public:
    using measures::qdMeasurable::qdMeasurable;

    virtual qd3dBoundingBox<T> GetBoundingBox() const = 0;

    virtual void AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const = 0;

    virtual T GetHeight() const; ///< 0 for an empty solid

    /// The x and z extents of the bounding box.
    virtual qd2dBoundingBox<T> GetProfileBoundingBox() const;
};

extern template class qdSolidDefinition<double>;
} // namespace cadcam

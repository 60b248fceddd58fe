#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdMeasurable.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "tools/parts/qdToolPartDefinitionVisitor.h"

#include <cstdint>

namespace cadcam
{
class qdToolBranchVisitor;
class qdToolVisitor;

/// Names the parts of a tool; the values combine with `|`.
enum qdToolPartMask : std::uint32_t
{
    kCuttingPart = 1,
    kNonCuttingPart = 2, ///< the shaft
    kArborPart = 4,
    kHolderPart = 8
};

/// The base of every tool that a host hands to the engine. A tool points along +z, from its tip at the bottom to its
/// holder.
class QD_API qdTool : public measures::qdMeasurable
{
public:
    using measures::qdMeasurable::qdMeasurable;

    /// A copy with its kind; throws `qdcadcamError::UnknownToolType` for a tool that names none.
    virtual misc::qdAutoPointer<qdTool> Clone() const;

    /// Takes parts, matrices and meshes of its own where it shares them with copies or with the host, who may have
    /// changed them: throws a `misc::qdException` when they are no good.
    virtual void StopSharing() {}

    virtual const qdHolderDefinition<double>& GetHolder() const = 0;
    virtual const qdArborDefinition<double>& GetArbor() const = 0;

    /// What the parts in the mask take up; empty when there are none.
    virtual qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const = 0;

    virtual void AcceptVisitor(qdToolBranchVisitor& visitor) const = 0;
    virtual void AcceptVisitor(qdToolVisitor& visitor) const = 0;

    virtual double GetShoulderLength() const; ///< from the tip to the top of the shaft
    virtual double GetOverallLength() const;  ///< from the tip to the top of the arbor
    virtual double GetFluteLength() const { return GetPartsHeight(kCuttingPart); }

    /// The height of the parts in the mask together, 0 when there are none.
    double GetPartsHeight(std::uint32_t partMask) const;

protected:
    /// One step of a bounding box whose parts stand on each other, called from the bottom part to the top: puts the
    /// part on `stack`, and into `result` when the mask names it. Parts above the highest one in the mask change
    /// nothing.
    static void StackPartBox(qd3dBoundingBox<double>& stack, qd3dBoundingBox<double>& result, std::uint32_t partMask,
        const qd3dBoundingBox<double>& partBox, qdToolPartMask part);
};
} // namespace cadcam

#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/qdTool.h"
#include "tools/qdToolFamily.h"
#include "tools/qdToolKind.h"

#include <utility>
#include <vector>

namespace cadcam
{
/// A tool put together from any number of parts, each where its matrix puts it. It shares parts and matrices with its
/// copies and with the host.
///
/// For a mesh, put a `qdMeshSolidDefinition` into a part. A new matrix is the identity and leaves it where it is.
class QD_API qdGenericTool : public qdToolKind<qdGenericTool, qdToolFamily<qdGenericTool, qdTool>>
{
public:
    using Placement = qdMatrix<double, 4, 4>;
    template <class Part>
    using PlacedParts = std::vector<std::pair<misc::qdAutoPointer<Part>, misc::qdAutoPointer<Placement>>>;

    using HolderParts = PlacedParts<qdHolderDefinition<double>>;
    using ArborParts = PlacedParts<qdArborDefinition<double>>;
    using NonCuttingParts = PlacedParts<qdNonCuttingPartDefinition<double>>;
    using CuttingParts = PlacedParts<qdCuttingPartDefinition<double>>;

    qdGenericTool(); ///< metric and without parts

    /// Throws `misc::qdException` when a matrix does more than turn, mirror and move.
    qdGenericTool(const HolderParts& holders, const ArborParts& arbors, const NonCuttingParts& nonCuttingParts,
        const CuttingParts& cuttingParts, Units units);

    static bool IsIsometric(const Placement& matrix);

    virtual const HolderParts& GetHolderParts() const { return m_holders; }
    virtual const ArborParts& GetArborParts() const { return m_arbors; }
    virtual const CuttingParts& GetCuttingParts() const { return m_cuttingParts; }
    virtual const NonCuttingParts& GetNonCuttingParts() const { return m_nonCuttingParts; }

    /// From the lowest part origin to the highest part top, as if no part were turned.
    virtual double GetHolderPartsHeight() const;
    virtual double GetArborPartsHeight() const;

    /// Both throw: there may be none or many.
    const qdHolderDefinition<double>& GetHolder() const override;
    const qdArborDefinition<double>& GetArbor() const override;

    void StopSharing() override;
    qd3dBoundingBox<double> GetBoundingBox(std::uint32_t partMask) const override;

protected:
    /// Takes parts and matrices of its own first, so that those of others stay as they are.
    void Scale(Units newUnits, const double& factor) override;

private:
    HolderParts m_holders;
    ArborParts m_arbors;
    NonCuttingParts m_nonCuttingParts;
    CuttingParts m_cuttingParts;
};
} // namespace cadcam

#pragma once

#include "qdVerifierCore/src/workpiece/qdvListSurface.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <array>

namespace Verifier
{
/// The stock for five-axis milling: a board of nails along Z and, when three directions are on, two more along X and Y.
/// Material may overhang, and steep walls are as exact as flat ones.
class qdvExtFieldWorkpiece : public qdvWorkpiece
{
public:
    qdvExtFieldWorkpiece();
    ~qdvExtFieldWorkpiece() override;

    /// To be chosen before the grid is built.
    void Set3Ortho(bool threeDirections);
    bool Is3Ortho() const { return m_representation == VerifierUtil::QDV_FM_DEXELBLOCK; }

    /// The board whose nails run along X (0), Y (1) or Z (2); throws for anything else. Those along X and Y have no
    /// nails unless three directions are on.
    qdvListSurface& GetSurface(std::uint32_t direction);
    const qdvListSurface& GetSurface(std::uint32_t direction) const;

private:
    std::array<qdvListSurface, 3> m_surfaces;
};
} // namespace Verifier

#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <compare>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace Verifier
{
/// Counts the defects of a stock with three boards: grid points that lie in material for some of their three nails and
/// outside for others. Other stocks have none.
std::size_t CountNailDefects(const qdvExtFieldWorkpiece& stock);

/// The positions of the defects.
std::vector<cadcam::qdTPoint3d<float>> FindNailDefects(const qdvExtFieldWorkpiece& stock);

/// A nail that disagrees with the two others at a defect, and the crossing line where it does.
struct NailFault
{
    std::uint32_t board;
    std::size_t nail;
    std::int32_t line;

    friend auto operator<=>(const NailFault&, const NailFault&) = default;
};

/// The faults in a region, sorted. Only for stocks with three boards. Nails that end exactly at a grid point are
/// ignored there, as rounding decides on which side they end. The host may stop it.
std::vector<NailFault> FindNailFaults(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region,
    qdKinetraVerifierProgressHandler* progressHandler = nullptr);

/// The height at which a line crosses a nail.
inline float GetLineHeight(std::int32_t line, float spacing)
{
    return static_cast<float>(line) * spacing;
}
} // namespace Verifier

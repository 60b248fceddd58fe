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
/// Of a stock with three boards: the grid points that lie in material for some of their three nails and outside for
/// others. Other stocks have none.
std::size_t CountNailDefects(const qdvExtFieldWorkpiece& stock);

/// Where they are.
std::vector<cadcam::qdTPoint3d<float>> FindNailDefects(const qdvExtFieldWorkpiece& stock);

/// A nail that is alone with what it has at a defect: at a line across it.
struct NailFault
{
    std::uint32_t board;
    std::size_t nail;
    std::int32_t line;

    friend auto operator<=>(const NailFault&, const NailFault&) = default;
};

/// Sorted, of the defects in a region. Only for stocks with three boards. A nail that ends right at a defect has no say
/// there, as rounding decides on which side.
std::vector<NailFault> FindNailFaults(const qdvExtFieldWorkpiece& stock, const geom::TAlignedBox3<float>& region);

/// Where a line crosses a nail.
inline float GetLineHeight(std::int32_t line, float spacing)
{
    return static_cast<float>(line) * spacing;
}
} // namespace Verifier

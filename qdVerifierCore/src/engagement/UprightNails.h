#pragma once

#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <utility>

namespace Verifier
{
class qdvBoard;
class qdvWorkpiece;

/// Looks for material with the nails along Z, which every stock has.
class UprightNails
{
public:
    /// The stock must outlive the object.
    explicit UprightNails(const qdvWorkpiece& stock);

    /// From which share of a straight way to which one it leads through material, as the nearest nails have it;
    /// backwards when it doesn't. What lies between two pieces of material counts.
    std::pair<float, float> FindMaterial(
        const cadcam::qdTPoint3d<float>& from, const cadcam::qdTPoint3d<float>& to) const;

    float GetMaterialLength(std::int32_t i, std::int32_t j) const; ///< of a nail of the grid

private:
    const qdvBoard& m_board;
};
} // namespace Verifier

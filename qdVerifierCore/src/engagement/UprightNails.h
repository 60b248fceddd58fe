#pragma once

#include "qdVerifierCore/src/workpiece/qdvWorkpieceVisitor.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <cstdint>
#include <utility>

namespace Verifier
{
class qdvHeightField2d;
class qdvListSurface;
class qdvWorkpiece;

/// Looks for material with the nails along Z, which every stock has.
class UprightNails : private qdvWorkpieceConstVisitor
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
    void Visit(const qdvExtFieldWorkpiece& workpiece) override;
    void Visit(const qdvFieldWorkpiece& workpiece) override;

    // One of both.
    const qdvHeightField2d* m_field = nullptr;
    const qdvListSurface* m_board = nullptr;
};
} // namespace Verifier

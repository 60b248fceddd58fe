/*
 * Keeps four lists of parts, each part paired with the matrix that places it, and derives boxes,
 * heights and converted copies from them. The constructor that takes parts accepts only isometric
 * matrices, which lets the other methods treat a matrix as a turn, perhaps mirrored, plus a shift.
 * Parts and matrices are held by shared pointers, so StopSharing and Scale never write to the
 * existing ones but build copies and then replace the lists.
 */
#include "tools/qdGenericTool.h"

#include "foundation/Require.h"
#include "qdverifiermath/Rounding.h"
#include "tools/parts/qdToolPartDefinition.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class Part>
using PlacedParts = qdGenericTool::PlacedParts<Part>;

template <class Part>
void CheckPlacements(const PlacedParts<Part>& parts)
{
    for (const auto& [part, placement] : parts)
    {
        misc::Require(qdGenericTool::IsIsometric(*placement), "Non isometric matrix passed to qdGenericTool");
    }
}

/// The box round the turned box, which may be endless.
qd3dBoundingBox<double> GetPlacedBox(const qd3dBoundingBox<double>& box, const qdGenericTool::Placement& placement)
{
    // A part without a box has no place to turn, so the result stays uninitialized as well.
    if (!box.IsInitialized())
        return {};
    // Both corners start at the shift, and each axis of the box then adds its smallest and largest
    // share. For a row (0, -1, 0), a y range of 2 to 5 adds -5 to the low side and -2 to the high
    // side.
    qdTPoint3d<double> low{placement(0, 3), placement(1, 3), placement(2, 3)};
    qdTPoint3d<double> high = low;
    // Shares that are mere rounding are left out: zero times an infinite bound is NaN, and a tiny
    // share of one would make the box endless in a direction where it isn't.
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (const double share = placement(row, column); std::abs(share) > kRounding)
            {
                // The braces matter: with a list std::minmax returns values, while with two
                // arguments it would return references to temporaries that are gone by the next
                // line.
                const auto [least, most] =
                    std::minmax({share * box.GetMinimum()[column], share * box.GetMaximum()[column]});
                low[row] += least;
                high[row] += most;
            }
    return {low, high};
}

template <class Part>
void ExtendByParts(qd3dBoundingBox<double>& box, const PlacedParts<Part>& parts)
{
    for (const auto& [part, placement] : parts)
        box.Extend(GetPlacedBox(part->GetSolidDefinition().GetBoundingBox(), *placement));
}

template <class Part>
double GetPlacedHeight(const PlacedParts<Part>& parts)
{
    // Without parts the start values below would be subtracted from each other and overflow.
    if (parts.empty())
        return 0;

    double lowest = 1e308;
    double highest = -1e308;
    for (const auto& [part, placement] : parts)
    {
        // A part counts from its origin, not from the lower edge of its box. Origins at 0 and 30
        // with heights of 40 and 20 give tops at 40 and 50, so the result is 50. A part without a
        // box still counts with its origin.
        const double bottom = (*placement)(2, 3);
        const auto box = part->GetSolidDefinition().GetBoundingBox();
        const double height = box.IsInitialized() ? box.GetMaximum().z - box.GetMinimum().z : 0;
        lowest = std::min(lowest, bottom);
        highest = std::max(highest, bottom + height);
    }
    return highest - lowest;
}

/// Copies that share nothing.
template <class Part>
PlacedParts<Part> Copy(const PlacedParts<Part>& parts)
{
    // Copying part and matrix isn't enough, as the new part may still share what it is made of;
    // hence the call on each copy.
    PlacedParts<Part> copies;
    for (const auto& [part, placement] : parts)
        copies.emplace_back(part.DeepCopy(), placement.DeepCopy()).first->StopSharing();
    return copies;
}

/// Copies in new units.
template <class Part>
PlacedParts<Part> GetConverted(const PlacedParts<Part>& parts, measures::qdMeasurable::Units newUnits, double factor)
{
    auto converted = Copy(parts);
    // Only the shift in the last column is a length. With a factor of 25.4 a shift of 2 becomes
    // 50.8, while scaling the rotation as well would make the matrix non-isometric.
    for (const auto& [part, placement] : converted)
    {
        part->SetUnits(newUnits, factor == 1.0);
        for (int row = 0; row < 3; ++row)
            (*placement)(row, 3) *= factor;
    }
    return converted;
}
} // namespace

qdGenericTool::qdGenericTool() : qdToolKind(Units::Metric) {}

qdGenericTool::qdGenericTool(const HolderParts& holders, const ArborParts& arbors,
    const NonCuttingParts& nonCuttingParts, const CuttingParts& cuttingParts, Units units)
    : qdToolKind(units),
      m_holders(holders),
      m_arbors(arbors),
      m_nonCuttingParts(nonCuttingParts),
      m_cuttingParts(cuttingParts)
{
    // A throw here leaves no tool behind, so one with a refused matrix can't come into being.
    CheckPlacements(m_arbors);
    CheckPlacements(m_holders);
    CheckPlacements(m_cuttingParts);
    CheckPlacements(m_nonCuttingParts);
}

bool qdGenericTool::IsIsometric(const Placement& matrix)
{
    constexpr double kRotationTolerance = 1e-5;
    for (int column = 0; column < 3; ++column)
    {
        // Written as a negated comparison so that NaN fails too; the check of the products below
        // does the same.
        if (!(std::abs(matrix(3, column)) <= kRounding))
            return false;
    }

    // The rows of a rotation are perpendicular and one unit long, so times its transpose it is the identity.
    for (int i = 0; i < 3; ++i)
    {
        for (int j = 0; j < 3; ++j)
        {
            // Row i times row j has to be 1 for the same row and 0 otherwise. A mirrored axis
            // passes, as -1 times -1 is 1, but scaling by 2 gives 4 and fails.
            const double product =
                matrix(i, 0) * matrix(j, 0) + matrix(i, 1) * matrix(j, 1) + matrix(i, 2) * matrix(j, 2);
            if (!(std::abs(product - (i == j)) <= kRotationTolerance))
                return false;
        }
    }
    return true;
}

double qdGenericTool::GetHolderPartsHeight() const
{
    return GetPlacedHeight(m_holders);
}

double qdGenericTool::GetArborPartsHeight() const
{
    return GetPlacedHeight(m_arbors);
}

const qdHolderDefinition<double>& qdGenericTool::GetHolder() const
{
    misc::ThrowException("GetHolder's result is undefined for a GenericTool.");
}

const qdArborDefinition<double>& qdGenericTool::GetArbor() const
{
    misc::ThrowException("GetArbor's result is undefined for a GenericTool.");
}

qd3dBoundingBox<double> qdGenericTool::GetBoundingBox(std::uint32_t partMask) const
{
    // The box grows with each group whose bit is set. It stays uninitialized when the mask selects
    // none.
    qd3dBoundingBox<double> box;
    if (partMask & kCuttingPart)
        ExtendByParts(box, m_cuttingParts);
    if (partMask & kNonCuttingPart)
        ExtendByParts(box, m_nonCuttingParts);
    if (partMask & kArborPart)
        ExtendByParts(box, m_arbors);
    if (partMask & kHolderPart)
        ExtendByParts(box, m_holders);
    return box;
}

// The new tool is complete before it is assigned, so a failure while copying leaves this one as it
// was. Going through the constructor checks the matrices again.
void qdGenericTool::StopSharing()
{
    *this = qdGenericTool(Copy(m_holders), Copy(m_arbors), Copy(m_nonCuttingParts), Copy(m_cuttingParts), GetUnits());
}

void qdGenericTool::Scale(Units newUnits, const double& factor)
{
    // All four lists are converted before the first is replaced. If one conversion throws, the
    // tool keeps its old parts instead of a mixture of units.
    auto holders = GetConverted(m_holders, newUnits, factor);
    auto arbors = GetConverted(m_arbors, newUnits, factor);
    auto nonCuttingParts = GetConverted(m_nonCuttingParts, newUnits, factor);
    auto cuttingParts = GetConverted(m_cuttingParts, newUnits, factor);
    m_holders = std::move(holders);
    m_arbors = std::move(arbors);
    m_nonCuttingParts = std::move(nonCuttingParts);
    m_cuttingParts = std::move(cuttingParts);
}
} // namespace cadcam

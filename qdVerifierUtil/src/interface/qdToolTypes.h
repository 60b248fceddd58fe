#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <cstdint>

namespace cadcam
{
class qdTool;

/// Which parts of a tool are meant.
struct qdToolPartSelector
{
    bool cutting = false;
    bool nonCutting = false;
    bool arbor = false;
    bool holder = false;
};
} // namespace cadcam

namespace VerifierUtil
{
struct qdSetToolParameters
{
    misc::qdAutoPointer<const cadcam::qdTool> tool;
    std::int32_t customId = 0; ///< the host's name for the tool, reported with every move
};

struct qdSetCustomToolParameters
{
    misc::qdAutoPointer<const cadcam::qdTool> tool;
    std::int32_t customId = 0;   ///< no effect
    MATH::Frame<float> position; ///< where the tool is drawn
};

/// What happens to the material where a part of a tool goes.
enum class qdvMaterialMode : std::int32_t
{
    None,
    Cut,
    Add
};

/// What one part of a tool does in a move.
struct qdvToolElementBehavior
{
    bool RemovesMaterial = false;
    bool IsCollisionChecked = false;
    bool RapidCollisionReportSuppressed = false; ///< rapid moves report none for this part; it still cuts
    bool SimulateHoles = false;                  ///< a core drill leaves its middle standing; not in height fields
    bool SimulateThicknessInTurning = false;     ///< the whole body counts, not only its outline at the edge; slower
    bool IsSafetyDistanceChecked = false;        ///< needs a distance above 0
    bool AddMaterial = false;                    ///< only within the box corners that were set with the stock

    /// Rapid moves add nothing, and what should both remove and add does neither.
    qdvMaterialMode GetMode(bool isRapid) const
    {
        if (RemovesMaterial == AddMaterial || (AddMaterial && isRapid))
            return qdvMaterialMode::None;
        return RemovesMaterial ? qdvMaterialMode::Cut : qdvMaterialMode::Add;
    }

    /// Whether it is a collision when the part meets the stock. In rapid moves it is for all that work on it, too.
    bool MustNotTouch(bool isRapid) const
    {
        return IsCollisionChecked || (isRapid && (RemovesMaterial || AddMaterial));
    }

    bool operator==(const qdvToolElementBehavior&) const = default;
};

struct qdvToolBehavior
{
    qdvToolElementBehavior Flute{.RemovesMaterial = true};
    qdvToolElementBehavior Shaft;
    qdvToolElementBehavior Arbor;
    qdvToolElementBehavior Holder;
    std::uint32_t BehaviorValue = 1;          ///< no effect
    std::int32_t EccentricMode = 0;           ///< 1: the tool turns about the eccentric axis
    std::array<float, 3> EccentricPosition{}; ///< in the coordinates of the stock
    std::array<float, 3> EccentricDirection{};

    /// From the flute to the holder.
    std::array<qdvToolElementBehavior*, 4> GetParts() { return {&Flute, &Shaft, &Arbor, &Holder}; }
    std::array<const qdvToolElementBehavior*, 4> GetParts() const { return {&Flute, &Shaft, &Arbor, &Holder}; }

    bool AddsMaterial() const
    {
        return Flute.AddMaterial || Shaft.AddMaterial || Arbor.AddMaterial || Holder.AddMaterial;
    }

    bool operator==(const qdvToolBehavior&) const = default;
};
} // namespace VerifierUtil

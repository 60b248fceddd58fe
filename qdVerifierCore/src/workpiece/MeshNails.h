#pragma once

#include "foundation/qdvProgressStepper.h"
#include "meshes/Declarations.h"
#include "qdVerifierCore/src/nails/qdvNail.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// Fills the nails of a stock with what meshes enclose. These may be turned inside out, have triangles twice, consist
/// of patches, or have holes, which get covers.
class MeshNails
{
public:
    using Mesh = cadcam::qdTMesh<float>;
    using Nails = std::vector<qdvNail>; ///< one for each place of a board

    /// The host's user sees how much of so many meshes is done.
    explicit MeshNails(const qdvWorkpiece& stock, std::size_t meshCount = 1);

    /// Meshes that lack their underside reach down to there.
    void SetFloor(float height) { m_floor = height; }

    /// Lets the surface look round where triangles bend softly, as it does when a mesh has normals at its corners.
    void SetLooksRound(bool looksRound) { m_looksRound = looksRound; }

    /// The material along the nails of every board. Throws `qdAbortedOperationException`.
    std::vector<Nails> FindMaterial(const Mesh& mesh);

    /// Where the nails along Z first and last meet a triangle, whether the mesh encloses anything or not.
    Nails FindReach(const Mesh& mesh);

private:
    std::span<const qdvBoard* const> m_boards;
    float m_seamWidth; ///< up to which patches of a mesh hang together
    qdvProgressStepper m_progress;
    std::int32_t m_doneBoards = 0;
    std::optional<float> m_floor;
    bool m_looksRound = false;
};
} // namespace Verifier

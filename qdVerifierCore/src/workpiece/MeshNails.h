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
/// Finds the material that meshes enclose, along the nails of a stock. The meshes may be inside out, contain triangles
/// twice, consist of separate patches, or have holes.
class MeshNails
{
public:
    using Mesh = cadcam::qdTMesh<float>;
    using Nails = std::vector<qdvNail>; ///< one for each nail of a board

    /// `meshCount` is for the progress display: how many meshes will follow.
    explicit MeshNails(const qdvWorkpiece& stock, std::size_t meshCount = 1);

    /// Sets the height down to which meshes without an underside reach.
    void SetFloor(float height) { m_floor = height; }

    /// Whether nails get smooth normals where neighbouring triangles nearly lie in a plane, as if the mesh had normals
    /// at its corners.
    void SetLooksRound(bool looksRound) { m_looksRound = looksRound; }

    /// The material along the nails of every board. Throws `qdAbortedOperationException`.
    std::vector<Nails> FindMaterial(const Mesh& mesh);

    /// For each nail along Z, the range between the first and the last triangle that it meets, whether the mesh is
    /// closed or not.
    Nails FindReach(const Mesh& mesh);

private:
    std::span<const qdvBoard* const> m_boards;
    float m_seamWidth; ///< patches that are nearer to each other are sewn together
    qdKinetraVerifierProgressHandler* m_progressHandler;
    qdvProgressStepper m_progress;
    std::int32_t m_doneBoards = 0;
    std::optional<float> m_floor;
    bool m_looksRound = false;
};
} // namespace Verifier

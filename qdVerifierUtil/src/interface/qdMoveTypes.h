#pragma once

#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdverifiermath/Frame.h"

#include <cstdint>
#include <limits>
#include <map>
#include <vector>

namespace VerifierUtil
{
/// What one move did.
struct VerificationResult
{
    /// Bits of `collisionFlags`: a part that hit the material, or came nearer than its safety distance. Parts are
    /// checked only when `SetToolBehavior` says so, but the flute always is in rapid moves. A flute that is checked in
    /// other moves, too, collides with all that it cuts.
    enum CollisionFlags : std::uint32_t
    {
        FluteCollision = 1,
        ShaftCollision = 2,
        ArborCollision = 4,
        HolderCollision = 8,
        FluteProximity = 16,
        ShaftProximity = 32,
        ArborProximity = 64,
        HolderProximity = 128
    };

    std::uint64_t relativeToolIndex = 0; ///< in the tool list that held when the move came
    std::uint32_t collisionFlags = 0;    ///< also for the way back out of what the tool didn't remove
    float moveId = -1;                   ///< 0 for moves without one
    std::int32_t customToolId = std::numeric_limits<std::int32_t>::min();
    bool removedMaterial = false;
    bool addedMaterial = false;
    bool maybeCutting = false;   ///< a cutting part touched the stock, but maybe its material goes with the next move
    bool maybeCollision = false; ///< never set
};

/// The way of one tool or collision mesh, a frame a step.
struct QD_API qdMotion
{
    using Frame = MATH::Frame<float>;

    /// Both throw `std::out_of_range` for a frame that doesn't exist.
    const Frame& GetFrame(std::size_t index) const;
    const Frame& GetLastFrame() const { return GetFrame(frames.size() - 1); }

    std::vector<Frame> frames; ///< from the start on; a single one cuts what the tool fills there
    bool rapid = false;
};

/// Whether all positions after the first index, up to the last one, follow each other on the straight line between the
/// two.
QD_API bool AreFramePositionsCollinear(
    const std::vector<MATH::Frame<float>>& frames, std::size_t first, std::size_t last);

/// Motions by the id of their tool or mesh.
class QD_API qdMotionMap
{
public:
    void Set(std::int32_t id, qdMotion motion) { m_motions[id] = std::move(motion); }

    /// Makes a motion without frames where there is none.
    void SetRapid(std::int32_t id, bool rapid) { m_motions[id].rapid = rapid; }

    /// Throws when the id has no motion.
    const qdMotion& GetMotion(std::int32_t id) const;

    void GetIds(std::vector<std::int32_t>& ids) const; ///< in ascending order
    std::size_t GetMaxFrameCount() const;
    const std::map<std::int32_t, qdMotion>& GetAll() const { return m_motions; }

private:
    std::map<std::int32_t, qdMotion> m_motions;
};

/// Tools and collision meshes that move together, each with a frame for every step.
struct QD_API qdMotions
{
    qdMotionMap toolMotions; ///< by the index of the cut tool
    qdMotionMap meshMotions; ///< by the id of the collision mesh, which is checked only where the frames place it

    std::size_t GetMaxFrameCount() const; ///< of the longest motion
};

struct qdSimulateMotionOptions
{
    bool stopOnCollision = true;
};

struct QD_API qdSimulateMotionResults
{
    void Reset() { *this = {}; }
    void AddToolResult(const VerificationResult& result);
    void AddCollidingMesh(const MeshCollisionReport& report);

    bool collided = false; ///< some tool
    bool cut = false;      ///< some tool removed material
    bool meshCollided = false;
    std::vector<VerificationResult> toolResults;
    std::vector<MeshCollisionReport> collidingMeshes;
    std::int32_t lastSimulatedFrameIdx = 0; ///< all stand there; the way to it may have collided
};

/// Called by the engine, which never owns it.
class qdvMoveFinishedHandler
{
public:
    virtual ~qdvMoveFinishedHandler() = default;

    /// After every simulation run.
    virtual void OnMoveFinished() = 0;

    /// The handler must unregister itself here.
    virtual void OnEngineDestroyed() = 0;
};
} // namespace VerifierUtil

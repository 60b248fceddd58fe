#pragma once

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
    /// Bits of `collisionFlags`: a part that hit the material, or came nearer than its safety distance.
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

    std::uint64_t relativeToolIndex = 0; ///< counts from the first tool of the latest tool list
    std::uint32_t collisionFlags = 0;
    float moveId = -1;
    std::int32_t customToolId = std::numeric_limits<std::int32_t>::min();
    bool removedMaterial = false;
    bool addedMaterial = false;
    bool maybeCutting = false;   ///< no material went, but a cutting part may have touched it
    bool maybeCollision = false; ///< no collision was found, but there may have been one
};

/// The way of one tool or collision mesh, a frame a step.
struct qdMotion
{
    std::vector<MATH::Frame<float>> frames;
    bool rapid = false;
};

/// Motions by the id of their tool or mesh.
class QD_API qdMotionMap
{
public:
    void Set(std::int32_t id, qdMotion motion) { m_motions[id] = std::move(motion); }

    /// Throws when the id has no motion.
    const qdMotion& Get(std::int32_t id) const;

    const std::map<std::int32_t, qdMotion>& GetAll() const { return m_motions; }

private:
    std::map<std::int32_t, qdMotion> m_motions;
};

/// Tools and collision meshes that move together.
struct QD_API qdMotions
{
    qdMotionMap toolMotions; ///< by the index of the cut tool
    qdMotionMap meshMotions; ///< by the id of the collision mesh

    std::size_t GetFrameCount() const; ///< of the longest motion
};

struct qdSimulateMotionOptions
{
    bool stopOnCollision = false;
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

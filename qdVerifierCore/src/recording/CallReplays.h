/*
 * Declares functions that take recorded calls up again on an engine. They get a Replay first, with
 * the engine and what is known at that step, then the arguments of the call, and they return a
 * string. What a function may change for its caller, such as results, ids or reports, is taken by
 * non-const reference, and the rest by value or const reference.
 */
#pragma once

#include "qdVerifierCore/src/recording/CallArguments.h"
#include "qdVerifierCore/src/recording/StepTexts.h"

#include <array>
#include <optional>

/// The calls whose replay takes more than making them, or whose description more than a format.
namespace Verifier::CallReplays
{
using Point = StepPoint;
using Frame = StepFrame;

/// Stands for a precision of engagement tracking.
inline constexpr float kTrackByProfile = -3e38f;

// Holds two references, so it can be copied but not assigned, and it must not outlive the engine
// or the optional that it was made with.
struct Replay
{
    qdKinetraVerifier& engine;
    std::uint32_t step;                                     ///< counts from 0
    // Empty means unknown, which is not the same as false. A bare test of the optional asks
    // whether it is known: one that holds false still tests as true, so the value has to be read
    // separately.
    std::optional<bool> motionsRapid;                       ///< for logs whose motions don't say it
    // Refers to the optional and not to the array, so it can be bound while there is no value yet,
    // and it shows what the owner assigns later.
    const std::optional<std::array<bool, 4>>& trackedParts; ///< of the tool, where its behavior tells them
};

misc::qdstring ReplayPrecision(const Replay& replay, float precision);
misc::qdstring ReplayNoCutHistory(const Replay& replay, bool enable);
misc::qdstring ReplayChunkDetection(const Replay& replay, const HeldObject& handler);

misc::qdstring ReplayCut(const Replay& replay, const Frame& start, const Frame& end);
misc::qdstring ReplayBufferedCut(const Replay& replay, const Frame& start, const Frame& end);
misc::qdstring ReplayBufferedCuts(const Replay& replay, std::vector<VerifierUtil::VerificationResult>& results);
misc::qdstring ReplayCircularCut(
    const Replay& replay, const Frame& start, const Frame& end, const Point& center, const Point& normal);
misc::qdstring ReplayBufferedCircularCut(
    const Replay& replay, const Frame& start, const Frame& end, const Point& center, const Point& normal);
// There is no end frame here, unlike in the other circular cuts: angle, height and radiusChange
// describe the motion from start instead.
misc::qdstring ReplayCircularSweepCut(const Replay& replay, const Frame& start, float angle, const Point& center,
    const Point& normal, float height, float radiusChange);
misc::qdstring ReplayThreadCut(
    const Replay& replay, const Frame& start, const Frame& end, float pitch, float startOffset, bool helix);
misc::qdstring ReplayBufferedThreadCut(
    const Replay& replay, const Frame& start, const Frame& end, float pitch, float startOffset, bool helix);
misc::qdstring ReplayShortThreadCut(const Replay& replay, const Frame& start, const Frame& end);
misc::qdstring ReplayBufferedShortThreadCut(const Replay& replay, const Frame& start, const Frame& end);
// Both motions and results can be changed by the replay, so a caller that needs the motions as
// they were must keep a copy.
misc::qdstring ReplayMotion(const Replay& replay, VerifierUtil::qdMotions& motions,
    const VerifierUtil::qdSimulateMotionOptions& options, VerifierUtil::qdSimulateMotionResults& results);

// The pointer is taken by non-const reference, so the replay can put another tool in its place,
// while the tool it points to is const.
misc::qdstring ReplaySetTool(const Replay& replay, misc::qdAutoPointer<const cadcam::qdTool>& tool, int customId);
misc::qdstring ReplaySetTools(const Replay& replay, std::vector<VerifierUtil::qdSetToolParameters>& tools);
misc::qdstring ReplayToolBehavior(
    const Replay& replay, const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly);

misc::qdstring ReplayAddCollisionMesh(const Replay& replay, const misc::qdAutoPointer<cadcam::qdTMesh<float>>& mesh,
    const std::vector<float>& distances, const Frame& position);
misc::qdstring ReplayMeshDistances(const Replay& replay, int id, const std::vector<float>& distances);
misc::qdstring ReplayCollidingMeshes(const Replay& replay, std::vector<int>& ids);
misc::qdstring ReplayCollisionReports(const Replay& replay, std::vector<VerifierUtil::MeshCollisionReport>& reports);
misc::qdstring ReplayCollisionColorMode(const Replay& replay, const VerifierUtil::qdvCollisionColorMode& mode);

// A precision can be kTrackByProfile, which is a finite float, as the largest is about 3.4e38.
// Tests for infinity or NaN don't find it, so compare with the constant before any arithmetic:
// doubled, it overflows to negative infinity.
misc::qdstring ReplayEngagementTracking(
    const Replay& replay, float precision, float minimumLength, float minimumBottomLength);
misc::qdstring ReplayEngagementAngles(const Replay& replay, float& volume, qdKinetraVerifier::AngleIntervals& byHeight,
    qdKinetraVerifier::AngleIntervals& byRadius);

misc::qdstring ReplayGetMesh(
    const Replay& replay, const HeldResult<misc::qdstring>& fileName, float tolerance, bool withColors);
misc::qdstring ReplayIntersectionPlanes(const Replay& replay, const Point& normal, const std::vector<float>& offsets);
misc::qdstring ReplayDraw(const Replay& replay);
misc::qdstring ReplayRender(const Replay& replay, const HeldObject& renderer);
misc::qdstring ReplayForceRedraw(const Replay& replay);
misc::qdstring ReplayRenderOptions(const Replay& replay, const VerifierUtil::RenderOptions& options);
// The move id is held as a float, which has every whole number only up to 16777216: 16777217 would
// come out as 16777216.
misc::qdstring ReplaySurfaceInfo3d(const Replay& replay, const Point& position, HeldResult<Point>& point,
    HeldResult<Point>& normal, HeldResult<float>& moveId, HeldResult<float>& deviation, HeldResult<int>& partId,
    HeldResult<int>& toolId, HeldResult<bool>& isCut, HeldResult<bool>& flagged, HeldResult<int>& targetId,
    HeldResult<bool>& hasDeviation, HeldResult<bool>& hasChunk, float maxAllowedDistance);
misc::qdstring ReplayAllNails(const Replay& replay);
misc::qdstring ReplayChunkMovability(const Replay& replay, std::int32_t id, const Point& direction);
misc::qdstring ReplayExperimentalSettings(const Replay& replay, const VerifierUtil::qdvExperimentalSettings& settings);

// A replay has nothing to pass for the host's own objects.
misc::qdstring ReplayRefineNotifier(const Replay& replay, const HeldObject& notifier);
misc::qdstring ReplayNotificationHandler(const Replay& replay, const HeldObject& handler);
} // namespace Verifier::CallReplays

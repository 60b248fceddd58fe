#pragma once

#include "qdVerifierCore/src/parameters/StockPlan.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdVerifierCore/src/triangulation/qdvSurfacePieces.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"

#include <array>
#include <cstdint>
#include <optional>

namespace Verifier
{
/// What the host has set on an engine. Many values can be overridden by the settings file: the getters below give the
/// value in force, the members the host's.
class qdvParameters
{
public:
    static constexpr float kNotSet = 3e38f;

    qdvParameters();

    StockPlan m_stocks;

    std::int32_t m_meshQuality = 1;       ///< on the screen
    std::int32_t m_meshExportQuality = 1; ///< of meshes for the host
    bool m_forceWatertightTriangulation = false;
    bool m_meshImportSmoothNormals = false;
    bool m_checkStock = false;

    VerifierUtil::qdvToolBehavior m_toolBehavior;
    PerToolPart<bool> m_moveModes{true, false, false, false};
    PerToolPart<bool> m_cuttingPart{true, false, false, false};

    VerifierUtil::TurningRotaryAxis m_turningRotaryAxis = VerifierUtil::X_AXIS;
    VerifierUtil::TurningSpindleMode m_turningSpindleMode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;

    /// For parts without a tolerance or distance of their own, the general one holds.
    float m_collisionTolerance = kNotSet;
    PerToolPart<float> m_partCollisionTolerances{kNotSet, kNotSet, kNotSet, kNotSet};
    float m_rapidCollisionTolerance = kNotSet;
    float m_rapidAccelerationTolerance = kNotSet;
    float m_cuttingTolerance = 0;
    float m_initialStockTolerance = kNotSet;
    float m_safetyDistance = 0;
    PerToolPart<float> m_partSafetyDistances{};

    bool m_forceCorrectMaterialRemoval = false;
    bool m_noCutHistory = false;
    bool m_stopOnCollision = false;
    float m_climbAndConventionalThreshold = 45;
    cadcam::qdTPoint3d<float> m_wirePlanePoint;
    std::array<float, 2> m_wirePlaneHeights{};

    bool m_drawCollisionMeshes = false;
    bool m_collidingChunksEnabled = false;
    bool m_recordFlushing = false;
    VerifierUtil::qdvExperimentalSettings m_experimentalSettings;
    VerifierUtil::GougeExcessSettings m_gougeExcessSettings;

    VerifierUtil::RenderOptions m_renderOptions;
    VerifierUtil::qdvCollisionColorMode m_collisionColorMode;
    bool m_targetsVisible = false; ///< without it no target is drawn
    std::array<bool, 64> m_targetVisible;
    bool m_toolVisible = false;
    bool m_workpieceVisible = true;
    bool m_measurementVisible = true;
    qdvColorData m_targetColor{255, 128, 128, 255};
    qdvColorData m_spareColor; ///< only stored and loaded
    PerToolPart<qdvColorData> m_toolColors{
        {{227, 200, 127, 255}, {111, 111, 111, 255}, {227, 227, 227, 255}, {0, 51, 153, 255}}};

    bool m_floatingPointExceptionsRequested = false;
    bool m_floatingPointExceptionsActive = false;

    /// How much came from a loaded stock's history.
    std::uint32_t m_loadedStockToolCount = 0;
    std::uint32_t m_loadedStockMoveCount = 0;

    float GetCuttingTolerance() const;
    float GetSafetyDistance() const;
    PerToolPart<float> GetSafetyDistances() const;

    /// The defaults of collision tolerances grow with the stock, which may be missing.
    float GetCollisionTolerance(const qdvWorkpiece* stock) const;
    PerToolPart<float> GetCollisionTolerances(const qdvWorkpiece* stock) const;
    float GetRapidCollisionTolerance(const qdvWorkpiece* stock) const;
    float GetRapidAccelerationTolerance(const qdvWorkpiece* stock) const;

    bool GetNoCutHistory() const;
    bool GetStopOnCollision() const;
    std::int32_t GetRefineFactorParallelNails() const;
    float GetClimbAndConventionalThreshold() const;

    /// How pictures of the stock are thinned out, if they are.
    std::optional<qdvSurfacePieces::Reduction> GetDrawReduction() const;

    /// Takes over the host's wish, unless the settings file decides.
    void ApplyFloatingPointExceptions();
};

/// Sets what a part does from its two switches: a cutting part removes material, a moving one that doesn't cut is
/// checked for collisions.
void UpdateToolElementBehaviors(
    const PerToolPart<bool>& moveModes, const PerToolPart<bool>& cuttingPart, VerifierUtil::qdvToolBehavior& behavior);

/// The other way round, for behaviors that were stored without the switches.
void FindPartSwitches(
    const VerifierUtil::qdvToolBehavior& behavior, PerToolPart<bool>& moveModes, PerToolPart<bool>& cuttingPart);
} // namespace Verifier

#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// Switches that tune an engine. Those of the settings file with the same names go before them.
///
/// Some steer ways of computing that the engine doesn't have. They are kept for hosts that set them, and have no
/// effect.
struct qdvExperimentalSettings
{
    static constexpr float kNotSet = 3e38f;

    std::int32_t m_subVolumeSize = 32;            ///< no effect
    bool m_eliminateTVertices = false;            ///< no effect
    float m_solidStampingMaxAngle5x = 1;          ///< degrees between two positions of a turning tool
    float m_solidStampingMaxError = kNotSet;      ///< how far its outside may turn meanwhile; the stricter one counts
    bool m_disable2dHoleOptimization = false;     ///< no effect
    float m_decimationQuality = 0;                ///< tolerance of pictures with fewer triangles; 0 for all of them
    bool m_targetsFinal = false;                  ///< `SetTarget`, `SetTargets` and thresholds do nothing any more
    bool m_fastMeshDecimation = true;             ///< no effect
    std::int32_t m_refineFactorParallelNails = 1; ///< how many times finer turned stocks are measured
    bool m_suppressRedrawOnWorkpieceDrawModeChange = false; ///< until `ForceRedraw`
    bool m_useSweepDist = true;                             ///< no effect
    std::int32_t m_sweepDistMoveRange = 0;                  ///< no effect
    bool m_correctStampingRotation = false;                 ///< no effect
    bool m_contourPointsMustLieOnWorkpieceGrid = false;     ///< profiles lack corners between the grid's lines
    bool m_disableParallelTriangulation = false;            ///< no effect
    bool m_enableSharpEdges = true;                         ///< no effect
    bool m_useTurningToolOctree = false;                    ///< no effect
    bool m_treatBooleanAsToolOperation = false;             ///< `BooleanIntersect` cuts as the current tool and move
    float m_meshCuttingMaxStepAngle = kNotSet;              ///< no effect
    bool m_disableParallelCutting = false;                  ///< cuts on the calling thread only
    bool m_enableSupernailTriangulation = true;             ///< no effect
    bool m_enableNewTriangulation = false;                  ///< no effect

    friend bool operator==(const qdvExperimentalSettings&, const qdvExperimentalSettings&) = default;
};
} // namespace VerifierUtil

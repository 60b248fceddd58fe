#pragma once

#include <cstdint>

namespace VerifierUtil
{
/// Switches that tune an engine. Those of the settings file with the same names go before them.
struct qdvExperimentalSettings
{
    static constexpr float kNotSet = 3e38f;

    std::int32_t m_subVolumeSize = 32; ///< nails along a side of what is triangulated together
    bool m_eliminateTVertices = false;
    float m_solidStampingMaxAngle5x = 1; ///< degrees between two positions of a turning tool
    float m_solidStampingMaxError = kNotSet;
    bool m_disable2dHoleOptimization = false;
    float m_decimationQuality = 0;
    bool m_targetsFinal = false;
    bool m_fastMeshDecimation = true;
    std::int32_t m_refineFactorParallelNails = 1;
    bool m_suppressRedrawOnWorkpieceDrawModeChange = false;
    bool m_useSweepDist = true;
    std::int32_t m_sweepDistMoveRange = 0;
    bool m_correctStampingRotation = false;
    bool m_contourPointsMustLieOnWorkpieceGrid = false;
    bool m_disableParallelTriangulation = false;
    bool m_enableSharpEdges = true;
    bool m_useTurningToolOctree = false;
    bool m_treatBooleanAsToolOperation = false;
    float m_meshCuttingMaxStepAngle = kNotSet;
    bool m_disableParallelCutting = false;
    bool m_enableSupernailTriangulation = true;
    bool m_enableNewTriangulation = false;

    friend bool operator==(const qdvExperimentalSettings&, const qdvExperimentalSettings&) = default;
};
} // namespace VerifierUtil

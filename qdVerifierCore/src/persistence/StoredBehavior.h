/*
 * Stores the behavior of a tool, the collision color mode and the experimental settings with
 * Boost. The behavior of a tool passes each of its parts through SerializePart, which picks one of
 * two types for writing; both end in the same function for the fields of a part. Versions of the
 * classes decide which fields are there, except for the eccentric values, which depend on the
 * version of the whole file.
 */
#pragma once

#include "qdVerifierCore/src/persistence/StoredValues.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"

#include <boost/serialization/version.hpp>

namespace Verifier
{
/// A part of a tool in a file in which at least one part adds material.
struct StoredAddingPart
{
    // Only borrowed: the wrapper adds no value of its own, but gives the part another class
    // version in the file.
    VerifierUtil::qdvToolElementBehavior& part;
};
} // namespace Verifier

// With 2, a part saved as it is leaves out AddMaterial. The wrapper's 3 brings it in, so raising
// this number would change the files of tools that add nothing.
BOOST_CLASS_VERSION(VerifierUtil::qdvToolElementBehavior, 2)
BOOST_CLASS_VERSION(Verifier::StoredAddingPart, 3)
BOOST_CLASS_VERSION(VerifierUtil::qdvToolBehavior, 1)
BOOST_CLASS_VERSION(VerifierUtil::qdvExperimentalSettings, 5)

/// What the host has set, as it lies in a file.
namespace boost::serialization
{
template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdvToolElementBehavior& part, unsigned int version)
{
    using Verifier::When;
    // A part of version 0 has no fields, one of version 1 has five, version 2 adds the safety
    // distance and version 3 AddMaterial. Without the reset, an object that is loaded again could
    // keep its old value.
    if constexpr (Archive::is_loading::value)
        part.AddMaterial = false; // as in all files that don't tell
    Verifier::SerializeAll(archive,
        When(version >= 1, part.RemovesMaterial, part.IsCollisionChecked, part.RapidCollisionReportSuppressed,
            part.SimulateHoles, part.SimulateThicknessInTurning),
        When(version >= 2, part.IsSafetyDistanceChecked), When(version >= 3, part.AddMaterial));
}

template <class Archive>
void serialize(Archive& archive, Verifier::StoredAddingPart& stored, unsigned int version)
{
    // Hands on the wrapper's version, 3 on saving, so that the condition for AddMaterial holds.
    serialize(archive, stored.part, version);
}

// Loading has no branch for the wrapper. It reads the plain type, and the 3 stored by the wrapper
// then makes the function above read AddMaterial, too.
template <class Archive>
void SerializePart(Archive& archive, VerifierUtil::qdvToolElementBehavior& part)
{
    if constexpr (Archive::is_saving::value)
        if (static_cast<const Verifier::qdVerifierBOArchive&>(archive).savesAddedMaterial)
        {
            const Verifier::StoredAddingPart stored{part};
            archive << stored;
            return;
        }
    archive& part;
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdvToolBehavior& behavior, unsigned int version)
{
    // A file of version 700 has the mode, but not the vectors; one of version 1093 has both.
    constexpr std::uint32_t kFirstVersionWithMode = 676;
    constexpr std::uint32_t kFirstVersionWithVectors = 1093;
    if (Verifier::IsSince(archive, kFirstVersionWithMode))
        archive& behavior.EccentricMode;
    if (Verifier::IsSince(archive, kFirstVersionWithVectors))
        for (std::array<float, 3>* vector : {&behavior.EccentricPosition, &behavior.EccentricDirection})
        {
            // In the file, each vector is a point, not an array. On saving, the assignment below
            // puts back the same values.
            cadcam::qdTPoint3d<float> point{(*vector)[0], (*vector)[1], (*vector)[2]};
            archive& point;
            *vector = {point.x, point.y, point.z};
        }
    // Nothing in the file names the parts, so the order of GetParts belongs to the format.
    for (auto* part : behavior.GetParts())
        SerializePart(archive, *part);
    if (version >= 1)
        archive& behavior.BehaviorValue;
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdvCollisionColorMode& mode, unsigned int)
{
    Verifier::SerializeAll(
        archive, mode.m_collisionColoring, mode.m_projectedCollisionColor, mode.m_markCollidingElementsOnly);
}

template <class Archive>
void serialize(Archive& archive, VerifierUtil::qdvExperimentalSettings& settings, unsigned int version)
{
    using Verifier::When;
    // New settings go to the end with the next version. A file of version 3 ends with
    // m_meshCuttingMaxStepAngle, and the two settings behind it are not read.
    Verifier::SerializeAll(archive, settings.m_subVolumeSize, settings.m_eliminateTVertices,
        settings.m_solidStampingMaxAngle5x, settings.m_solidStampingMaxError, settings.m_disable2dHoleOptimization,
        settings.m_decimationQuality, settings.m_targetsFinal, settings.m_fastMeshDecimation,
        settings.m_refineFactorParallelNails, settings.m_suppressRedrawOnWorkpieceDrawModeChange,
        settings.m_useSweepDist, settings.m_sweepDistMoveRange, settings.m_correctStampingRotation,
        settings.m_contourPointsMustLieOnWorkpieceGrid, settings.m_disableParallelTriangulation,
        settings.m_enableSharpEdges, When(version >= 1, settings.m_useTurningToolOctree),
        When(version >= 2, settings.m_treatBooleanAsToolOperation),
        When(version >= 3, settings.m_meshCuttingMaxStepAngle),
        When(version >= 4, settings.m_enableSupernailTriangulation),
        When(version >= 5, settings.m_enableNewTriangulation));
}
} // namespace boost::serialization

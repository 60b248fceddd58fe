#pragma once

class qdKinetraVerifierProgressHandler;

namespace VerifierUtil
{
class StaticSimulationData;
}

namespace Verifier
{
struct qdvTimeTrackedParameters;

/// What a save or a load gets from outside; all may be missing.
struct HostData
{
    const VerifierUtil::StaticSimulationData* staticData = nullptr;
    qdKinetraVerifierProgressHandler* progressHandler = nullptr;

    /// For moves of files that don't tell with which parameters they were simulated.
    const qdvTimeTrackedParameters* presentParameters = nullptr;
};
} // namespace Verifier

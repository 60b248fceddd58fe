/*
 * Writes an engine's targets into an archive of their own and reads them back, leaving out meshes
 * that the host keeps. Targets pass through a map keyed by place; a StoredSharedTarget carries the
 * mesh, with thresholds and colour beside it. Files before archive version 499 hold at most one
 * target, which LoadOldTarget turns into the same map. For those files the state's parameters must
 * be loaded before LoadTargets runs, since the thresholds come from them.
 */
#include "qdVerifierCore/src/persistence/StoredTargets.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/persistence/ProgressSection.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"

#include <boost/serialization/map.hpp>

namespace Verifier
{
namespace
{
using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

struct StoredSharedTarget
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        // Version 0 held a whole stock here instead of a mesh. Saving uses version 1, and
        // LoadFromStock is compiled for reading archives alone, where its cast holds.
        if (version >= 1)
            archive& mesh;
        else if constexpr (Archive::is_loading::value)
            LoadFromStock(static_cast<qdVerifierBIArchive&>(archive));
    }

    void LoadFromStock(qdVerifierBIArchive& archive)
    {
        // Reading a stock can leave a mesh in the archive as a side effect, so an earlier one is
        // cleared first and can't pass for this target's.
        archive.stockMesh = {};
        archive.LoadShared<misc::qdAutoPointer<qdvWorkpiece>>();
        mesh = archive.stockMesh;
    }

    MeshPointer mesh;
};

struct StoredTarget
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        SerializeAll(archive, shared, gougeThreshold, excessThreshold, color);
        // The flag has no field of its own: the class version in the file, 1 for a
        // StoredSeparateTarget, sets it on loading.
        isSeparateBody = version >= 1;
    }

    misc::qdAutoPointer<StoredSharedTarget> shared;
    float gougeThreshold = 0;
    float excessThreshold = 0;
    qdvColorData color;
    bool isSeparateBody = false;
};

/// One of several targets that are separate bodies. Only its version tells that, so other files stay as they are.
struct StoredSeparateTarget : StoredTarget
{
    StoredSeparateTarget(const StoredTarget& target) : StoredTarget(target) {}
};

bool KeepsTargetMesh(const VerifierUtil::StaticSimulationData* host, std::size_t target)
{
    return host && target < host->GetTargetMeshes().size() && host->GetTargetMesh(target);
}

/// There was at most one, in the form of a stock.
std::map<std::int32_t, StoredTarget> LoadOldTarget(
    qdVerifierBIArchive& archive, const VerifierUtil::GougeExcessSettings& present)
{
    bool hasTarget = false;
    archive >> hasTarget;
    if (!hasTarget)
        return {};
    const auto shared = misc::MakeAutoPointer<StoredSharedTarget>();
    LoadWorkpiece(archive);
    shared->mesh = archive.stockMesh;
    // The old form brings neither thresholds nor colour, so the present settings and a fixed
    // colour fill them in, at place 0.
    return {{0, {shared, present.m_gougeThreshold, present.m_excessThreshold, {255, 128, 128, 255}}}};
}
} // namespace
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredSharedTarget, 1)
BOOST_CLASS_VERSION(Verifier::StoredSeparateTarget, 1)

namespace Verifier
{
void SaveTargets(misc::qdBinOutputStream& stream, const qdvSerialization::EngineState& state, const HostData& host,
    std::uint64_t steps)
{
    qdVerifierBOArchive archive(stream);
    archive.staticData = host.staticData;
    const auto progress = ShowPart(archive, host.progressHandler, L"Saving Targets...", steps);
    std::map<std::int32_t, StoredTarget> targets;
    for (const VerifierUtil::TargetData& target : state.targets)
    {
        // The map's size is the place this target is about to get, so the host is asked for the
        // right mesh. A null mesh in the file means that the host has to supply it on loading.
        const MeshPointer mesh = KeepsTargetMesh(host.staticData, targets.size()) ? nullptr : target.mesh;
        targets.emplace(static_cast<std::int32_t>(targets.size()),
            StoredTarget{misc::MakeAutoPointer<StoredSharedTarget>(StoredSharedTarget{mesh}), target.gougeThreshold,
                target.excessThreshold, qdvColorData::FromFloats(target.red, target.green, target.blue, target.alpha)});
    }
    if (state.hasSeparateTargets)
    {
        const std::map<std::int32_t, StoredSeparateTarget> separateTargets(targets.begin(), targets.end());
        archive << separateTargets;
    }
    else
        archive << std::as_const(targets);
    archive << state.pullsTargetsDown;
}

void LoadTargets(misc::qdBinInputStream& stream, qdvSerialization::EngineState& state, const HostData& host)
{
    constexpr std::uint32_t kFirstWithSeveral = 499;
    constexpr std::uint32_t kFirstWithFlag = 713;
    qdVerifierBIArchive archive(stream);
    archive.staticData = host.staticData;
    const auto progress = ShowPart(archive, host.progressHandler, L"Loading Targets...", 0);
    std::map<std::int32_t, StoredTarget> targets;
    if (archive.GetVersion() >= kFirstWithSeveral)
        archive >> targets;
    else
        targets = LoadOldTarget(archive, state.parameters.parameters.m_gougeExcessSettings);
    if (archive.GetVersion() >= kFirstWithFlag)
        archive >> state.pullsTargetsDown;
    CheckStored(targets.size() <= qdvVertexData::kLastTarget + 1);
    for (const auto& [index, target] : targets)
    {
        // Places are counted from the targets already in the state, so it must come in without any
        // for them to match the host's numbers.
        const std::size_t number = state.targets.size();
        MeshPointer mesh = target.shared->mesh;
        // A mesh that the host holds wins over the stored one.
        if (host.staticData && (!mesh || KeepsTargetMesh(host.staticData, number)))
            mesh = host.staticData->GetTargetMesh(number);
        CheckStored(!mesh.IsNull());
        // One separate body is enough to set the flag for the whole state.
        state.hasSeparateTargets |= target.isSeparateBody;
        const auto [red, green, blue, alpha] = target.color.ToFloats();
        state.targets.push_back({mesh, target.gougeThreshold, target.excessThreshold, red, green, blue, alpha});
    }
}
} // namespace Verifier

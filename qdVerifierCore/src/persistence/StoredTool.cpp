/*
 * Stores a tool as its host definition, index and custom id, from which Restore builds a qdvTool
 * again. Of the two serialize functions, the writing one knows the newest layout alone, while the
 * reading one branches for versions 0 to 6. Tool definitions go through a codec that stays with
 * the archive, so it is shared by the tools stored there.
 */
#include "qdVerifierCore/src/persistence/StoredTool.h"

#include "cadio/qdBITools.h"
#include "cadio/qdBOTools.h"
#include "qdVerifierCore/src/persistence/StoredBehavior.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdTool.h"

namespace Verifier
{
namespace
{
/// A part of a tool in older files, which is found anew.
struct OldToolElement
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        std::int32_t number = 0;
        float length = 0;
        VerifierUtil::qdvToolElementBehavior behavior;
        // Version 0 reads the number twice, and from version 4 on an element has no fields left.
        SerializeAll(archive, When(version == 0, number), When(version < 3, number, length, length, length),
            When(version == 2 || version == 3, behavior));
    }
};

/// What stood between a tool's definition and its last number.
void SkipOldToolElements(misc::qdBIBoostArchive& archive, unsigned int version)
{
    constexpr std::uint64_t kMostElements = 1 << 16;
    // Before tool version 3 there were four elements and no count. The limit keeps a damaged count
    // from driving the loop.
    std::uint64_t count = 4;
    if (version >= 3)
        archive >> count;
    CheckStored(count <= kMostElements);
    for (OldToolElement element; count > 0; --count)
        archive >> element;
}

/// An archive has one writer or reader for all its tools: it knows the meshes that were there before.
template <class Codec, class Archive, class... Arguments>
Codec& GetCodec(Archive& archive, const Arguments&... arguments)
{
    // The arguments matter in the first call alone. The cast below needs an archive to stay with
    // one type of codec.
    if (!archive.GetCadcamCodec())
        archive.SetCadcamCodec(std::make_shared<Codec>(archive.GetStream(), arguments...));
    return *static_cast<Codec*>(archive.GetCadcamCodec().get());
}
} // namespace

StoredTool::StoredTool(const qdvTool& tool)
    : hostTool(tool.GetOriginal()), index(tool.GetIndex()), customId(tool.GetCustomId())
{
}

misc::qdAutoPointer<qdvTool> StoredTool::Restore() const
{
    return misc::MakeAutoPointer<qdvTool>(hostTool, index, customId);
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::OldToolElement, 4)

namespace boost::serialization
{
using namespace Verifier;

void serialize(misc::qdBOBoostArchive& archive, StoredTool& tool, unsigned int)
{
    constexpr bool kIsPrepared = true;
    // The host tool must be set, as it is dereferenced here.
    archive << tool.hostTool->GetUnits();
    GetCodec<cadcam::qdBOTools>(archive).WriteTool(*tool.hostTool);
    archive << tool.index << tool.customId << kIsPrepared;
}

void serialize(misc::qdBIBoostArchive& archive, StoredTool& tool, unsigned int version)
{
    auto units = measures::qdMeasurable::Units::Metric;
    std::int32_t unusedNumber = 0;
    VerifierUtil::qdvToolBehavior unusedBehavior;
    bool isPrepared = false;
    archive >> units;
    tool.hostTool = GetCodec<cadcam::qdBITools>(archive, archive.GetVersion()).ReadTool();
    // The index stands before the elements from version 1 on, but after the custom id in version
    // 0. Version 4, for instance, reads index, number, elements, custom id and behavior.
    SerializeAll(archive, When(version >= 1, tool.index), When(version == 4 || version == 5, unusedNumber));
    if (version < 6)
        SkipOldToolElements(archive, version);
    SerializeAll(archive, tool.customId, When(version == 0, tool.index),
        When(version >= 2 && version <= 4, unusedBehavior), When(version >= 6, isPrepared));
}
} // namespace boost::serialization

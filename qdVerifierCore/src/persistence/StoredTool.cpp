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
        if (version == 0)
            archive& number;
        if (version < 3)
            SerializeAll(archive, number, length, length, length);
        if (version == 2 || version == 3)
            archive& behavior;
    }
};

/// What stood between a tool's definition and its last number.
void SkipOldToolElements(misc::qdBIBoostArchive& archive, unsigned int version)
{
    constexpr std::uint64_t kMostElements = 1 << 16;
    std::uint64_t count = 4;
    if (version >= 3)
        archive >> count;
    if (count > kMostElements)
        ThrowUnknownFormat();
    for (OldToolElement element; count > 0; --count)
        archive >> element;
}

/// An archive has one writer or reader for all its tools: it knows the meshes that were there before.
template <class Codec, class Archive, class... Arguments>
Codec& GetCodec(Archive& archive, const Arguments&... arguments)
{
    if (!archive.GetCadcamCodec())
        archive.SetCadcamCodec(std::make_shared<Codec>(archive.GetStream(), arguments...));
    return *static_cast<Codec*>(archive.GetCadcamCodec().get());
}
} // namespace

StoredTool::StoredTool(const qdvTool& tool)
    : hostTool(tool.GetHostTool()), index(tool.GetIndex()), customId(tool.GetCustomId())
{
}

misc::qdAutoPointer<qdvTool> StoredTool::Restore() const
{
    const auto tool = misc::MakeAutoPointer<qdvTool>(hostTool, index, customId);
    tool->EnsureElements();
    return tool;
}
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::OldToolElement, 4)

namespace boost::serialization
{
void serialize(misc::qdBOBoostArchive& archive, Verifier::StoredTool& tool, unsigned int)
{
    constexpr bool kIsPrepared = true;
    archive << tool.hostTool->GetUnits();
    Verifier::GetCodec<cadcam::qdBOTools>(archive).WriteTool(*tool.hostTool);
    archive << tool.index << tool.customId << kIsPrepared;
}

void serialize(misc::qdBIBoostArchive& archive, Verifier::StoredTool& tool, unsigned int version)
{
    auto units = measures::qdMeasurable::Units::Metric;
    std::int32_t unusedNumber = 0;
    VerifierUtil::qdvToolBehavior unusedBehavior;
    bool isPrepared = false;
    archive >> units;
    tool.hostTool = Verifier::GetCodec<cadcam::qdBITools>(archive, archive.GetVersion()).ReadTool();
    if (version >= 1)
        archive >> tool.index;
    if (version == 4 || version == 5)
        archive >> unusedNumber;
    if (version < 6)
        Verifier::SkipOldToolElements(archive, version);
    archive >> tool.customId;
    if (version == 0)
        archive >> tool.index;
    if (version >= 2 && version <= 4)
        archive >> unusedBehavior;
    if (version >= 6)
        archive >> isPrepared;
}
} // namespace boost::serialization

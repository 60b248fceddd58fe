#include "qdVerifierCore/src/persistence/StoredTool.h"

#include "cadio/qdBITools.h"
#include "cadio/qdBOTools.h"
#include "foundation/qdNotBuiltYet.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/qdTool.h"

namespace Verifier
{
namespace
{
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
    constexpr unsigned int kVersion = 6;
    if (version != kVersion)
        QD_NOT_BUILT_YET("tools of older files");
    auto units = measures::qdMeasurable::Units::Metric;
    bool isPrepared = false;
    archive >> units;
    tool.hostTool = Verifier::GetCodec<cadcam::qdBITools>(archive, archive.GetVersion()).ReadTool();
    archive >> tool.index >> tool.customId >> isPrepared;
}
} // namespace boost::serialization

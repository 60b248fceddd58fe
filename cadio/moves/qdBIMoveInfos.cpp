/*
 * Reads the data that accompany a move: a block of axis values with names and flags, and a list of
 * attributes. Each attribute begins with a number for its kind, which selects the private reader
 * for the rest. The stream has no separators between fields, so each reader must consume exactly
 * what the file's version wrote, in the same order. Fields that came with a later version are
 * guarded by that version's number and otherwise keep the value set beforehand.
 */
#include "cadio/moves/qdBIMoveInfos.h"

#include "cadio/moves/qdMoveAttributes.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <limits>

namespace cadcam
{
namespace
{
/// What an attribute begins with.
enum class Kind : std::int32_t
{
    // These numbers stand in the files and count from 0, so `Arc` is 4. Inserting or reordering
    // kinds would make existing files read as something else.
    KeptPoints,
    Thread,
    AdditionalInfo,
    KeptParts,
    Arc,
    ChuckJawsChange,
    CustomerMove,
    ShortestPathRotation
};
} // namespace

auto qdBIMoveInfos::ReadAttribute() -> AttributePointer
{
    switch (Read<Kind>())
    {
    case Kind::KeptPoints:
        return ReadKeptPoints();
    case Kind::Thread:
        return ReadThread();
    case Kind::AdditionalInfo:
        return ReadAdditionalInfo();
    case Kind::KeptParts:
        return ReadKeptParts();
    case Kind::Arc:
        return ReadArc();
    case Kind::ChuckJawsChange:
        return ReadChuckJawsChange();
    case Kind::CustomerMove:
        // Nothing is read here: the kind alone is the whole record.
        return misc::MakeAutoPointer<qdCustomerMoveAttribute>();
    case Kind::ShortestPathRotation:
        return ReadShortestPathRotation();
    }
    // Reached by a number outside the enumeration. Its data can't be skipped, because nothing
    // tells how long they are.
    throw qdcadcamException(Error::UnknownMoveType);
}

qdTPMoveInfo qdBIMoveInfos::ReadInfo()
{
    constexpr std::size_t kMostValues = std::numeric_limits<std::uint16_t>::max();
    constexpr std::uint32_t kFirstWithFloats = 133;
    constexpr std::uint32_t kFirstWithAttributes = 366;
    constexpr std::uint32_t kNumberOfOlder = 8;

    const std::size_t numberOfAxes = ReadSize();
    // Checked before the cast to 16 bits, which would turn 65536 into 0 and leave the values
    // unread in the stream.
    if (numberOfAxes > kMostValues)
        throw qdcadcamException(Error::IndexOutOfBounds);
    qdTPMoveInfo info(static_cast<std::uint16_t>(numberOfAxes));
    for (float& value : info.values.GetValues())
        value = Has(kFirstWithFloats) ? Read<float>() : static_cast<float>(Read<double>());
    Read(info.firstName);
    ReadSince(787, info.secondName);
    Read(info.firstFlag, info.threeValues);
    // Stays in place for files before version 204, which don't store the number.
    info.number = kNumberOfOlder;
    ReadSince(204, info.number);
    if (Has(kFirstWithAttributes))
        for (std::size_t count = ReadSize(); count > 0; --count)
            info.attributes.push_back(ReadAttribute());
    ReadSince(417, info.secondFlag);
    ReadSince(856, info.thirdFlag);
    return info;
}

std::vector<qdTPMoveInfo> qdBIMoveInfos::ReadInfos()
{
    std::vector<qdTPMoveInfo> infos;
    for (std::size_t count = ReadSize(); count > 0; --count)
        infos.push_back(ReadInfo());
    return infos;
}

auto qdBIMoveInfos::ReadKeptPoints() -> AttributePointer
{
    // Gives the same type as `ReadKeptParts`, but with points. Files before 427 have neither flag
    // nor name, and those before 477 have no lines.
    const auto attribute = misc::MakeAutoPointer<qdKeepPartsAttribute>();
    ReadSince(427, attribute->flag, attribute->name);
    Read(attribute->points);
    ReadSince(477, attribute->lines);
    return attribute;
}

auto qdBIMoveInfos::ReadKeptParts() -> AttributePointer
{
    // Here the points stay empty, and flag, name and lines are there in all versions.
    const auto attribute = misc::MakeAutoPointer<qdKeepPartsAttribute>();
    Read(attribute->flag, attribute->name, attribute->lines);
    return attribute;
}

auto qdBIMoveInfos::ReadThread() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithoutSpare = 475;
    const auto attribute = misc::MakeAutoPointer<qdThreadAttribute>();
    Read(attribute->firstValue, attribute->secondValue);
    // Versions 370 to 474 hold one more flag. It is read only to get past it, or else whatever
    // follows would start one field too early.
    if (bool unused = false; !Has(kFirstWithoutSpare))
        ReadSince(370, unused);
    return attribute;
}

auto qdBIMoveInfos::ReadAdditionalInfo() -> AttributePointer
{
    const auto attribute = misc::MakeAutoPointer<qdAdditionalInfoAttribute>();
    Read(attribute->infos);
    return attribute;
}

auto qdBIMoveInfos::ReadArc() -> AttributePointer
{
    const auto attribute = misc::MakeAutoPointer<qdArcAttribute>();
    // The fields below follow in the order in which the versions added them. A file of version 500
    // ends after `firstValue`.
    Read(attribute->point, attribute->vector);
    ReadSince(458, attribute->firstFlag);
    ReadSince(498, attribute->firstValue);
    ReadSince(645, attribute->secondFlag);
    ReadSince(773, attribute->secondValue);
    return attribute;
}

/// The text that came later takes the place of the older ones.
auto qdBIMoveInfos::ReadChuckJawsChange() -> AttributePointer
{
    const auto attribute = misc::MakeAutoPointer<qdChuckJawsStateChangeAttribute>();
    std::uint32_t secondCode = 0;
    // The older texts are read in any case to keep the stream in step, even if they are dropped
    // below.
    Read(attribute->texts, attribute->code, attribute->secondText);
    ReadSince(905, attribute->text, secondCode);
    // Without the later text the older ones stay, and the second code that was read is not taken
    // over, so it remains 0.
    if (attribute->text.empty())
        return attribute;
    attribute->secondCode = secondCode;
    attribute->secondText = {};
    attribute->texts.clear();
    return attribute;
}

auto qdBIMoveInfos::ReadShortestPathRotation() -> AttributePointer
{
    // Stays empty for files before 793; the attribute is still created.
    std::vector<misc::qdstring> names;
    ReadSince(793, names);
    return misc::MakeAutoPointer<qdShortestPathRotationAttribute>(std::move(names));
}
} // namespace cadcam

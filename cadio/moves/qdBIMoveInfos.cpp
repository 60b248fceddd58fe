#include "cadio/moves/qdBIMoveInfos.h"

#include "cadio/moves/qdMoveAttributes.h"
#include "qdverifiermath/qdcadcamException.h"

#include <limits>

namespace cadcam
{
namespace
{
/// What an attribute begins with.
enum class Kind : std::int32_t
{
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
    switch (m_reader.Read<Kind>())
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
        return misc::MakeAutoPointer<qdCustomerMoveAttribute>();
    case Kind::ShortestPathRotation:
        return ReadShortestPathRotation();
    }
    constexpr std::uint32_t kUnknownMoveType = 2637;
    throw qdcadcamException(kUnknownMoveType);
}

qdTPMoveInfo qdBIMoveInfos::ReadInfo()
{
    constexpr std::size_t kMostValues = std::numeric_limits<std::uint16_t>::max();
    constexpr std::uint32_t kIndexOutOfBounds = 2052;
    constexpr std::uint32_t kFirstWithFloats = 133;
    constexpr std::uint32_t kFirstWithNumber = 204;
    constexpr std::uint32_t kNumberOfOlder = 8;
    constexpr std::uint32_t kFirstWithAttributes = 366;
    constexpr std::uint32_t kFirstWithSecondFlag = 417;
    constexpr std::uint32_t kFirstWithSecondName = 787;
    constexpr std::uint32_t kFirstWithThirdFlag = 856;

    const std::size_t numberOfAxes = m_reader.ReadSize();
    if (numberOfAxes > kMostValues)
        throw qdcadcamException(kIndexOutOfBounds);
    qdTPMoveInfo info(static_cast<std::uint16_t>(numberOfAxes));
    for (float& value : info.values.GetValues())
        value = m_reader.Has(kFirstWithFloats) ? m_reader.Read<float>() : static_cast<float>(m_reader.Read<double>());
    m_reader.Read(info.firstName);
    if (m_reader.Has(kFirstWithSecondName))
        m_reader.Read(info.secondName);
    m_reader.Read(info.firstFlag);
    m_reader.Read(info.threeValues);
    info.number = m_reader.Has(kFirstWithNumber) ? m_reader.Read<std::uint32_t>() : kNumberOfOlder;
    if (m_reader.Has(kFirstWithAttributes))
        for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
            info.attributes.push_back(ReadAttribute());
    if (m_reader.Has(kFirstWithSecondFlag))
        m_reader.Read(info.secondFlag);
    if (m_reader.Has(kFirstWithThirdFlag))
        m_reader.Read(info.thirdFlag);
    return info;
}

std::vector<qdTPMoveInfo> qdBIMoveInfos::ReadInfos()
{
    std::vector<qdTPMoveInfo> infos;
    for (std::size_t count = m_reader.ReadSize(); count > 0; --count)
        infos.push_back(ReadInfo());
    return infos;
}

auto qdBIMoveInfos::ReadKeptPoints() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithName = 427;
    constexpr std::uint32_t kFirstWithLines = 477;
    const auto attribute = misc::MakeAutoPointer<qdKeepPartsAttribute>();
    if (m_reader.Has(kFirstWithName))
    {
        m_reader.Read(attribute->flag);
        m_reader.Read(attribute->name);
    }
    m_reader.Read(attribute->points);
    if (m_reader.Has(kFirstWithLines))
        m_reader.Read(attribute->lines);
    return attribute;
}

auto qdBIMoveInfos::ReadKeptParts() -> AttributePointer
{
    const auto attribute = misc::MakeAutoPointer<qdKeepPartsAttribute>();
    m_reader.Read(attribute->flag);
    m_reader.Read(attribute->name);
    m_reader.Read(attribute->lines);
    return attribute;
}

auto qdBIMoveInfos::ReadThread() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithSpare = 370;
    constexpr std::uint32_t kFirstWithoutSpare = 475;
    const auto attribute = misc::MakeAutoPointer<qdThreadAttribute>();
    m_reader.Read(attribute->firstValue);
    m_reader.Read(attribute->secondValue);
    if (m_reader.Has(kFirstWithSpare) && !m_reader.Has(kFirstWithoutSpare))
        m_reader.Read<bool>();
    return attribute;
}

auto qdBIMoveInfos::ReadAdditionalInfo() -> AttributePointer
{
    const auto attribute = misc::MakeAutoPointer<qdAdditionalInfoAttribute>();
    m_reader.Read(attribute->infos);
    return attribute;
}

auto qdBIMoveInfos::ReadArc() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithFirstFlag = 458;
    constexpr std::uint32_t kFirstWithFirstValue = 498;
    constexpr std::uint32_t kFirstWithSecondFlag = 645;
    constexpr std::uint32_t kFirstWithSecondValue = 773;
    const auto attribute = misc::MakeAutoPointer<qdArcAttribute>();
    m_reader.Read(attribute->point);
    m_reader.Read(attribute->vector);
    if (m_reader.Has(kFirstWithFirstFlag))
        m_reader.Read(attribute->firstFlag);
    if (m_reader.Has(kFirstWithFirstValue))
        m_reader.Read(attribute->firstValue);
    if (m_reader.Has(kFirstWithSecondFlag))
        m_reader.Read(attribute->secondFlag);
    if (m_reader.Has(kFirstWithSecondValue))
        m_reader.Read(attribute->secondValue);
    return attribute;
}

/// The text that came later takes the place of the older ones.
auto qdBIMoveInfos::ReadChuckJawsChange() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithText = 905;
    const auto attribute = misc::MakeAutoPointer<qdChuckJawsStateChangeAttribute>();
    m_reader.Read(attribute->texts);
    m_reader.Read(attribute->code);
    m_reader.Read(attribute->secondText);
    if (!m_reader.Has(kFirstWithText))
        return attribute;
    m_reader.Read(attribute->text);
    const auto secondCode = m_reader.Read<std::uint32_t>();
    if (attribute->text.empty())
        return attribute;
    attribute->secondCode = secondCode;
    attribute->secondText = {};
    attribute->texts.clear();
    return attribute;
}

auto qdBIMoveInfos::ReadShortestPathRotation() -> AttributePointer
{
    constexpr std::uint32_t kFirstWithNames = 793;
    if (!m_reader.Has(kFirstWithNames))
        return misc::MakeAutoPointer<qdShortestPathRotationAttribute>();
    return misc::MakeAutoPointer<qdShortestPathRotationAttribute>(m_reader.Read<std::vector<misc::qdstring>>());
}
} // namespace cadcam

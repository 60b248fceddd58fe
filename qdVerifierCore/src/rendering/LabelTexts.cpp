/*
 * Builds the lines of labels from texts that the host can replace. `SetMask` tries each new text
 * with as many numbers as it will get, so that formatting doesn't fail later when a label is
 * written. The describing methods then fill the texts in the order in which their lines appear,
 * and split them at semicolons.
 */
#include "qdVerifierCore/src/rendering/LabelTexts.h"

#include "foundation/qdException.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "settings/qdDebugSettings.h"

#include <boost/format.hpp>

#include <locale>

namespace Verifier
{
namespace
{
using Lines = LabelTexts::Lines;
using Mask = LabelTexts::Mask;

constexpr const wchar_t* kTarget = L"Target ID%|15t|(%d)";

/// How many numbers each text shows; -1 for the one that is never shown.
constexpr std::array<int, Mask::Count> kNumberCounts{0, 0, 0, 3, 1, 1, 1, -1, 1, 1, 1, 1, 0, 1};

template <class... Numbers>
std::wstring Format(const std::wstring& text, Numbers... numbers)
{
    // The classic locale keeps a decimal point and no grouping of digits, whatever the global
    // locale is.
    boost::wformat format(text, std::locale::classic());
    (void)(format % ... % numbers);
    return format.str();
}

void Check(const misc::qdstring& text, int numberCount)
{
    // Boost reports a malformed text when it is parsed, too many numbers when they are fed, and
    // too few only when the string is made. That is why `str` is called although its result isn't
    // used.
    try
    {
        boost::wformat format(text.ToWString());
        for (int i = 1; i <= numberCount; ++i)
            format % static_cast<float>(i);
        format.str();
    }
    catch (const boost::io::format_error&)
    {
        throw misc::qdException(0, L"qdvDrawLabelsHandler::VerifyForBoostFormat failed!\nNumber of arguments not "
                                   L"suficient!\nText :\"" +
                                       text + L"\".\nNumber of arguments expected: " + misc::ToString(numberCount));
    }
}

/// A text may hold several lines, divided by semicolons.
void AddLines(Lines& lines, const std::wstring& text)
{
    // Empty pieces are left out: "a;;b" gives two lines. After the last piece `first` is one past
    // the size, which ends the loop.
    for (std::size_t first = 0; first < text.size();)
    {
        const std::size_t end = std::min(text.find(L';', first), text.size());
        if (end > first)
            lines.push_back(text.substr(first, end - first));
        first = end + 1;
    }
}
} // namespace

void LabelTexts::SetMask(const Mask& mask)
{
    // All texts are checked before the mask is stored, so an exception leaves the old one in
    // place.
    for (std::size_t i = 0; i < Mask::Count; ++i)
        if (kNumberCounts[i] >= 0)
            Check(mask.texts[i], kNumberCounts[i]);
    m_mask = mask;
}

template <class... Numbers>
void LabelTexts::Add(Lines& lines, Mask::Text text, Numbers... numbers) const
{
    AddLines(lines, Format(m_mask.texts[text].ToWString(), numbers...));
}

void LabelTexts::AddDeviation(Lines& lines, float relative, float absolute, float deviationOffset) const
{
    // Without an offset both deviations are equal, and one line is enough.
    if (deviationOffset == 0)
        return Add(lines, Mask::Deviation, relative);
    Add(lines, Mask::AbsoluteDeviation, absolute);
    Add(lines, Mask::RelativeDeviation, relative);
}

Lines LabelTexts::DescribeRegion(Mask::Text title, const VerifierUtil::GougeReport& region, float deviationOffset) const
{
    Lines lines;
    Add(lines, title);
    Add(lines, Mask::Position, region.x, region.y, region.z);
    // A region brings its relative deviation, while a picked point brings the absolute one. With
    // an offset of 0.5, a region's 0.1 and a point's 0.6 give the same two lines.
    AddDeviation(lines, region.deviation, region.deviation + deviationOffset, deviationOffset);
    AddLines(lines, Format(kTarget, region.target));
    if (region.toolId >= 0)
    {
        Add(lines, Mask::ToolNumber, region.toolId);
        Add(lines, Mask::MoveNumber, region.move);
    }
    return lines;
}

Lines LabelTexts::DescribePoint(const MeasuredPoint& point, float deviationOffset) const
{
    Lines lines;
    if (point.isCollision)
        Add(lines, Mask::ToolCollision);
    Add(lines, Mask::Position, point.place.x, point.place.y, point.place.z);
    // A part number takes the place of the deviation values, but the target below is still shown
    // if there is a deviation.
    if (point.part > 0)
        Add(lines, Mask::PartNumber, point.part);
    else if (point.data.HasDeviation())
        AddDeviation(lines, point.deviation - deviationOffset, point.deviation, deviationOffset);
    if (point.data.HasDeviation())
        AddLines(lines, Format(kTarget, point.data.GetDeviationTarget()));
    if (point.tool >= 0)
    {
        Add(lines, Mask::ToolNumber, point.tool);
        Add(lines, Mask::MoveNumber, static_cast<std::int32_t>(point.moveId));
    }
    if (qdDebugSettings::GetSelectInternalMove() && point.data.HasMove())
        AddLines(lines, Format(L"Internal move: %d", point.data.GetMove()));
    return lines;
}

Lines LabelTexts::DescribeDistance(float distance) const
{
    Lines lines;
    Add(lines, Mask::Distance, distance);
    return lines;
}
} // namespace Verifier

/*
 * Keeps the look of labels and the points and distances that the user has measured, and draws them
 * into the picture. The setters only change m_view, which DrawLabels reads at the next drawing.
 * DrawLabels needs the view that Draw has stored just before. Measurements appear even without a
 * stock, whereas gouge and excess labels need one.
 */
#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

/// Labels in pictures, and the user's measurements.
namespace Verifier
{
namespace
{
using Style = OpenGLOutput::LabelStyle;

std::uint8_t ToByte(float component)
{
    // Limits before the cast, which would be undefined beyond 255, and drops fractions: 0.5 gives
    // 127 and 2.0 gives 255.
    return component > 0 ? static_cast<std::uint8_t>(std::min(component * 255.0f, 255.0f)) : 0; // 0 for NaN, too
}

// Leaves alpha as it is, so changing a colour doesn't undo SetLabelTransparency.
void SetComponents(qdvColorData& color, const cadcam::qdTPoint3d<float>& components)
{
    color.red = ToByte(components.x);
    color.green = ToByte(components.y);
    color.blue = ToByte(components.z);
}

void SetColors(Style& style, const VerifierUtil::Color& text, const VerifierUtil::Color& background)
{
    const auto convert = [](const VerifierUtil::Color& color)
    { return qdvColorData::FromFloats(color.red, color.green, color.blue, color.alpha); };
    style.text = convert(text);
    style.background = convert(background);
}

/// Deletes one element, or all for the index -1.
template <class T>
void Erase(std::vector<T>& elements, int index)
{
    constexpr int kAll = -1;
    if (index == kAll)
        elements.clear();
    else if (index >= 0 && static_cast<std::size_t>(index) < elements.size())
        elements.erase(elements.begin() + index);
}

/// Draws the measured points and distances. The host adds `deviationOffset` to all deviations.
void DrawMeasurements(OpenGLOutput::Labels& labels, const qdvView& view, float deviationOffset)
{
    const auto& [points, distances, firstEnd] = view.measurements;
    const auto drawPoint = [&](const MeasuredPoint& point, const LabelTexts::Lines& lines, const Style& style)
    { labels.DrawPoint(point.place, point.direction, lines, style); };
    for (const auto* const picked : {&view.partPoints, &points})
        for (const MeasuredPoint& point : *picked)
            drawPoint(point, view.labelTexts.DescribePoint(point, deviationOffset), view.labelStyles.point);
    // A distance that has only its first end so far is shown as a point without text.
    if (firstEnd)
        drawPoint(*firstEnd, {}, view.labelStyles.distance);
    for (const qdvMeasurements::Distance& distance : distances)
    {
        const auto& [from, to] = distance.ends;
        // The label faces the mean of the directions at both ends.
        labels.DrawDistance(from.place, to.place, (from.direction + to.direction) / 2,
            view.labelTexts.DescribeDistance(distance.GetLength()), view.labelStyles.distance);
    }
}

/// Draws labels for the first regions that lie in the shown part of the stock.
template <class Describe>
void DrawRegions(OpenGLOutput::Labels& labels, const qdvWorkpiece& shown, const qdvGEInterface::Reports& regions,
    const Style& style, const Describe& describe)
{
    constexpr int kMostLabels = 1000;
    // A setting of 5000 is cut to 1000, and a negative one shows no labels.
    int count = std::clamp(qdDebugSettings::GetMaxNumberOfGougesToReport(), 0, kMostLabels);
    // Grown by the precision so that regions right on the boundary of the stock aren't lost to
    // rounding.
    const qdvWorkpiece::Box space = shown.GetStockBox().Grown(shown.GetPrecision());
    for (const VerifierUtil::GougeReport& region : regions)
    {
        const cadcam::qdTPoint3d<float> place(region.x, region.y, region.z);
        if (!space.Contains(place))
            continue;
        // Only regions inside the box use up the count. With a count of 2, the third such region
        // ends the loop.
        if (count-- == 0)
            return;
        labels.DrawPoint(place, {0, 0, 1}, describe(region), style);
    }
}
} // namespace

void qdvEngine::SetLabelBackColor(const Point& color)
{
    m_view.labelStyles.ChangeAll([&](Style& style) { SetComponents(style.background, color); });
}

void qdvEngine::SetLabelTextColor(const Point& color)
{
    m_view.labelStyles.ChangeAll([&](Style& style) { SetComponents(style.text, color); });
}

void qdvEngine::SetLabelTransparency(float alpha)
{
    // Sets one alpha for the text and the background of all styles.
    m_view.labelStyles.ChangeAll([&](Style& style) { style.text.alpha = style.background.alpha = ToByte(alpha); });
}

// Makes one setter for each kind of label. Unlike the setters above, these change a single style
// and replace its alpha, too.
#define QD_LABELS(Kind, style)                                                                                         \
    void qdvEngine::Set##Kind##LabelColors(VerifierUtil::Color text, VerifierUtil::Color back)                         \
    {                                                                                                                  \
        SetColors(m_view.labelStyles.style, text, back);                                                               \
    }
QD_LABELS(Gouge, gouge)
QD_LABELS(Excess, excess)
QD_LABELS(Point, point)
QD_LABELS(Distance, distance)
#undef QD_LABELS

void qdvEngine::ClearMeasurementPoints(int index)
{
    Erase(m_view.measurements.points, index);
}

void qdvEngine::AddPartPoint(const Point& point)
{
    // Checked before the point is stored, since it would otherwise be drawn in each later picture.
    RequireNumber("AddPartPoint", point);
    m_view.partPoints.push_back({.place = point});
}

void qdvEngine::ClearPartsPoints(int index)
{
    Erase(m_view.partPoints, index);
}

void qdvEngine::ClearMeasurementDistances(int index)
{
    Erase(m_view.measurements.distances, index);
    // With the last distance gone, a first end that still waits for its partner is dropped as
    // well.
    if (m_view.measurements.distances.empty())
        m_view.measurements.firstEnd.reset();
}

void qdvEngine::SetVSync(bool enable)
{
    if (!platform::HasCurrentOpenGLContext())
        return;
    // The platform call stands first so that it also runs for switching off. The flag is set only
    // if waiting was asked for and the call succeeded.
    m_view.waitsForScreen = platform::SetSwapInterval(enable) && enable;
}

void qdvEngine::DrawLabels()
{
    const float offset = m_parameters.m_gougeExcessSettings.m_deviationOffset;
    OpenGLOutput::Labels labels(*m_view.lastView);
    if (m_parameters.m_measurementVisible)
        DrawMeasurements(labels, m_view, offset);
    if (!m_stock)
        return;
    const auto describeAs = [&](LabelTexts::Mask::Text title)
    { return [&, title](const auto& region) { return m_view.labelTexts.DescribeRegion(title, region, offset); }; };
    if (m_view.showsGougeLabels)
        DrawRegions(labels, *m_stock.GetShown(), m_gougeExcess.GetGougeList(*m_stock), m_view.labelStyles.gouge,
            describeAs(LabelTexts::Mask::GougeTitle));
    if (m_view.showsExcessLabels)
        DrawRegions(labels, *m_stock.GetShown(), m_gougeExcess.GetExcessList(*m_stock), m_view.labelStyles.excess,
            describeAs(LabelTexts::Mask::ExcessTitle));
}
} // namespace Verifier

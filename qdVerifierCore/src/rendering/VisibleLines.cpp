#include "qdVerifierCore/src/rendering/VisibleLines.h"

#include "qdVerifierCore/src/rendering/VertexNumbers.h"

#include <cmath>
#include <ranges>

namespace Verifier
{
namespace
{
constexpr int kAllAround = 9; // pixels: one and its neighbours
constexpr float kFading = 15; // pixels within which a line on a crest fades out

/// Counts those of the 9 pixels in and around one that fulfil the condition.
template <class Condition>
int CountAround(std::size_t pixel, int width, const Condition& condition)
{
    int count = 0;
    for (const std::size_t row : {pixel - width, pixel, pixel + width})
        count += condition(row - 1) + condition(row) + condition(row + 1);
    return count;
}
} // namespace

const std::vector<VisibleLines::Stretch>& VisibleLines::Find(
    const StockPicture& picture, const Screen& screen, bool isSolid)
{
    m_stretches.clear();
    m_strokes.clear();
    m_parts.clear();
    m_firstParts.clear();
    m_haveLines.assign(screen.depths.size(), false);
    for (const StockPicture::Piece& piece : picture.pieces)
        for (const PictureEdges::Stroke& stroke : *piece.edges)
        {
            m_strokes.push_back(&stroke);
            m_firstParts.push_back(m_parts.size());
            AddParts(stroke, screen, isSolid);
        }
    m_firstParts.push_back(m_parts.size());
    Join(screen);
    const auto forEachLine = [this](const auto& action)
    {
        for (std::size_t begin = 0; const Line& line : m_lines)
        {
            action(Way(&m_ways[begin], line.end - begin), line);
            begin = line.end;
        }
    };
    forEachLine(
        [&](Way way, const Line& line)
        {
            Decide(way, line, screen);
            for (const auto& [part, vertex] :
                {std::pair(way.front(), line.vertices[0]), {way.back(), line.vertices[1]}})
                if (part->isSeen && part->count > 0) // else something hides its very end
                    m_areSeen[vertex] = true;
        });
    forEachLine([this](Way way, const Line& line) { MeasureEnds(way, line); });
    AddStretches();
    return m_stretches;
}

/// Joins strokes to lines. A line goes on through vertices at which just two strokes end.
void VisibleLines::Join(const Screen& screen)
{
    VertexNumbers<PictureEdges::Point> numbers(2 * m_strokes.size());
    m_ends.clear();
    for (const PictureEdges::Stroke* const stroke : m_strokes)
    {
        const auto& [a, b] = stroke->edge;
        m_ends.push_back({numbers.Find(a, a), numbers.Find(b, b)});
    }
    m_vertices.assign(numbers.vertices.size(), {});
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
        for (const std::uint32_t end : m_ends[i])
            m_vertices[end] = {m_vertices[end][0] + 1, m_vertices[end][1] ^ i};
    CloseGaps(numbers.vertices, screen);
    m_areDone.assign(m_strokes.size(), false);
    m_areSeen.assign(m_vertices.size(), false);
    m_lines.clear();
    m_ways.clear();
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i)
        if (!m_areDone[i])
            Follow(i);
}

/// Closes gaps of less than a pixel in lines that go straight on behind them: strokes are missing there that were too
/// short for a line. Gaps between hollow strokes stay, as their lines would darken narrow grooves.
void VisibleLines::CloseGaps(std::span<const PictureEdges::Point> positions, const Screen& screen)
{
    constexpr float kStraight = 0.7f; // cosine of the largest angle by which the line may turn there
    std::vector<std::uint32_t> loose; // vertices at which a line ends alone
    for (std::uint32_t i = 0; i < m_vertices.size(); ++i)
        if (m_vertices[i][0] == 1)
            loose.push_back(i);
    std::ranges::sort(loose, {}, [&](std::uint32_t i) { return std::pair(positions[i].x, i); });
    const auto getWayOn = [&](std::uint32_t vertex)
    {
        const auto& [a, b] = m_strokes[m_vertices[vertex][1]]->edge;
        return Normalized(positions[vertex] * 2 - a - b);
    };
    for (auto from = loose.begin(); from != loose.end(); ++from)
    {
        const PictureEdges::Point& point = positions[*from];
        const float widest = Length(screen.FindWay(point)) * screen.pixel / 2;
        for (auto to = from + 1; to != loose.end() && positions[*to].x - point.x < widest; ++to)
        {
            auto& [count, stroke] = m_vertices[*from];
            auto& [nextCount, next] = m_vertices[*to];
            if (count != 1 || nextCount != 1 || stroke == next || Length(positions[*to] - point) >= widest ||
                (m_strokes[stroke]->isHollow && m_strokes[next]->isHollow) ||
                Dot(getWayOn(*from), getWayOn(*to)) > -kStraight)
                continue;
            m_ends[stroke][m_ends[stroke][1] == *from] = *to;
            m_vertices[*to] = {2, next ^ stroke};
            count = 0;
        }
    }
}

/// Measures how far each part is from the next place where the line appears or disappears, forwards and backwards.
void VisibleLines::MeasureEnds(Way way, const Line& line) const
{
    const auto measure = [](auto&& parts, bool isSeen)
    {
        bool isOnCrest = false;
        for (float since = kFading; Part* const part : parts)
        {
            if (part->isSeen != isSeen)
                since = isOnCrest ? kFading : 0;
            isSeen = part->isSeen;
            isOnCrest = part->isOnCrest;
            part->apart = std::min(part->apart, since);
            since += part->length;
        }
    };
    measure(way, m_areSeen[line.vertices[0]]);
    measure(way | std::views::reverse, m_areSeen[line.vertices[1]]);
}

/// Joins the seen parts of lines to the stretches that are drawn. Near the end of a seen stretch, the depth of each
/// pixel decides, so that the line disappears exactly at what hides it. On a crest it fades out instead.
void VisibleLines::AddStretches()
{
    constexpr float kSinking = 6; // pixels from the end
    for (const Part* const part : m_ways)
    {
        const bool isSinking = part->apart < kSinking && !part->isOnCrest;
        Stretch stretch = part->stretch;
        if (!part->isSeen && !(isSinking && stretch.isSure))
            continue;
        stretch.isSure = !isSinking && part->isFree;
        if (part->isOnCrest)
            stretch.strength = std::min(part->apart / kFading, stretch.strength);
        Stretch* const last = m_stretches.empty() ? nullptr : &m_stretches.back();
        if (last && last->stroke == stretch.stroke && last->end == stretch.begin && last->isSure == stretch.isSure &&
            last->strength == stretch.strength)
            last->end = stretch.end;
        else
            m_stretches.push_back(stretch);
    }
}

/// Adds the line to which a stroke belongs: goes back to its beginning, then along it to its end.
void VisibleLines::Follow(std::uint32_t start)
{
    std::uint32_t stroke = start;
    std::uint32_t end = m_ends[start][0];
    const auto isPassed = [&] { return m_vertices[end][0] == 2; };
    while (isPassed() && (m_vertices[end][1] ^ stroke) != start)
    {
        stroke ^= m_vertices[end][1];
        end = m_ends[stroke][m_ends[stroke][0] == end];
    }
    const std::uint32_t first = end;
    for (bool isReversed = false; !m_areDone[stroke]; stroke ^= isPassed() ? m_vertices[end][1] : 0)
    {
        m_areDone[stroke] = true;
        isReversed = m_ends[stroke][0] != end;
        for (std::size_t i = m_firstParts[stroke]; i < m_firstParts[stroke + 1]; ++i)
        {
            if (isReversed)
                std::swap(m_parts[i].stretch.begin, m_parts[i].stretch.end);
            m_ways.push_back(&m_parts[i]);
        }
        if (isReversed)
            std::reverse(m_ways.end() - (m_firstParts[stroke + 1] - m_firstParts[stroke]), m_ways.end());
        end = m_ends[stroke][!isReversed];
    }
    m_lines.push_back({m_ways.size(), {first, end}});
}

/// Cuts a stroke into parts of about two pixels, and counts around each the pixels that show nothing before it.
void VisibleLines::AddParts(const PictureEdges::Stroke& stroke, const Screen& screen, bool isSolid)
{
    constexpr float kAway = -0.5f;     // twice the cosine: faces that look farther away are hidden by the stock itself
    constexpr float kFromFront = 0.5f; // the same: depths tell less of faces that are seen more from the side
    constexpr float kShortest = 1e-4f; // share of a stroke
    constexpr double kPart = 2;        // pixels
    constexpr float kRoughness = 20;   // pixels by which faces may rise before a line beside them that is surely seen
    const auto find = [&](const PictureEdges::Point& point) // a bit before the faces, which may rise beside the line
    {
        const auto [x, y, z] = point + screen.FindWay(point) * screen.pixel;
        return cadcam::qdMatrix<double, 1, 4>({x, y, z, 1}) * screen.toPixels;
    };
    const PictureEdges::Point way = Normalized(screen.FindWay(stroke.edge[0]));
    const auto [less, more] = std::minmax({Dot(stroke.faces[0], way), Dot(stroke.faces[1], way)});
    const bool isAway = isSolid && (stroke.isHollow ? less : more) <= kAway;
    const float weight = std::clamp(std::max(-less, more) / kFromFront, 0.3f, 1.0f);
    const bool isRim = less < 0 && more > 0; // the surface ends there, and something farther away is seen beside it
    const std::array ends{find(stroke.edge[0]), find(stroke.edge[1])};
    const auto getPixel = [&](float share)
    {
        const auto get = [&](int i) { return ends[0](0, i) + (ends[1](0, i) - ends[0](0, i)) * share; };
        return cadcam::qdTPoint3d<double>{get(0), get(1), get(2)} * (1 / get(3));
    };
    const bool isAhead = std::min(ends[0](0, 3), ends[1](0, 3)) > 0;
    auto first = getPixel(0);
    const auto second = getPixel(1);
    const auto whole = second - first;
    const double length = isAhead ? std::sqrt(whole.x * whole.x + whole.y * whole.y) : 0;
    const double startDepth = ends[0](0, 3);
    const double growth = ends[1](0, 3) - startDepth;
    // How much smaller depths of such faces may be, times their distance. The whole way to the eye counts as a half.
    const double rise = kRoughness * screen.pixel / 2;
    const auto toDepth = [](double share)
    { return static_cast<std::uint32_t>(std::min(std::max(0.0, share), 1.0) * Screen::kFarthest); };
    const auto findStep = [&](float begin, double pixels) // how large a share of the stroke these show
    {
        const double here = startDepth + growth * begin;
        const double rest = length * startDepth * (startDepth + growth) - pixels * here * growth;
        return isAhead && rest > 0 ? static_cast<float>(pixels * here * here / rest) : 1.0f;
    };
    for (float begin = 0, end = 1; begin < 1; begin = end)
    {
        const double outside = std::max({0.0, -first.x, first.x - screen.width, -first.y, first.y - screen.height});
        if (!isAway)
            end = std::min(begin + std::max(kShortest, findStep(begin, std::max(outside, kPart))), 1.0f);
        const auto last = end < 1 ? getPixel(end) : second;
        const auto [x, y, depth] = (first + last) / 2;
        const auto column = static_cast<std::size_t>(std::min(std::max(1.0, x), screen.width - 2.0));
        const auto row = static_cast<std::size_t>(std::min(std::max(1.0, y), screen.height - 2.0));
        const std::size_t pixel = row * screen.width + column;
        const std::uint32_t own = toDepth(depth);
        const auto isShown = [&](std::size_t i) { return screen.depths[i] >= own; };
        const int count = isAway ? 0 : CountAround(pixel, screen.width, isShown);
        const std::uint32_t limit = toDepth(depth - rise / (startDepth + growth * (begin + end) / 2));
        const auto isClear = [&](std::size_t i) { return screen.depths[i] >= limit; };
        const bool isFree =
            count == kAllAround || (count > 0 && CountAround(pixel, screen.width, isClear) == kAllAround);
        if (isRim && count >= kAllAround - 1) // steep faces rise beside it
            CountAround(pixel, screen.width, [this](std::size_t i) { return m_haveLines[i] = true; });
        else if (count == kAllAround)
            m_haveLines[pixel] = true;
        const float inside = outside > 0 ? 0 : static_cast<float>(length) * (end - begin);
        first = last;
        m_parts.push_back({{&stroke, begin, end, !isAway}, static_cast<std::uint32_t>(pixel), inside, weight,
            static_cast<std::uint8_t>(count), isFree});
    }
}

/// Decides where a line is seen, by Viterbi's algorithm. Each part gets one of three states: hidden, seen, or on a
/// crest. A state gains the more, the better it fits the count of the part, and each change of the state along the line
/// has a price. Of all ways to choose the states, the one with the largest sum is taken. So a line isn't shown or
/// hidden for just a few pixels. A line that runs just behind a crest for long is drawn in place of the crest, unless
/// that has a line itself. A line that ends alone begins and ends hidden, and so must be long enough to be seen.
void VisibleLines::Decide(Way way, const Line& line, const Screen& screen) const
{
    constexpr float kChange = 4.5f;  // price of a change, in pixels of a line that is surely seen
    constexpr float kAtLine = 3;     // the same beside a line that may hide this one
    constexpr float kBehind = -3;    // gain per pixel of showing what is surely hidden
    constexpr float kNoRidge = 2;    // gain per pixel of showing what is surely seen, but for ridges
    constexpr float kOfCrest = 0.3f; // gain per pixel of drawing a line on a crest
    std::array<float, kStates> gains{};
    const auto findBest = [&] { return std::ranges::max_element(gains) - gains.begin(); };
    const auto isLoose = [&](int end) { return m_vertices[line.vertices[end]][0] == 1; };
    if (isLoose(0))
        gains = {0, -kChange, -kChange};
    for (Part* const part : way)
    {
        const bool isPartly = part->count > 0 && part->count < kAllAround;
        const bool isAtLine =
            isPartly && CountAround(part->pixel, screen.width, [this](std::size_t i) { return m_haveLines[i]; }) > 0;
        const PictureEdges::Stroke& stroke = *part->stretch.stroke;
        const bool isBorder = !(stroke.colors[0] == stroke.colors[1]);
        const bool isRidge = !stroke.isHollow && !isBorder;
        const float change = isAtLine && !stroke.isHollow && part->count <= kAllAround / 2 ? kAtLine : kChange;
        float seen = 2.0f * part->count / kAllAround - 1;
        if (part->count == 0)
            seen = kBehind;
        else if (part->count == kAllAround && !isRidge)
            seen = kNoRidge;
        else if (isBorder && m_haveLines[part->pixel])
            seen = std::min(seen, 0.0f); // the pixel has a line already
        const std::array own{0.0f, seen, isPartly && !isAtLine ? kOfCrest : std::min(seen, 0.0f)};
        const auto best = findBest();
        std::array<float, kStates> next{};
        for (std::size_t state = 0; state < kStates; ++state)
        {
            const std::size_t last = gains[best] - change > gains[state] ? best : state;
            part->last[state] = static_cast<std::uint8_t>(last);
            next[state] = gains[last] - (last == state ? 0 : change) + part->length * part->weight * own[state];
        }
        gains = next;
    }
    std::size_t state = findBest();
    if (isLoose(1) && gains[state] - kChange < gains[kHidden])
        state = kHidden;
    for (Part* const part : way | std::views::reverse)
    {
        part->isSeen = state != kHidden;
        part->isOnCrest = state == kOnCrest;
        state = part->last[state];
    }
}
} // namespace Verifier

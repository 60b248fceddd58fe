/*
 * Unrolls the tool's surface into a plane and paints the contact of the last move on it. The
 * profile is cut into bands, the contact angles of each band become patches whose sides are arc
 * lengths, and links, boxes or a contour are made from patches of neighboring bands. All of this
 * is worked out again for each drawing; only pan and zoom last, and the window and the corner
 * picture share them. Map coordinates grow upwards and turn into pixels only through the View that
 * MoveView returns.
 */
#include "diagnostics/EngagementMapWindow.h"

#include "diagnostics/SettingItems.h"
#include "diagnostics/Widgets.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using SurfaceContact = qdvEngagementTracking::SurfaceContact;
using Ranges = qdvEngagementTracking::AngleIntervals::value_type;

constexpr float kHalfTurn = std::numbers::pi_v<float>;
constexpr ImU32 kLinkColor = IM_COL32(255, 128, 0, 255);
constexpr ImU32 kContourColor = IM_COL32(255, 0, 0, 255);

/// The values of the setting EngagementResultsAlgorithm.
enum ResultsAlgorithm
{
    // The setting is a plain number that is compared with these, from 0 to 3, so their order must
    // stay. Any other number matches none, and no results are drawn.
    BoxOfBand,
    BoxOfContact,
    BoxWithoutGaps,
    Contour
};

/// A piece of the tool's profile: how far its ends are from the axis, and from the tip along the profile.
struct Band
{
    float startRadius;
    float endRadius;
    float start;
    float end;
};

// Adds up the length of the profile from point to point: (0, 0), (3, 0), (3, 4) give a band from 0
// to 3 with radii 0 and 3, and one from 3 to 7 with radius 3 at both ends. Fewer than two points
// give no bands.
std::vector<Band> GetBands(const SurfaceContact& contact)
{
    std::vector<Band> bands;
    float length = 0;
    const auto& points = contact.profile->GetPoints();
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const float start = std::exchange(length, length + static_cast<float>(Length(points[i] - points[i - 1])));
        bands.push_back({static_cast<float>(points[i - 1].x), static_cast<float>(points[i].x), start, length});
    }
    return bands;
}

/// From angles that count from straight ahead to the left, all around, to those to both sides.
Ranges GetRangesToBothSides(const Ranges& ranges)
{
    Ranges result;
    for (const auto& [from, to] : ranges)
    {
        // Both conditions can hold, and then the range is cut in two behind the tool: 3 to 4
        // becomes 3 to 3.14 and -3.14 to -2.28.
        if (from < kHalfTurn)
            result.emplace_back(from, std::min(to, kHalfTurn));
        if (to > kHalfTurn)
            result.emplace_back(std::max(from, kHalfTurn) - 2 * kHalfTurn, to - 2 * kHalfTurn);
    }
    return result;
}

/// Where a piece of the tool has contact, on the map.
struct Patch
{
    // Left and right are arc lengths from straight ahead, bottom and top are lengths along the
    // profile, so top is the larger number.
    float left;
    float right;
    float bottom;
    float top;

    ImVec2 GetMiddle() const { return {(left + right) / 2, (bottom + top) / 2}; }
    // Compares only the sides, so it makes sense just for patches of neighboring bands. Touching
    // counts as beside.
    bool IsBeside(const Patch& other) const { return left <= other.right && other.left <= right; }
};
using Patches = std::vector<std::vector<Patch>>; ///< of each band

// Needs an entry in the angles for each band. Where the radius changes, the patch encloses the
// whole slanted shape: angles from -1 to 0.5 with radii 2 and 4 reach from -4 to 2.
Patches GetPatches(const qdvEngagementTracking::AngleIntervals& angles, const std::vector<Band>& bands)
{
    Patches patches(bands.size());
    for (std::size_t i = 0; i < bands.size(); ++i)
        for (const auto& [from, to] : GetRangesToBothSides(angles[i]))
            patches[i].push_back({std::min(from * bands[i].startRadius, from * bands[i].endRadius),
                std::max(to * bands[i].startRadius, to * bands[i].endRadius), bands[i].start, bands[i].end});
    return patches;
}

bool HasNeighbor(const Patch& patch, const std::vector<Patch>& others)
{
    return std::ranges::any_of(others, [&patch](const Patch& other) { return patch.IsBeside(other); });
}

template <class ToScreen>
void DrawLinks(const Patches& patches, ImU32 color, const ToScreen& toScreen)
{
    // Starts at the second band, as each is linked to the one below it. A patch beside several
    // others gets a link to each.
    for (std::size_t i = 1; i < patches.size(); ++i)
        for (const Patch& below : patches[i - 1])
            for (const Patch& above : patches[i])
                if (above.IsBeside(below))
                    ImGui::GetWindowDrawList()->AddLine(
                        toScreen(below.GetMiddle()), toScreen(above.GetMiddle()), color);
}

/// Reaches as far to the sides as the links to the next bands, where they cross the border.
Patch FillGaps(Patch patch, const std::vector<Patch>& others)
{
    // Taken before the patch grows, so that all links of this call start at the same point.
    const ImVec2 middle = patch.GetMiddle();
    for (const Patch& other : others)
        if (patch.IsBeside(other))
        {
            const ImVec2 end = other.GetMiddle();
            const float border = end.y < middle.y ? patch.bottom : patch.top;
            // A patch from -1 to 1 and 0 to 2 has its middle at (0, 1). With another middle at (6,
            // 4) the link crosses the border, at height 2, after a third of its way, so x is 2 and
            // the right side moves from 1 to 2.
            const float x = std::lerp(middle.x, end.x, (border - middle.y) / (end.y - middle.y));
            patch.left = std::min(patch.left, x);
            patch.right = std::max(patch.right, x);
        }
    return patch;
}

/// What the setting makes of the contacts: one box for each band, or one for each contact, which may fill the gaps to
/// those beside it.
std::vector<Patch> GetBoxes(const Patches& patches, int algorithm)
{
    std::vector<Patch> boxes;
    // All patches of a band have the same bottom and top, so the first one stands for them. A band
    // without patches must be skipped, as it has neither a first nor a smallest one.
    for (std::size_t i = 0; i < patches.size(); ++i)
        if (algorithm == BoxOfBand && !patches[i].empty())
            boxes.push_back({std::ranges::min(patches[i], {}, &Patch::left).left,
                std::ranges::max(patches[i], {}, &Patch::right).right, patches[i][0].bottom, patches[i][0].top});
        else if (algorithm == BoxOfContact)
            boxes.insert(boxes.end(), patches[i].begin(), patches[i].end());
        else if (algorithm == BoxWithoutGaps)
            for (Patch patch : patches[i])
            {
                // The second call goes on with what the first has widened, so the order can change
                // the box. The neighbors are the patches as they were, not their boxes.
                if (i > 0)
                    patch = FillGaps(patch, patches[i - 1]);
                boxes.push_back(i + 1 < patches.size() ? FillGaps(patch, patches[i + 1]) : patch);
            }
    return boxes;
}

template <class ToScreen>
void DrawContour(const Patches& patches, const ToScreen& toScreen)
{
    ImDrawList& list = *ImGui::GetWindowDrawList();
    // Stands for the band beyond either end, where no patch has a neighbor, so that the outline is
    // closed there.
    static const std::vector<Patch> kNone;
    for (std::size_t i = 0; i < patches.size(); ++i)
        for (const Patch& patch : patches[i])
        {
            const auto& [left, right, bottom, top] = patch;
            const auto addLine = [&](const ImVec2& from, const ImVec2& to)
            { list.AddLine(toScreen(from), toScreen(to), kContourColor); };
            addLine({left, bottom}, {left, top});
            addLine({right, bottom}, {right, top});
            // An edge towards a neighbor is left open, which lets contacts that go on in the next
            // band share one outline.
            if (!HasNeighbor(patch, i > 0 ? patches[i - 1] : kNone))
                addLine({left, bottom}, {right, bottom});
            if (!HasNeighbor(patch, i + 1 < patches.size() ? patches[i + 1] : kNone))
                addLine({left, top}, {right, top});
        }
}

template <class ToScreen>
void DrawResults(const Patches& patches, const ToScreen& toScreen)
{
    constexpr ImU32 kColors[] = {IM_COL32(0, 255, 0, 128), IM_COL32(0, 0, 255, 128), IM_COL32(0, 255, 255, 128),
        IM_COL32(255, 0, 0, 128), IM_COL32(255, 0, 255, 128)};
    const int algorithm = qdDebugSettings::GetEngagementResultsAlgorithm();
    if (algorithm == Contour)
        return DrawContour(patches, toScreen);
    std::size_t number = 0;
    // Top comes first because the screen counts downwards and the rectangle wants its upper left
    // corner. After five boxes the colors start again.
    for (const auto& [left, right, bottom, top] : GetBoxes(patches, algorithm))
        ImGui::GetWindowDrawList()->AddRectFilled(
            toScreen({left, top}), toScreen({right, bottom}), kColors[number++ % std::size(kColors)]);
}
} // namespace

bool EngagementMapWindow::IsAvailable() const
{
    return m_state.engine.GetCurrentMoveParameters().IsEngagementTrackingEnabled();
}

void EngagementMapWindow::DrawContent()
{
    DrawMap(ImGui::GetContentRegionAvail().y - ImGui::GetFrameHeightWithSpacing());
    SettingItems::AddBox("Projection", "DebugEngagementProjection");
    ImGui::SameLine();
    SettingItems::AddBox("Results", "DebugEngagementResults");
}

void EngagementMapWindow::DrawInCorner()
{
    constexpr float kShare = 0.4f; // of the picture, along each side
    const ImVec2 picture = ImGui::GetIO().DisplaySize;
    // The pivot {1, 1} puts the window's lower right corner on that of the picture.
    ImGui::SetNextWindowPos(picture, ImGuiCond_Always, {1, 1});
    ImGui::SetNextWindowSize({kShare * picture.x, kShare * picture.y});
    if (ImGui::Begin("##cornerMap", nullptr,
            ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_NoSavedSettings))
        DrawMap(ImGui::GetContentRegionAvail().y);
    // Has to follow Begin even when that returns false.
    ImGui::End();
}

void EngagementMapWindow::DrawMap(float height)
{
    constexpr ImGuiButtonFlags kAnyButton = ImGuiButtonFlags_MouseButtonLeft | ImGuiButtonFlags_MouseButtonRight;
    constexpr ImU32 kContactColor = IM_COL32(0, 0, 255, 255);
    constexpr ImU32 kGridColor = IM_COL32(128, 128, 128, 255);
    constexpr int kMeridians = 12;

    const ImVec2 corner = ImGui::GetCursorScreenPos();
    const ImVec2 size(std::max(ImGui::GetContentRegionAvail().x, 1.f), std::max(height, 1.f));
    const ImVec2 oppositeCorner(corner.x + size.x, corner.y + size.y);
    Widgets::DrawFrame(corner, oppositeCorner, OverlayStyle::Get().engagementMapBackground);
    // MoveView asks about the last item, so no other item may come between this and its call. The
    // size is at least one pixel, as ImGui doesn't accept zero here.
    ImGui::InvisibleButton("##map", size, kAnyButton);

    const auto& contact = m_state.engine.GetEngagementTracking().GetLastSurfaceContact();
    const std::vector<Band> bands = contact && contact->profile ? GetBands(*contact) : std::vector<Band>();
    if (bands.empty())
        return;
    const auto angles = contact->GetAngles();
    // Half the way around the tool where it is widest.
    const float halfWidth = kHalfTurn * std::ranges::max(bands, {}, &Band::endRadius).endRadius;
    // Without zoom the whole map fits: with a radius of 5 and a profile of 20, a frame of 628 by
    // 500 allows about 20 pixels a unit across and 25 upwards, and the smaller one is taken.
    const View view = MoveView({(corner.x + oppositeCorner.x) / 2, oppositeCorner.y},
        std::min(size.x / 2 / halfWidth, size.y / bands.back().end));

    ImDrawList& list = *ImGui::GetWindowDrawList();
    // Pan and zoom can carry the map beyond its frame. The return above comes before this, so each
    // push has its pop.
    list.PushClipRect(corner, oppositeCorner, true);
    for (std::size_t i = 0; i < bands.size(); ++i)
    {
        const auto& [startRadius, endRadius, start, end] = bands[i];
        // Slanted where the radii differ; at a radius of zero the side shrinks to a point.
        for (const auto& [from, to] : GetRangesToBothSides(angles[i]))
            list.AddQuadFilled(view.ToScreen(from * startRadius, start), view.ToScreen(to * startRadius, start),
                view.ToScreen(to * endRadius, end), view.ToScreen(from * endRadius, end), kContactColor);
        for (int k = 0; k <= kMeridians; ++k)
        {
            // Thirteen lines, 30 degrees apart: -180 for k = 0, straight ahead for 6, and 180 for
            // 12.
            const float angle = kHalfTurn * (2.f * k / kMeridians - 1);
            list.AddLine(view.ToScreen(angle * startRadius, start), view.ToScreen(angle * endRadius, end), kGridColor);
        }
    }
    const auto toScreen = [&view](const ImVec2& place) { return view.ToScreen(place.x, place.y); };
    const Patches patches = GetPatches(angles, bands);
    if (qdDebugSettings::GetDebugEngagementProjection() != 0)
        DrawLinks(patches, kLinkColor, toScreen);
    if (qdDebugSettings::GetDebugEngagementResults() != 0)
        DrawResults(patches, toScreen);
    list.PopClipRect();
}

EngagementMapWindow::View EngagementMapWindow::MoveView(const ImVec2& origin, float scale)
{
    constexpr float kZoomStep = 0.1f;
    constexpr float kLeastFactor = 0.1f;
    const ImGuiIO& io = ImGui::GetIO();
    View view{origin, m_pan, scale * m_zoom};
    // Pixels become map units, so the map keeps up with the mouse at any zoom: at a scale of 20,
    // 40 pixels to the right take 2 off the pan. The vertical sign is the other way, as the screen
    // counts downwards.
    if (ImGui::IsItemActive())
        view.pan = {m_pan.x - io.MouseDelta.x / view.scale, m_pan.y + io.MouseDelta.y / view.scale};
    else if (io.MouseWheel != 0 && ImGui::IsItemHovered())
    {
        const ImVec2 pointedAt = view.ToMap(io.MousePos);
        // Ten steps back at once would make the factor zero and more would turn it negative; the
        // limit keeps the scale positive, which ToMap divides by.
        m_zoom *= std::max(1 + kZoomStep * io.MouseWheel, kLeastFactor);
        view.scale = scale * m_zoom;
        // Still uses the old pan, so the difference is how far the zoom alone shifted the place
        // under the mouse. Adding it to the pan keeps that place where it was.
        const ImVec2 moved = view.ToMap(io.MousePos);
        view.pan = {m_pan.x + pointedAt.x - moved.x, m_pan.y + pointedAt.y - moved.y};
    }
    m_pan = view.pan;
    return view;
}
} // namespace Verifier

/*
 * Lets the user choose a box within the stock and clip the display to it. DrawContent takes the
 * stock's box anew in each frame, edits m_limits within it and handles the buttons. Moving a limit
 * changes just the planes and the box that DrawLimits adds to the picture; the settings for the
 * clipping change with Apply, Restore or Reset.
 */
#include "diagnostics/OverlayWindow.h"
#include "diagnostics/PictureShapes.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "settings/SettingOverrides.h"

#include <imgui.h>

namespace Verifier
{
namespace
{
/// Chooses the part of the stock that the picture shows, for all engines. The picture shows the limits.
class StockClipWindow final : public OverlayWindow
{
public:
    explicit StockClipWindow(OverlayState& state) : OverlayWindow(state, "Stock Display Clipping", 0) {}

    bool IsAvailable() const override { return m_state.engine.HasWorkpiece(); }

private:
    using Box = qdvWorkpiece::Box;
    using Point = qdvWorkpiece::Point;

    void DrawContent() override
    {
        const qdvWorkpiece& stock = m_state.engine.GetActiveWorkpiece();
        const Box box = stock.GetStockBox().Grown(stock.GetRequestedPrecision() / 2);
        // When the box changes, limits chosen for the old one are dropped and the whole stock is
        // chosen.
        if (box != m_stock)
            m_limits = m_stock = box;
        for (const auto& [label, axis] : {std::pair("X Range", 0), std::pair("Y Range", 1), std::pair("Z Range", 2)})
            ImGui::DragFloatRange2(label, &m_limits.min[axis], &m_limits.max[axis], stock.GetRequestedPrecision(),
                m_stock.min[axis], m_stock.max[axis], "%.8g", nullptr, ImGuiSliderFlags_AlwaysClamp);
        ImGui::Spacing();

        const auto switchOff = [] { qdDebugSettings::Override("ClipDisplay", "0"); };
        // Read before Apply can change it, so the buttons below go by the state from before the
        // click.
        const bool isClipped = qdDebugSettings::GetClipDisplay();
        if (ImGui::Button("Apply"))
            Apply();
        ImGui::SameLine();
        ImGui::BeginDisabled(!isClipped);
        // Leaves the limits as they are, so that Apply can use them again; Reset gives them up
        // too.
        if (ImGui::Button("Restore"))
            switchOff();
        ImGui::EndDisabled();
        ImGui::SameLine();
        ImGui::BeginDisabled(!isClipped && IsWholeStock());
        if (ImGui::Button("Reset"))
        {
            m_limits = m_stock;
            switchOff();
        }
        ImGui::EndDisabled();
        DrawLimits();
    }

    bool IsWholeStock() const { return m_limits == m_stock; }
    void Apply() const
    {
        // The limits go first, so they are in place when ClipDisplay is switched on.
        for (const auto& [name, value] :
            {std::pair("DisplayMinX", m_limits.min.x), std::pair("DisplayMaxX", m_limits.max.x),
                std::pair("DisplayMinY", m_limits.min.y), std::pair("DisplayMaxY", m_limits.max.y),
                std::pair("DisplayMinZ", m_limits.min.z), std::pair("DisplayMaxZ", m_limits.max.z)})
            qdDebugSettings::Override(name, misc::ToString(value, 6));
        qdDebugSettings::Override("ClipDisplay", "1");
    }

    /// As planes through the whole stock, and as the box that they leave.
    void DrawLimits()
    {
        // An alpha of about a tenth of 255, so that the picture stays visible through the planes.
        constexpr std::uint8_t kFaint = 26;
        constexpr std::pair<qdvColorData, VerifierUtil::Color> kColors[] = {
            {{255, 0, 0, kFaint}, qdvDebugDrawGroup::kRed}, {{0, 255, 0, kFaint}, qdvDebugDrawGroup::kGreen},
            {{0, 0, 255, kFaint}, qdvDebugDrawGroup::kBlue}};
        m_shapes.Clear();
        for (int axis = 0; axis < 3; ++axis)
            for (const float limit : {m_limits.min[axis], m_limits.max[axis]})
            {
                const auto& [faint, full] = kColors[axis];
                const int next = (axis + 1) % 3;
                // Gives a rectangle whose corners follow each other along its edges. For axis 0, a
                // limit of 4 and a stock from (0, 0, 0) to (10, 20, 30) they become (4, 0, 0), (4,
                // 20, 0), (4, 20, 30) and (4, 0, 30).
                Point corners[4] = {m_stock.min, m_stock.min, m_stock.max, m_stock.max};
                corners[1][next] = m_stock.max[next];
                corners[3][next] = m_stock.min[next];
                Point normal;
                normal[axis] = 1;
                for (Point& corner : corners)
                    corner[axis] = limit;
                for (int i = 0; i < 4; ++i)
                    m_shapes.lines.AddLine(corners[i], corners[(i + 1) % 4], full);
                // Splits the rectangle along a diagonal into the corners 0, 1, 2 and 2, 3, 0.
                for (const int i : {0, 2})
                    m_shapes.surface.push_back({{{corners[i], normal, faint}, {corners[i + 1], normal, faint},
                        {corners[(i + 2) % 4], normal, faint}}});
            }
        m_shapes.lines.AddBox(m_limits, qdvDebugDrawGroup::kYellow, 3);
        // The state keeps the address beyond this call, so the shapes have to be a member.
        m_state.shapes.push_back(&m_shapes);
    }

    Box m_stock; ///< for which the limits were set
    Box m_limits;
    PictureShapes m_shapes;
};
} // namespace

std::unique_ptr<OverlayWindow> MakeStockClipWindow(OverlayState& state)
{
    return std::make_unique<StockClipWindow>(state);
}
} // namespace Verifier

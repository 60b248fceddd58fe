#pragma once

#include <cstdint>

namespace Verifier
{
struct OverlayState;
class qdvToolMove;

/// Lists the moves of the simulation, and tells all about one of them. The way of the tool on the move below the mouse,
/// and of the selected one, shows in the picture.
class MovesWindow
{
public:
    explicit MovesWindow(OverlayState& state) : m_state(state) {}
    ~MovesWindow();

    void Draw(bool& isOpen);
    void DrawSelectedMove(bool& isOpen);

    /// Renews what the picture shows of the moves.
    void ShowInPicture(bool showsHovered, bool showsSelected);

private:
    void DrawRow(std::int64_t index);
    void DrawButtons();

    OverlayState& m_state;
    std::int64_t m_hoveredMove = -1;
    std::int64_t m_shownHovered = -1; ///< in the picture
    std::int64_t m_shownSelected = -1;
};
} // namespace Verifier

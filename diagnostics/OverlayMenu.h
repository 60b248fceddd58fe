#pragma once

#include "diagnostics/Console.h"
#include "diagnostics/MovesWindow.h"
#include "diagnostics/OverlayState.h"
#include "diagnostics/StockClipWindow.h"

#include <string>

namespace Verifier
{
/// A button in the corner of the picture, the menus behind it, and the windows that they open.
class OverlayMenu
{
public:
    explicit OverlayMenu(qdvEngine& engine) : m_state{engine, {}} {}

    void Draw();
    void DoWhatWasAsked();

private:
    void DrawButton();
    void DrawMainMenu();
    void DrawMessage();

    OverlayState m_state;
    Console m_console{m_state};
    MovesWindow m_moves{m_state};
    StockClipWindow m_stockClip{m_state};
    bool m_showsConsole = false;
    bool m_showsMoves = false;
    bool m_showsStockClip = false;
    std::string m_message; ///< what went wrong
};
} // namespace Verifier

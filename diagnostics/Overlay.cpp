#include "diagnostics/Overlay.h"

#include "platform/qdOpenGLContext.h"

#include <GL/gl.h>
#include <backends/imgui_impl_opengl2.h>
#include <imgui.h>

#include <algorithm>

namespace Verifier
{
namespace
{
/// The numbers of the keys in the messages of a window.
constexpr std::pair<ImGuiKey_, int> kKeys[] = {{ImGuiKey_Backspace, 8}, {ImGuiKey_Tab, 9}, {ImGuiKey_Enter, 13},
    {ImGuiKey_Escape, 27}, {ImGuiKey_PageUp, 33}, {ImGuiKey_PageDown, 34}, {ImGuiKey_End, 35}, {ImGuiKey_Home, 36},
    {ImGuiKey_LeftArrow, 37}, {ImGuiKey_UpArrow, 38}, {ImGuiKey_RightArrow, 39}, {ImGuiKey_DownArrow, 40},
    {ImGuiKey_Delete, 46}};

enum Message : std::uint32_t
{
    KeyDown = 256,
    KeyUp = 257,
    Character = 258,
    MouseMove = 512,
    LeftDown = 513,
    MiddleDoubleClick = 521,
    MouseWheel = 522
};
} // namespace

Overlay::Overlay(qdvEngine& engine) : m_context(ImGui::CreateContext()), m_menu(engine)
{
    ImGui::SetCurrentContext(m_context);
    ImGuiIO& io = ImGui::GetIO();
    for (const auto& [key, code] : kKeys)
        io.KeyMap[key] = code;
    io.IniFilename = "VerifierDebug.ini";
    ImGui::StyleColorsDark();
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowRounding = 4;
    style.FrameRounding = 2;
    style.FrameBorderSize = 1;
}

Overlay::~Overlay()
{
    ImGui::SetCurrentContext(m_context);
    if (m_hasRenderer)
        ImGui_ImplOpenGL2_Shutdown();
    ImGui::DestroyContext(m_context);
}

bool Overlay::Draw()
{
    if (!platform::HasCurrentOpenGLContext())
        return false;
    ImGui::SetCurrentContext(m_context);
    if (!m_hasRenderer)
        m_hasRenderer = ImGui_ImplOpenGL2_Init();
    ImGui_ImplOpenGL2_NewFrame();
    StartFrame();
    m_menu.Draw();
    ImGui::Render();
    ImGui_ImplOpenGL2_RenderDrawData(ImGui::GetDrawData());
    m_menu.DoWhatWasAsked();
    return true;
}

void Overlay::StartFrame()
{
    constexpr float kShortest = 0.001f; // no time at all isn't allowed
    ImGuiIO& io = ImGui::GetIO();
    const auto now = std::chrono::steady_clock::now();
    io.DeltaTime = std::max(kShortest, std::chrono::duration<float>(now - std::exchange(m_lastFrame, now)).count());
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    io.DisplaySize = {static_cast<float>(viewport[2]), static_cast<float>(viewport[3])};
    ImGui::NewFrame();
}

std::int64_t Overlay::HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    ImGui::SetCurrentContext(m_context);
    ImGuiIO& io = ImGui::GetIO();
    switch (message)
    {
    case KeyDown:
        return wParam < std::size(io.KeysDown) && io.WantCaptureKeyboard ? io.KeysDown[wParam] = true : 0;
    case KeyUp:
        return wParam < std::size(io.KeysDown) && std::exchange(io.KeysDown[wParam], false);
    case Character:
        if (wParam > 0xFFFF || !io.WantCaptureKeyboard)
            return 0;
        io.AddInputCharacterUTF16(static_cast<ImWchar16>(wParam));
        return 1;
    case MouseMove:
        io.MousePos = {static_cast<float>(static_cast<std::int16_t>(lParam)),
            static_cast<float>(static_cast<std::int16_t>(lParam >> 16))};
        return 0;
    case MouseWheel:
    {
        const auto way = static_cast<std::int16_t>(wParam >> 16);
        if (!io.WantCaptureMouse)
            return 0;
        io.MouseWheel += way > 0 ? 1.f : way < 0 ? -1.f : 0.f;
        return 1;
    }
    default:
        break;
    }
    if (message < LeftDown || message > MiddleDoubleClick)
        return 0;
    // For each button one message for down, up and double click.
    bool& button = io.MouseDown[(message - LeftDown) / 3];
    switch ((message - LeftDown) % 3)
    {
    case 0:
        return io.WantCaptureMouse ? button = true : 0;
    case 1:
        return std::exchange(button, false);
    default:
        return io.WantCaptureMouse;
    }
}
} // namespace Verifier

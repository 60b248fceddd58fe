#include "diagnostics/Overlay.h"

#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>
#include <backends/imgui_impl_opengl2.h>
#include <imgui.h>

#include <algorithm>
#include <mutex>

namespace Verifier
{
namespace
{
/// The numbers of the keys in the messages of a window.
constexpr std::pair<ImGuiKey_, int> kKeys[] = {{ImGuiKey_Backspace, 8}, {ImGuiKey_Tab, 9}, {ImGuiKey_Enter, 13},
    {ImGuiKey_Escape, 27}, {ImGuiKey_PageUp, 33}, {ImGuiKey_PageDown, 34}, {ImGuiKey_End, 35}, {ImGuiKey_Home, 36},
    {ImGuiKey_LeftArrow, 37}, {ImGuiKey_UpArrow, 38}, {ImGuiKey_RightArrow, 39}, {ImGuiKey_DownArrow, 40},
    {ImGuiKey_Delete, 46}, {ImGuiKey_A, 'A'}, {ImGuiKey_C, 'C'}, {ImGuiKey_V, 'V'}, {ImGuiKey_X, 'X'},
    {ImGuiKey_Y, 'Y'}, {ImGuiKey_Z, 'Z'}};
constexpr int kShiftKey = 16;
constexpr int kControlKey = 17;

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

/// The library has one current context for the whole process: that of the overlay at work, for as long as this lives.
class Turn
{
public:
    explicit Turn(ImGuiContext* context) : m_lock(GetMutex()), m_previous(ImGui::GetCurrentContext())
    {
        ImGui::SetCurrentContext(context);
    }
    ~Turn() { ImGui::SetCurrentContext(m_previous); }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    static std::mutex& GetMutex()
    {
        static std::mutex& mutex = *new std::mutex; // hosts may keep engines in objects with static lifetime
        return mutex;
    }

    std::lock_guard<std::mutex> m_lock;
    ImGuiContext* m_previous; ///< maybe the host's
};

/// What the library doesn't expect.
void SwitchOffHostEffects()
{
    constexpr GLenum kMostClipPlanes = 6;
    for (const GLenum effect : {GL_ALPHA_TEST, GL_FOG})
        glDisable(effect);
    for (GLenum i = 0; i < kMostClipPlanes; ++i)
        glDisable(GL_CLIP_PLANE0 + i);
}
} // namespace

Overlay::Overlay(qdvRecordedEngine& engine) : m_menu(engine)
{
    const Turn turn(nullptr);
    m_context = ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    for (const auto& [key, code] : kKeys)
        io.KeyMap[key] = code;
    io.IniFilename = "VerifierDebug.ini";
    ImGui::StyleColorsDark();
    ImGuiStyle& style = ImGui::GetStyle();
    style.WindowRounding = 4;
    style.FrameRounding = 2;
    style.FrameBorderSize = 1;
    ImGui_ImplOpenGL2_Init();
}

Overlay::~Overlay()
{
    const Turn turn(m_context);
    ImGui_ImplOpenGL2_Shutdown();
    ImGui::DestroyContext(m_context);
}

bool Overlay::Draw(bool isEngineIdle)
{
    if (!platform::HasCurrentOpenGLContext())
        return false;
    {
        const Turn turn(m_context);
        const OpenGLStateGuard state;
        SwitchOffHostEffects();
        ImGui_ImplOpenGL2_NewFrame();
        StartFrame();
        m_menu.Draw(isEngineIdle);
        ImGui::Render();
        ImGui_ImplOpenGL2_RenderDrawData(ImGui::GetDrawData());
        ImGui_ImplOpenGL2_DestroyDeviceObjects(); // the next frame may come in another context
    }
    if (isEngineIdle)
        m_menu.DoWhatWasAsked();
    return true;
}

void Overlay::StartFrame()
{
    constexpr float kShortest = 0.001f; // no time at all isn't allowed
    ImGuiIO& io = ImGui::GetIO();
    const auto now = std::chrono::steady_clock::now();
    io.DeltaTime = std::max(kShortest, std::chrono::duration<float>(now - std::exchange(m_lastFrame, now)).count());
    io.KeyShift = io.KeysDown[kShiftKey];
    io.KeyCtrl = io.KeysDown[kControlKey];
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    io.DisplaySize = {static_cast<float>(viewport[2]), static_cast<float>(viewport[3])};
    ImGui::NewFrame();
}

std::int64_t Overlay::HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    const Turn turn(m_context);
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
        constexpr ImGuiHoveredFlags kAnyWindow = ImGuiHoveredFlags_AnyWindow |
                                                 ImGuiHoveredFlags_AllowWhenBlockedByPopup |
                                                 ImGuiHoveredFlags_AllowWhenBlockedByActiveItem;
        const auto way = static_cast<std::int16_t>(wParam >> 16);
        if (!ImGui::IsWindowHovered(kAnyWindow))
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

#include "diagnostics/Overlay.h"

#include "platform/qdNeutralLocale.h"
#include "platform/qdOpenGLContext.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/OpenGLStateGuard.h"

#include <GL/gl.h>
#include <backends/imgui_impl_opengl2.h>
#include <imgui_internal.h>

#include <algorithm>
#include <clocale>
#include <mutex>
#include <span>
#include <utility>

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
constexpr int kMessagesOfButton = 3; ///< down, up, and the double click that comes in place of the second down

enum Message : std::uint32_t
{
    FocusLost = 8,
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
    Turn& operator=(Turn&&) = delete;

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

/// What stays from an older frame was drawn with one that is gone.
void RenewTexture(const ImDrawData& frame)
{
    for (ImDrawList* const list : std::span(frame.CmdLists, frame.CmdListsCount))
        for (ImDrawCmd& command : list->CmdBuffer)
            command.TextureId = ImGui::GetIO().Fonts->TexID;
}

bool IsKeyUsed(std::uint64_t code)
{
    return code == kShiftKey || code == kControlKey ||
           std::ranges::any_of(kKeys, [=](const auto& key) { return static_cast<std::uint64_t>(key.second) == code; });
}

/// Also when the mouse has come there since the last frame.
bool IsMouseOverWindow(const ImVec2& mouse)
{
    return std::ranges::any_of(ImGui::GetCurrentContext()->Windows,
        [&mouse](const ImGuiWindow* window)
        {
            return window->Active && !window->Hidden && !(window->Flags & ImGuiWindowFlags_NoMouseInputs) &&
                   window->OuterRectClipped.Contains(mouse);
        });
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
    OpenGLOutput::RequireView();
    constexpr std::chrono::seconds kMoment(1); // mostly enough for what the refinement must lock out
    if (isEngineIdle)
        m_lastIdleFrame = Clock::now();
    if (isEngineIdle || Clock::now() - m_lastIdleFrame > kMoment)
        Show([this, isEngineIdle] { DrawFrame([&] { m_menu.Draw(isEngineIdle); }); });
    else
        Show([] {});
    m_hasNewFrame = true;
    if (isEngineIdle)
        m_menu.DoWhatWasAsked();
    return true;
}

void Overlay::DrawEngagementMap()
{
    Show([this] { DrawFrame([this] { m_menu.DrawEngagementMap(); }); });
}

void Overlay::DrawShapes()
{
    if (m_hasNewFrame.exchange(false))
        m_menu.DrawShapes();
}

/// The last frame, unless there is another one to draw.
void Overlay::Show(const std::function<void()>& drawFrame)
{
    const Turn turn(m_context);
    const OpenGLStateGuard state;
    SwitchOffHostEffects();
    ImGui_ImplOpenGL2_NewFrame();
    drawFrame();
    RenewTexture(*ImGui::GetDrawData());
    ImGui_ImplOpenGL2_RenderDrawData(ImGui::GetDrawData());
    ImGui_ImplOpenGL2_DestroyDeviceObjects(); // the next frame may come in another context
}

void Overlay::DrawFrame(const std::function<void()>& drawWindows)
{
    constexpr float kShortest = 0.001f; // no time at all isn't allowed
    TakeEvents();
    const platform::NeutralLocale locale;
    ImGuiIO& io = ImGui::GetIO();
    const auto now = Clock::now();
    io.DeltaTime = std::max(kShortest, std::chrono::duration<float>(now - std::exchange(m_lastFrame, now)).count());
    io.KeyShift = io.KeysDown[kShiftKey];
    io.KeyCtrl = io.KeysDown[kControlKey];
    GLint viewport[4];
    glGetIntegerv(GL_VIEWPORT, viewport);
    io.DisplaySize = {static_cast<float>(viewport[2]), static_cast<float>(viewport[3])};
    ImGui::NewFrame();
    drawWindows();
    ImGui::Render();
}

/// A frame of the library sees how things stand, not what happened since the last one. So each press and each release
/// has a frame of its own.
void Overlay::TakeEvents()
{
    while (!m_events.empty())
    {
        const Event event = std::move(m_events.front());
        m_events.pop_front();
        event.tell(ImGui::GetIO());
        if (event.kind == EventKind::Press || m_events.empty() || m_events.front().kind != event.kind)
            return;
    }
}

std::int64_t Overlay::HandleMessage(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    const Turn turn(m_context);
    const auto add = [this](EventKind kind, std::function<void(ImGuiIO&)> tell) {
        m_events.push_back({kind, std::move(tell)});
    };
    const bool wantsKeys = ImGui::GetIO().WantCaptureKeyboard;
    switch (message)
    {
    case FocusLost: // what is let go now nobody tells
        while (!m_downKeys.empty())
            Press(m_downKeys.begin()->first, false, false);
        return 0;
    case KeyDown:
    case KeyUp:
        return wParam < LeftDown ? Press(wParam, message == KeyDown, wantsKeys) : 0;
    case Character:
        if (wParam > 0xFFFF)
            return 0;
        add(EventKind::Letter,
            [letter = static_cast<ImWchar16>(wParam)](ImGuiIO& io)
            {
                // Numbers with fractions are typed into sliders.
                const bool isPoint =
                    letter == std::localeconv()->decimal_point[0] && ImGui::TempInputIsActive(ImGui::GetActiveID());
                io.AddInputCharacterUTF16(isPoint ? '.' : letter);
            });
        return wantsKeys;
    case MouseMove:
        m_mouse = {static_cast<float>(static_cast<std::int16_t>(lParam)),
            static_cast<float>(static_cast<std::int16_t>(lParam >> 16))};
        if (!m_events.empty() && m_events.back().kind == EventKind::Movement)
            m_events.pop_back();
        add(EventKind::Movement, [place = m_mouse](ImGuiIO& io) { io.MousePos = place; });
        return 0;
    case MouseWheel:
    {
        const auto way = static_cast<std::int16_t>(wParam >> 16);
        if (!IsMouseOverWindow(m_mouse))
            return 0;
        add(EventKind::Wheel, [way](ImGuiIO& io) { io.MouseWheel += way > 0 ? 1.f : way < 0 ? -1.f : 0.f; });
        return 1;
    }
    default:
        break;
    }
    if (message < LeftDown || message > MiddleDoubleClick)
        return 0;
    const std::uint32_t way = (message - LeftDown) % kMessagesOfButton;
    const bool isForOverlay = IsMouseOverWindow(m_mouse) ||
                              ImGui::IsPopupOpen("", ImGuiPopupFlags_AnyPopupId | ImGuiPopupFlags_AnyPopupLevel);
    return Press(message - way, way != 1, isForOverlay);
}

/// Mouse buttons have the number of the message that they are down. The library learns of all of them: its windows lose
/// the keyboard when somebody clicks beside them.
std::int64_t Overlay::Press(std::uint64_t key, bool isDown, bool isForOverlay)
{
    const auto [known, isNew] = m_downKeys.try_emplace(key, isForOverlay);
    const bool isTaken = known->second && isNew == isDown;
    if (!isDown)
        m_downKeys.erase(known);
    if (isNew == isDown && key >= LeftDown)
        m_events.push_back(
            {EventKind::Press, [=](ImGuiIO& io) { io.MouseDown[(key - LeftDown) / kMessagesOfButton] = isDown; }});
    else if (isNew == isDown && IsKeyUsed(key))
        m_events.push_back({EventKind::Press, [=](ImGuiIO& io) { io.KeysDown[key] = isDown; }});
    return isTaken;
}
} // namespace Verifier

/*
 * Keeps a picture of the stock's surface and draws it or sends it to a renderer. `Update` first
 * lets the fine parts and the tool ways follow the simulated moves, then compares the state with
 * the one that the last picture was made from. If nothing differs, that picture is used again;
 * otherwise a new one is made, based on the last one unless the look has changed. Fine parts can
 * also be added in an interruptible way, during which the host may draw. Meshes get their fine
 * parts, tool ways and surface kinds from here, too.
 */
#include "qdVerifierCore/src/engine/StockDisplay.h"

#include "foundation/Interruption.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdFinishing.h"
#include "foundation/qdPerformanceTimer.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/StockColors.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/rendering/GetShownSpace.h"
#include "qdVerifierCore/src/rendering/OpenGLOutput.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include "qdVerifierCore/src/turning/GetTurningSection.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierGeom/Everywhere.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"
#include "settings/qdDebugSettings.h"

#include <bit>
#include <chrono>
#include <cmath>

namespace Verifier
{
namespace
{
geom::TAlignedBox3<float> GetDrawnBox(const qdvWorkpiece& stock)
{
    const auto& [x, y, z] = stock.GetScaling();
    geom::TAlignedBox3<float> box = GetShownBox(stock);
    // The scaling's whole extent is included, so the box doesn't shrink to what is left of the
    // stock.
    box.Extend({{x.start, y.start, z.start}, {x.start + x.length, y.start + y.length, z.start + z.length}});
    return box;
}

/// The round stock for textures: one that turns, or was round from the beginning.
std::optional<CutMaterialTextures::RoundStock> FindRoundStock(const qdvWorkpiece& stock)
{
    using Round = CutMaterialTextures::RoundStock;
    // For an axis of unit length this allows a tilt of about 0.8 degrees. A cylinder that leans
    // more gets no round textures.
    constexpr float kAlong = 0.9999f;
    // A turning spindle takes precedence over the initial shape.
    if (stock.GetSpindleState().IsOn())
        return Round{static_cast<int>(stock.GetSpindleState().GetTurningAxis()), true};
    const auto* const geometry = stock.GetInitialGeometryPointer().Get();
    if (const auto* const revolved = dynamic_cast<const VerifierUtil::qdvInitStockRevolved*>(geometry))
        return Round{static_cast<int>(revolved->GetAxis()), false};
    if (const auto* const cylinder = dynamic_cast<const VerifierUtil::qdvInitStockCylinder*>(geometry))
        for (int axis = 0; axis < 3; ++axis)
            if (std::abs(cylinder->GetAxis()[axis]) > kAlong)
                return Round{axis, false};
    return std::nullopt;
}
} // namespace

// The function for following moves keeps a reference to `simulation`, which therefore must outlive
// this object.
StockDisplay::StockDisplay(const qdvParameters& parameters, const qdvView& view, const CurrentStock& stock,
    const CurrentSimulation& simulation, StockColors& colors)
    : m_parameters(parameters),
      m_view(view),
      m_stock(stock),
      m_colors(colors),
      m_followMoves([&simulation](const FineParts& parts) { return simulation.Repeat(parts); }),
      m_simulation(simulation)
{
}

void StockDisplay::OnOtherStock()
{
    // These belong to the former stock. Without a picture, `IsUpToDate` returns false and the next
    // update draws the whole surface.
    m_picture.reset();
    m_fineParts.Clear();
    m_toolWays = ToolWays();
}

void StockDisplay::OnMovesSimulated()
{
    if (m_parameters.GetNoCutHistory())
        m_toolWays.GoBack(0); // pictures don't ask the moves then
    else
        misc::FinishOrReport([this] { m_simulation.Follow(m_toolWays); }); // without memory, pictures try again
}

FineParts& StockDisplay::UpdateFineParts()
{
    m_fineParts.Update(*m_stock.GetShown(), m_followMoves);
    return m_fineParts;
}

SurfaceWish StockDisplay::WishMesh(float tolerance, const geom::TAlignedBox3<float>& space)
{
    return {.tolerance = tolerance,
        .fineParts = qdDebugSettings::GetUseQualityDrawForSTL() ? UpdateFineParts() : FineParts(),
        .toolWays = FollowTools(),
        .refineFactor = m_parameters.GetRefineFactorParallelNails(),
        .space = space};
}

// Null if the simulation knows no uncut top; then the surface is made without tool ways. Otherwise
// the ways first catch up with the moves, as the search for changes works on them.
const ToolWays* StockDisplay::FollowTools()
{
    const std::optional<float> uncutTop = m_simulation.FindUncutTop();
    if (!uncutTop)
        return nullptr;
    m_simulation.Follow(m_toolWays);
    if (!m_picture) // the first one shows all of the surface
        m_toolWays.ForgetChanges();
    m_simulation.FindChanges(m_toolWays);
    m_toolWays.SetUncutTop(*uncutTop);
    if (*uncutTop == ToolWays::Box::kFar)
        m_simulation.FindUncut();
    return &m_toolWays;
}

void StockDisplay::SetTextures(const CutMaterialTextures::Parameters* parameters)
{
    // The old textures are released before new ones are created, so both never exist at the same
    // time. Null just removes them.
    m_textures.reset();
    if (parameters)
        m_textures.emplace(*parameters);
    ChangeLook();
}

// Collects what a picture depends on besides the cells, the fine parts and the moves. A difference
// from the stored basis makes the picture outdated.
StockDisplay::Basis StockDisplay::GetBasis() const
{
    return {{}, GetTurningSection(*m_stock.GetShown()), m_parameters.GetDrawReduction(), m_colors.GetTargetVersion(),
        IsShownSpinning(*m_stock.GetShown()), m_simulation.FindUncutTop(), m_toolWays.HasHollows()};
}

bool StockDisplay::IsUpToDate() const
{
    // The number of shown moves is also the index of the first one that isn't shown: after 5
    // moves, 0 to 4 are in the picture and 5 is next.
    const std::uint64_t next = m_toolWays.GetShownMoves();
    const auto goesOn = [&] { return next < m_toolWays.GetMoveCount() && m_toolWays.GoesOn(next); };
    // The comparison also protects the access to `m_basis` after it: an empty optional never
    // equals a value.
    return m_picture && m_change == Change::None && !m_fineParts.HasNews() && m_toolWays.GetChanges().empty() &&
           m_basis == GetBasis() && !(m_basis->uncutTop && goesOn()); // also in the air, lines tell more of a helix
}

// Needs a stored basis. `Update` sets it just before, and `AddFinePart` comes here only while the
// picture is up to date, which implies one.
PictureLook StockDisplay::PrepareLook(const FineParts& fineParts, qdKinetraVerifierProgressHandler* progressHandler)
{
    return {m_parameters.m_meshQuality, m_parameters.m_renderOptions, m_view.visualizer,
        m_colors.Prepare(*m_stock.GetShown(), fineParts, progressHandler), m_basis->reduction,
        m_parameters.GetRefineFactorParallelNails(), m_basis->settings, m_basis->section, FollowTools()};
}

void StockDisplay::SetPicture(StockPicture picture)
{
    // Pictures are immutable and shared, so one that is still in use elsewhere survives its
    // replacement here.
    m_picture = std::make_shared<const StockPicture>(std::move(picture));
    if (m_textures && m_view.visualizer.ShowsTextures())
        m_textures->SetPicture(*m_picture, FindRoundStock(*m_stock));
    // News and changes are dropped only now that a picture contains them. If making it was
    // aborted, they are still there for the next attempt.
    m_fineParts.TakeNews();
    m_toolWays.OnPictureMade();
    m_change = Change::None;
}

const StockPicture& StockDisplay::Update()
{
    qdvWorkpiece& shown = *m_stock.GetShown();
    // Both must catch up before the check, which looks at their news and changes.
    UpdateFineParts();
    FollowTools();
    if (IsUpToDate())
        return *m_picture;
    if (const Basis basis = GetBasis(); m_basis != basis)
    {
        ChangeLook();
        m_basis = basis;
    }
    qdvRuntime::CheckMemoryLoad("qdvEngine::UpdateStockPicture");
    if (m_basis->reduction)
        LogLine() << "Render - decimation quality " << m_basis->reduction->tolerance;
    const misc::qdPerformanceTimer timer;
    const PictureLook look = PrepareLook(m_fineParts, shown.GetProgressHandler()); // here the host may draw, too
    // Read only after the look was prepared, because a nested drawing may have replaced the
    // picture. The plain pointer stays valid while the new picture is made, since `m_picture` is
    // replaced after that.
    const StockPicture* const last = m_change == Change::Look ? nullptr : m_picture.get();
    if (!last)
        LogLine() << "Full stock redraw";
    SetPicture(PictureMaker(shown, m_fineParts, look, last).Make());
    if (!last)
        LogLine() << "Full stock redraw done in " << timer.GetElapsed() << "s";
    return *m_picture;
}

// Adds a part and makes its picture at once, giving way to the host when asked. The work is done
// on a copy of the fine parts, so a drawing in between still finds parts and picture that fit
// together.
void StockDisplay::AddFinePart(qdvExtFieldWorkpiece& whole, const FineParts::Part& part,
    const std::function<bool()>& isInterrupted, const std::function<void()>& giveWay)
{
    FineParts parts = UpdateFineParts();
    parts.Add(whole, part, m_followMoves);
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::microseconds kMorePatience(100);
    std::chrono::microseconds patience(0); // grows each time, so that the work ends even if the host calls all the time
    Clock::time_point start = Clock::now();
    // Interruptions are ignored until the patience is over. It is 0 at first, then 100 and 200
    // microseconds, so after ten interruptions the work gets at least 1 ms.
    Interruption interruption([&] { return Clock::now() - start >= patience && isInterrupted(); });
    // Keeps the picture alive for the maker, which has only a plain pointer to it, even if the
    // host's drawing replaces it.
    const std::shared_ptr<const StockPicture> earlier = m_picture;
    std::optional<PictureMaker> maker;
    while (IsUpToDate() && m_picture == earlier && !m_basis->reduction) // otherwise another picture will be made next
        try
        {
            // The maker survives an interruption, so the next round continues with the same one.
            // If preparing the look was interrupted, there is none yet and this is tried again.
            if (!maker)
                maker.emplace(whole, parts, PrepareLook(parts, &interruption), earlier.get(), &interruption);
            StockPicture picture = maker->Make();
            // The parts must be in place before `SetPicture`, which takes their news as shown.
            m_fineParts = std::move(parts);
            return SetPicture(std::move(picture));
        }
        catch (const qdAbortedOperationException&)
        {
            giveWay();
            patience += kMorePatience;
            // Restarted after giving way, so that the host's time doesn't use up the patience.
            start = Clock::now();
        }
    // Reached if the picture is outdated or was replaced meanwhile. The part is only added then,
    // and the next update will show it.
    m_fineParts.Add(whole, part, m_followMoves);
}

std::uint64_t StockDisplay::GetTriangleCount() const
{
    std::uint64_t count = 0;
    if (m_picture)
        for (const StockPicture::Piece& piece : m_picture->pieces)
            count += piece.triangles->size();
    return count;
}

void StockDisplay::Draw()
{
    if (!m_parameters.m_workpieceVisible || qdDebugSettings::GetTurnWorkpieceOff() || !m_stock)
        return;
    // Comes before the checks of the OpenGL settings, so the picture is current even if nothing is
    // drawn here.
    const StockPicture& picture = Update();
    m_sender.StartAnew(); // so that a host that returns to its own renderer gets everything again
    if (qdDebugSettings::GetShowTriangleNumber())
        LogLine() << "Number of Triangles in Draw/Render: " << GetTriangleCount();
    if (!qdDebugSettings::GetOpenGLCalls() || !qdDebugSettings::GetShowFilledTriangles())
        return;
    constexpr int kOnlyWires = 1;
    // 0 draws the surface alone, 1 the wires alone, and larger numbers draw both.
    const int wires = qdDebugSettings::GetWireFrame();
    const bool isFlat =
        qdDebugSettings::GetOpenGLShading() != 0 ||
        (qdDebugSettings::GetUseFlatShading() && m_stock->GetRepresentation() == VerifierUtil::QDV_FM_EXTFIELD);
    OpenGLOutput::SetShading(isFlat);
    const bool showsSurface = wires != kOnlyWires && qdDebugSettings::GetShowTriangles();
    // Blending depends on the order of drawing, so a translucent surface is drawn from back to
    // front, unless textures are shown.
    const bool isTranslucent = OpenGLOutput::IsBlending() && !m_view.visualizer.defaultColor.IsOpaque();
    const auto drawSurface = [&]
    {
        if (m_textures && m_view.visualizer.ShowsTextures())
            m_textures->Draw();
        else if (isTranslucent)
            OpenGLOutput::DrawFromBackToFront(picture);
        else
            OpenGLOutput::DrawSurface(picture);
    };
    if (showsSurface)
        OpenGLOutput::DrawSection(m_view.section, GetDrawnBox(*m_stock.GetShown()), drawSurface);
    if (wires > 0)
        OpenGLOutput::DrawWires(picture, m_view.section, showsSurface);
    m_edges.Draw(picture, m_view.visualizer.GetShownEdgeColor(), m_view.section,
        showsSurface && !isTranslucent && m_view.section.hasCaps);
}

void StockDisplay::SendTo(VerifierUtil::qdvAbstractRendererBase& renderer)
{
    // After a change of the stock there is no picture until the next update, so the renderer is
    // emptied.
    if (!m_picture)
        m_sender.Clear(renderer);
    else if (qdDebugSettings::GetOpenGLCalls())
        m_sender.Send(*m_picture, m_view.visualizer, *m_stock.GetShown(),
            m_parameters.m_renderOptions.requestedAttributes, renderer);
}

geom::TAlignedBox3<float> StockDisplay::FindBoxOfGroup(std::uint32_t group) const
{
    // The sender's piece may stem from an earlier picture with more pieces, hence the check of the
    // index. An unknown group gives a default box.
    const auto piece = m_sender.FindPiece(group);
    return piece && m_picture && *piece < m_picture->pieces.size() ? m_picture->pieces[*piece].box
                                                                   : geom::TAlignedBox3<float>();
}

// Returns a function that tells for a place on the surface whether it is hidden, and otherwise its
// colour as a kind. An empty function means that there is nothing to tell apart.
Dual::KindFinder StockDisplay::MakeKindFinder(bool withColors)
{
    using Point = cadcam::qdTPoint3d<float>;
    const bool hidesInitialSurface = qdDebugSettings::GetHideInitialSurface();
    geom::TAlignedBox3<float> space = GetShownSpace();
    if (!withColors && !hidesInitialSurface && space == kEverywhere)
        return {};
    const float cell = m_stock->GetPrecision(); // only whole cells are shown
    // With cells of 0.5, a space from 0 to 10 shrinks to 0.5 to 9.5.
    space = {space.min + Point{cell, cell, cell}, space.max - Point{cell, cell, cell}};
    // The prepared sources are stored in the function, but it also uses this object's view, so it
    // mustn't outlive the display.
    return [=, this, sources = m_colors.Prepare(*m_stock, m_fineParts, m_stock.GetProgressHandler())](
               const qdvVertexData& data, const Point& place)
    {
        if ((hidesInitialSurface && !data.HasMove()) || !space.Contains(place))
            return Dual::kHidden;
        if (!withColors)
            return Dual::kAnyKind;
        qdvColorData color = m_view.visualizer.GetVertexColor(data, place, sources).color;
        // With a fixed alpha, places that differ only in opacity get the same kind.
        color.alpha = 255;
        return std::bit_cast<Dual::SurfaceKind>(color);
    };
}
} // namespace Verifier

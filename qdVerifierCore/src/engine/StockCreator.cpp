/*
 * Turns a stock definition into a workpiece that is ready for cutting. An empty workpiece of the
 * wanted model is made first, then gets its settings, is asked whether the memory suffices, and
 * only then is filled; the spindle comes last. Parts of another stock take a shorter way, without
 * the memory check and the spindle. Failures are reported as exceptions, so a caller never gets a
 * half-made stock.
 */
#include "qdVerifierCore/src/engine/StockCreator.h"

#include "foundation/Require.h"
#include "platform/qdMemoryStatus.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
using Box = cadcam::qd3dBoundingBox<float>;

bool IsFlat(const Box& box)
{
    const auto size = box.GetSize();
    return size.x == 0 || size.y == 0 || size.z == 0;
}

/// Logs the size of the memory and how much of it is free.
void LogMemoryStatus()
{
    // Shifting by 10 bits divides by 1024.
    constexpr int kToKilobytes = 10;
    const platform::MemoryStatus status = platform::GetMemoryStatus();
    const std::uint64_t used = status.GetTotal() - status.GetAvailable();
    // Integer division rounds down: 3 used of 8 gives 37. A total of zero would otherwise be a
    // division by zero.
    const std::uint64_t percent = status.GetTotal() == 0 ? 0 : 100 * used / status.GetTotal();
    LogLine() << "Memorystatus:\n";
    LogLine() << "Total used memory            = " << (used >> kToKilobytes) << " KBytes.\n\n";
    LogLine() << percent << " percent of memory is in use.\n\n";
    LogLine() << "TotalPhys            = " << (status.physicalTotal >> kToKilobytes)
              << " total Kbytes of physical memory.\n";
    LogLine() << "AvailPhys            = " << (status.physicalAvailable >> kToKilobytes)
              << " free Kbytes of physical memory.\n\n";
    LogLine() << "TotalPageFile        = " << (status.GetTotal() >> kToKilobytes) << " total Kbytes of paging file.\n";
    LogLine() << "AvailPageFile        = " << (status.GetAvailable() >> kToKilobytes)
              << " free Kbytes of paging file.\n\n";
}
} // namespace

StockCreator::Workpiece StockCreator::Create(
    const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon) const
{
    misc::Require(form.precision > 0, "The precision of a stock must be above 0.");
    const Workpiece workpiece = CreateEmpty(form.model);
    SetupWorkpiece(*workpiece);
    // Must precede `Initialize`, which does the filling: a stock that can't fit is refused before
    // that work starts.
    CheckMemory(*workpiece, form, definition);
    workpiece->Initialize(definition, epsilon, form.constrainBox, form.precision, form.additiveBox);
    // Without valid material a mesh is refused, but not if there is a constraining box, because a
    // good mesh may lie outside of it and leave nothing.
    if (!workpiece->GetMaterialBox().IsValid() && !form.constrainBox.IsInitialized() &&
        dynamic_cast<const VerifierUtil::qdvInitStockMesh*>(&definition))
        misc::ThrowException("Stock cannot be imported properly! Please check, if the stock-mesh is closed and "
                             "represents a valid volume.");
    SetupSpindle(*workpiece);
    return workpiece;
}

StockCreator::Workpiece StockCreator::CreatePart(
    const qdvWorkpiece& whole, const geom::TAlignedBox3<float>& box, float precision) const
{
    // The part gets the same model as the whole, whatever the host has chosen for new stocks
    // since.
    const Workpiece workpiece = CreateEmpty(whole.GetRepresentation());
    SetupWorkpiece(*workpiece);
    workpiece->InitializePart(whole, box, precision);
    return workpiece;
}

void StockCreator::CheckMemory(
    const qdvWorkpiece& workpiece, const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition)
{
    // Only a need beyond the total memory counts as a failure. With other verdicts the creation
    // goes on. The state of the memory is logged before the caller throws.
    const auto fits = [&](const Box& box)
    {
        const MemoryVerdict verdict = workpiece.CheckMemory(form.precision, box, form.constrainBox);
        if (verdict != MemoryVerdict::MoreThanTotal)
            return true;
        LogMemoryStatus();
        return false;
    };
    Box box = definition.GetBoundingBox();
    misc::Require(fits(box), "Zorvex: Not enough main memory for stock model! Initialization canceled");

    // A box without volume, such as 100 x 100 x 0, leaves no space for added material, so the
    // first check is enough.
    if (!form.additiveBox.IsInitialized() || IsFlat(form.additiveBox))
        return;
    // The second check is for the box around both the definition and the additive space, which can
    // be much larger than either if they lie far apart.
    box.Extend(form.additiveBox);
    misc::Require(fits(box), "Zorvex: Not enough main memory for stock model in additive simulation mode! "
                             "Initialization canceled! Please, check additive space box!");
}

void StockCreator::SetupWorkpiece(qdvWorkpiece& workpiece) const
{
    workpiece.SetProgressHandler(m_progressHandler);
    // Smoothing needs one of its two switches. Healing needs one of the two for checking, and also
    // a heal setting other than 0.
    workpiece.SetFilling({m_parameters.m_meshImportSmoothNormals || qdDebugSettings::GetMeshStockSmoothing(),
        (m_parameters.m_checkStock || qdDebugSettings::GetCheckStock()) && qdDebugSettings::GetHeal() != 0});
}

void StockCreator::SetupSpindle(qdvWorkpiece& stock) const
{
    qdvTurningSpindleState& spindle = stock.GetSpindleState();
    spindle.SetMode(m_parameters.m_turningSpindleMode);
    // The host's axis is set before the detection, which thus already finds the mode and this axis
    // in the spindle.
    spindle.SetTurningAxis(m_parameters.m_turningRotaryAxis, stock);
    spindle.DetectTurningAxis(stock);
}

StockCreator::Workpiece StockCreator::CreateEmpty(VerifierUtil::WorkpieceRepresentations representation)
{
    switch (representation)
    {
    case VerifierUtil::QDV_FM_FIELD:
        return misc::MakeAutoPointer<qdvFieldWorkpiece>();
    case VerifierUtil::QDV_FM_EXTFIELD:
    case VerifierUtil::QDV_FM_DEXELBLOCK:
    {
        const auto workpiece = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
        workpiece->Set3Ortho(representation == VerifierUtil::QDV_FM_DEXELBLOCK);
        return workpiece;
    }
    }
    // Reached by values that no case handles.
    misc::ThrowException("Specified an unsupported stock representation.");
}
} // namespace Verifier

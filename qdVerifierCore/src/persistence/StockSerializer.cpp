/*
 * Writes a stock with its parameters and its simulation list into a stream, and reads them back.
 * Each direction runs as one checked call, in which the archive gets the host's data and the
 * progress handler before the first value passes. The order in the stream is mark, workpiece,
 * parameters, list, and loading has to follow it step by step.
 */
#include "qdVerifierCore/src/persistence/StockSerializer.h"

#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

namespace Verifier::StockSerializer
{
namespace
{
constexpr std::uint32_t kStockFile = 1; ///< the mark; stocks alone have 0
// A file of version 995 has no mark, so it stays 0 on loading and the file is read as a stock
// alone.
constexpr std::uint32_t kFirstVersionWithMark = 996;
} // namespace

void Serialize(misc::qdBinOutputStream& stream, const qdvSerialization::WorkpiecePointer& stock,
    const StoredParameters& parameters, const qdvSimulationList& simulation, const HostData& host)
{
    const qdvScopedDurationLog duration("Verifier::StockSerializer::Serialize");
    SaveChecked(
        [&]
        {
            qdVerifierBOArchive archive(stream);
            archive.staticData = host.staticData;
            // The list is prepared before the first value is written, but the call returned here
            // runs last, since loading expects the list behind the parameters.
            const auto saveSimulationList = PrepareSimulationList(archive, simulation);
            archive.SetProgressHandler(
                host.progressHandler, qdvSerialization::SaveSteps(stock.Get(), false, simulation).GetTotal());
            archive << misc::AsLong(kStockFile);
            SaveWorkpiece(archive, stock);
            SaveParameters(archive, parameters);
            saveSimulationList();
        });
}

StockFile Deserialize(misc::qdBinInputStream& stream, StoredParameters parameters, const HostData& host)
{
    const qdvScopedDurationLog duration("Verifier::StockSerializer::Deserialize");
    return LoadChecked(
        [&]() -> StockFile
        {
            qdVerifierBIArchive archive(stream);
            archive.staticData = host.staticData;
            archive.presentParameters = host.presentParameters;
            archive.SetProgressHandler(host.progressHandler, qdvSerialization::kLoadSteps);
            std::uint32_t mark = 0;
            if (archive.GetVersion() >= kFirstVersionWithMark)
                archive >> misc::AsLong(mark);
            if (mark == 0)
                return {qdvSerialization::LoadNamedStock(archive, false).stock, std::nullopt};
            StockFile file;
            file.stock = LoadWorkpiece(archive);
            // Nobody gets these values from here, but they must be read to reach the list behind
            // them.
            LoadParameters(archive, parameters);
            StoredPlayer noPlayer; // and no restore points
            file.simulation = LoadSimulationList(archive)(noPlayer, -1);
            return file;
        });
}
} // namespace Verifier::StockSerializer

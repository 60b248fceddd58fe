#pragma once

#include <cstdint>

/// The numbers that stand for calls in a log, for those that are in a table and for the others. They never change, and
/// none is used again.
namespace Verifier::LogCommand
{
struct Command
{
    std::int32_t number;
    const char* name;

    constexpr operator std::int32_t() const { return number; }
};

#define QD_COMMAND(command, number, ...) inline constexpr Command command{number, #command};
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#include "qdVerifierUtil/src/interface/RecordedExperiments.inc"
QD_COMMAND(EndOfLog, 12)
QD_COMMAND(OtherEndOfLog, 13)
QD_COMMAND(ActivateThreadsWithHandler, 73)
QD_COMMAND(SaveSimulation, 84)
QD_COMMAND(DeserializeSimulatedMoveList, 86)
QD_COMMAND(SetCuttingResultCallback, 87)
QD_COMMAND(SerializeCurrentStock, 91)
QD_COMMAND(SetItemDataOfScheme, 180)
QD_COMMAND(AddToScheme, 181)
QD_COMMAND(RemoveFromScheme, 182)
QD_COMMAND(ClearScheme, 183)
QD_COMMAND(SplitOffClampedChunks, 203)
QD_COMMAND(SplitOffChunksWithIds, 204)
QD_COMMAND(SerializeSplitOffTarget, 205)
QD_COMMAND(SetNailCallbacks, 220)
QD_COMMAND(MergeChunksAfterSplit, 233)
QD_COMMAND(SerializeMergeSource, 235)
QD_COMMAND(LogSystemInformation, 241)
QD_COMMAND(LoadSimulation, 271)
QD_COMMAND(DeserializeCurrentStock, 272)
QD_COMMAND(LoadStock, 310)
QD_COMMAND(SaveStock, 311)
QD_COMMAND(SaveRestorePoint, 313)
QD_COMMAND(LoadRestorePoint, 314)
QD_COMMAND(LogDebugSettings, 322)
QD_COMMAND(CreateRestorePoint, 323)
#undef QD_COMMAND
} // namespace Verifier::LogCommand

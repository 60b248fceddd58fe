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

#define QD_CALL(command, number, ...) inline constexpr Command command{number, #command};
#define QD_REPLAY QD_CALL
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#include "qdVerifierUtil/src/interface/RecordedExperiments.inc"
QD_CALL(EndOfLog, 12)
QD_CALL(OtherEndOfLog, 13)
QD_CALL(ActivateThreadsWithHandler, 73)
QD_CALL(SaveSimulation, 84)
QD_CALL(DeserializeSimulatedMoveList, 86)
QD_CALL(SetCuttingResultCallback, 87)
QD_CALL(SerializeCurrentStock, 91)
QD_CALL(SetItemDataOfScheme, 180)
QD_CALL(AddToScheme, 181)
QD_CALL(RemoveFromScheme, 182)
QD_CALL(ClearScheme, 183)
QD_CALL(SplitOffClampedChunks, 203)
QD_CALL(SplitOffChunksWithIds, 204)
QD_CALL(SerializeSplitOffTarget, 205)
QD_CALL(SetNailCallbacks, 220)
QD_CALL(MergeChunksAfterSplit, 233)
QD_CALL(SerializeMergeSource, 235)
QD_CALL(LogSystemInformation, 241)
QD_CALL(LoadSimulation, 271)
QD_CALL(DeserializeCurrentStock, 272)
QD_CALL(LoadStock, 310)
QD_CALL(SaveStock, 311)
QD_CALL(SaveRestorePoint, 313)
QD_CALL(LoadRestorePoint, 314)
QD_CALL(LogDebugSettings, 322)
QD_CALL(CreateRestorePoint, 323)
#undef QD_CALL
#undef QD_REPLAY
} // namespace Verifier::LogCommand

#pragma once

#include <cstdint>

/// The numbers that stand for calls in a log, for those that are in a table and for the others. They never change, and
/// none is used again.
namespace Verifier::LogCommand
{
enum Number : std::int32_t
{
#define QD_CALL(command, number, ...) command = number,
#define QD_REPLAY QD_CALL
#include "qdVerifierCore/src/recording/RecordedMethods.inc"
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#undef QD_CALL
#undef QD_REPLAY
    EndOfLog = 12,
    OtherEndOfLog = 13,
    ActivateThreadsWithHandler = 73,
    SaveSimulation = 84,
    DeserializeSimulatedMoveList = 86,
    SetCuttingResultCallback = 87,
    SerializeCurrentStock = 91,
    SetItemDataOfScheme = 180,
    AddToScheme = 181,
    RemoveFromScheme = 182,
    ClearScheme = 183,
    SplitOffClampedChunks = 203,
    SplitOffChunksWithIds = 204,
    SerializeSplitOffTarget = 205,
    SetNailCallbacks = 220,
    MergeChunksAfterSplit = 233,
    SerializeMergeSource = 235,
    LogSystemInformation = 241,
    LoadSimulation = 271,
    DeserializeCurrentStock = 272,
    LoadStock = 310,
    SaveStock = 311,
    SaveRestorePoint = 313,
    LoadRestorePoint = 314,
    LogDebugSettings = 322,
    CreateRestorePoint = 323,
};
} // namespace Verifier::LogCommand

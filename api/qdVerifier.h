#pragma once

#include "foundation/qdException.h"
#include "foundation/qdExport.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/qdmiscError.h"
#include "foundation/streams/qdLogger.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/NotificationHandler.h"
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"
#include "qdVerifierUtil/src/interface/qdMeshOffsetterExtInf.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdThreadHandlerInterface.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "qdVerifierUtil/src/interface/qdvIndexedAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvResettable.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "qdverifiermath/TMatrix4.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdcadcamError.h"

#include <cstdint>
#include <iosfwd>

/// The whole public interface of the verifier: a host includes this one header.
extern "C"
{
    /// An engine without a stock. The host gives it back to `FreeVerifier` and never deletes it itself.
    ///
    /// The first one loads the settings file `VerifierEngine.ini` from the folder of the program, or else from the
    /// current folder, and every `Reset` loads it again. It changes what engines do, collision checks included, so a
    /// host that opens other people's projects shouldn't run in their folders. The debugger output tells which file was
    /// read.
    QD_API qdKinetraVerifier* CreateVerifier();

    /// The engine writes its debug output to the stream, which must outlive it; a null stream changes nothing. Lines
    /// also come from the engine's own threads, where the stream must not call the engine.
    QD_API qdKinetraVerifier* CreateVerifierDebug(std::wostream* debugStream);

    QD_API void FreeVerifier(qdKinetraVerifier* verifier); ///< does nothing to engines from before a fork

    /// The version of the interface, as a hexadecimal number; needs no engine.
    QD_API std::int32_t GetVerifierVersion();

    /// The host gives it back to `FreeMeshOffsetter`.
    QD_API qdMeshOffsetterExtInf<float>* CreateMeshOffsetter();

    QD_API void FreeMeshOffsetter(qdMeshOffsetterExtInf<float>* offsetter);
}

/*
 * The calls listed in Calls.inc go straight to the held engine, and an allocation that fails on
 * the way leaves through ThrowOutOfMemory instead of as std::bad_alloc. The same list declares
 * them in the header, so the two can't drift apart. GetEngineRef and FindEngine call each other
 * until they reach an engine that is no decorator.
 */
#include "api/qdZorvexDecorator.h"

#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <new>

qdZorvexDecorator::qdZorvexDecorator(misc::qdAutoPointer<qdKinetraVerifier> engine, std::wostream* debugStream)
    : m_engine(std::move(engine))
{
    // The engine's constructor has already run, so this covers only what is written from now on;
    // without a stream the engine keeps the output it has.
    if (debugStream)
        m_engine->SetDebugOutputStream(*debugStream);
}

qdKinetraVerifier& qdZorvexDecorator::GetEngineRef()
{
    return FindEngine(*m_engine);
}

qdKinetraVerifier& qdZorvexDecorator::FindEngine(qdKinetraVerifier& partner)
{
    // The pointer form of the cast gives null for other implementations instead of throwing, and
    // that ends the recursion.
    auto* const decorator = dynamic_cast<qdZorvexDecorator*>(&partner);
    return decorator ? decorator->GetEngineRef() : partner;
}

/// Hosts know nothing of an allocation that fails, wherever that is.
#define QD_FORWARD(how, result, operation, parameters, arguments)                                                      \
    auto qdZorvexDecorator::operation parameters->result                                                               \
    try                                                                                                                \
    {                                                                                                                  \
        return m_engine->operation arguments;                                                                          \
    }                                                                                                                  \
    catch (const std::bad_alloc&)                                                                                      \
    {                                                                                                                  \
        Verifier::qdvRuntime::ThrowOutOfMemory();                                                                      \
    }
// Recorder entries lack the first argument, so AtOnce fills it; the body never uses it, and both
// kinds are forwarded alike.
#define QD_FORWARD_RECORDER(...) QD_FORWARD(AtOnce, __VA_ARGS__)
#include "qdVerifierUtil/src/interface/Calls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER

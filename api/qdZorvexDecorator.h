#pragma once

#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

/// Holds an engine for the host and forwards every call to it. Copies share the engine, which lives as long as one of
/// them.
class QD_API qdZorvexDecorator : public qdKinetraVerifier
{
public:
    /// The engine writes its debug output to the stream, if there is one, which must outlive the engine.
    qdZorvexDecorator(misc::qdAutoPointer<qdKinetraVerifier> engine, std::wostream* debugStream);

    /// The engine itself, behind any number of decorators.
    qdKinetraVerifier& GetEngineRef();

    /// What another engine can work with: the engine behind a decorator, or the host's own implementation as it is.
    static qdKinetraVerifier& FindEngine(qdKinetraVerifier& partner);

    using qdKinetraVerifier::SetMoveID;
#define QD_FORWARD(how, result, operation, parameters, arguments) auto operation parameters->result override;
#define QD_FORWARD_RECORDER(...) QD_FORWARD(AtOnce, __VA_ARGS__)
#include "qdVerifierUtil/src/interface/Calls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER

private:
    misc::qdAutoPointer<qdKinetraVerifier> m_engine;
};

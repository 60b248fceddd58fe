/*
 * Makes and frees the recorded engine; freeing ends refinement before the delete and accepts null.
 */
#include "api/qdVerifier.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "foundation/qdVerifierGlobalData.h"
qdKinetraVerifier* CreateVerifier() { return new Verifier::qdvRecordedEngine; }
void FreeVerifier(qdKinetraVerifier* v) { if (v) dynamic_cast<Verifier::qdvEngine&>(*v).EndRefinement(); delete v; }

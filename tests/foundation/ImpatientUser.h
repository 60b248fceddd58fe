#pragma once

#include "foundation/qdKinetraVerifierProgressHandler.h"

/// A user who stops everything that he is shown.
class ImpatientUser : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return true; }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t kind) override { lastOperation = kind; }

    std::int32_t lastOperation = 0;
};

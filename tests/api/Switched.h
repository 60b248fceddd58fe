#pragma once

#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

/// Switches a setting on for a while, or gives it a value.
class Switched
{
public:
    Switched(qdKinetraVerifier& engine, const char* name, const misc::qdstring& value = "1")
        : m_engine(engine), m_name(name), m_before(engine.GetDebugIniSetting(name))
    {
        engine.SetDebugIniSetting(name, value);
    }
    ~Switched() { m_engine.SetDebugIniSetting(m_name, m_before); }
    Switched(const Switched&) = delete;
    Switched& operator=(const Switched&) = delete;

private:
    qdKinetraVerifier& m_engine;
    misc::qdstring m_name;
    misc::qdstring m_before;
};

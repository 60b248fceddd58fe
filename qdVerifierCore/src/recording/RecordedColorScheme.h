/*
 * Wraps a colour scheme so that the host's changes to it reach the log of the engine. Queries are
 * just passed on. Setting, adding, removing and clearing are recorded first and then made, while
 * scaling and shifting are made first and then recorded as a clear and a series of adds.
 */
#pragma once

#include "qdVerifierCore/src/recording/Recording.h"

namespace Verifier
{
/// The colours of a draw mode, which the host changes without a call of the engine.
class qdvRecordedEngine::RecordedColorScheme final : public qdKinetraVerifierColorScheme
{
public:
    RecordedColorScheme(
        const qdvRecordedEngine& engine, VerifierUtil::WorkpieceDrawModes mode, qdKinetraVerifierColorScheme& scheme)
        : m_engine(engine), m_mode(mode), m_scheme(scheme)
    {
    }

    void GetItemData(std::int32_t index, float& value, float& red, float& green, float& blue) override
    {
        m_scheme.GetItemData(index, value, red, green, blue);
    }
    std::int32_t GetItemCount() override { return m_scheme.GetItemCount(); }

    std::uint32_t SetItemData(std::int32_t index, float value, float red, float green, float blue) override
    {
        Record({LogCommand::SetItemDataOfScheme, "SetItemData"}, index, value, red, green, blue);
        return m_scheme.SetItemData(index, value, red, green, blue);
    }
    std::uint32_t Add(float value, float red, float green, float blue) override
    {
        Record({LogCommand::AddToScheme, "Add"}, value, red, green, blue);
        return m_scheme.Add(value, red, green, blue);
    }
    void Remove(std::int32_t index) override
    {
        Record({LogCommand::RemoveFromScheme, "Remove"}, index);
        m_scheme.Remove(index);
    }
    void Clear() override
    {
        Record({LogCommand::ClearScheme, "Clear"});
        m_scheme.Clear();
    }

    void ScaleValues(float factor) override
    {
        // The scheme has to change before RecordAll, which reads the values back from it and would
        // otherwise log the old ones.
        m_scheme.ScaleValues(factor);
        RecordAll();
    }
    void ShiftValues(float offset) override
    {
        m_scheme.ShiftValues(offset);
        RecordAll();
    }

private:
    template <class... Values>
    void Record(const LogCommand::Command& call, const Values&... values) const
    {
        // The draw mode goes before the other values in every record. The Recording ends with this
        // statement, so it no longer exists when the scheme itself is changed.
        Recording(m_engine).RecordInOrder(call, m_mode, values...);
    }

    /// For changes that no command stands for. Of equal values, the last one that is added comes first.
    void RecordAll()
    {
        Record({LogCommand::ClearScheme, "Clear"});
        // Goes from last to first to keep the order of equal values: if items 0 and 1 both have
        // the value 5, item 1 is added first and item 0 then comes before it. An empty scheme
        // leaves only the clear.
        for (std::int32_t i = m_scheme.GetItemCount() - 1; i >= 0; --i)
        {
            float value = 0;
            float red = 0;
            float green = 0;
            float blue = 0;
            m_scheme.GetItemData(i, value, red, green, blue);
            Record({LogCommand::AddToScheme, "Add"}, value, red, green, blue);
        }
    }

    const qdvRecordedEngine& m_engine;
    const VerifierUtil::WorkpieceDrawModes m_mode; ///< the one for which the host first asked for the scheme
    qdKinetraVerifierColorScheme& m_scheme;
};
} // namespace Verifier

#pragma once

#include "qdVerifierCore/src/triangulation/colors/qdvColorData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"

#include <functional>
#include <optional>
#include <vector>

namespace Verifier
{
/// The colours of one draw mode, which host and engine share.
class qdvColorScheme : public qdKinetraVerifierColorScheme
{
public:
    /// The value of a last stop that colours everything above the others. It is neither scaled nor shifted.
    static constexpr float kOpenEnd = 3e38f;

    struct Stop
    {
        float value;
        qdvColorData color;
    };

    /// Makes the change that it gets, at a time when nobody uses the colours.
    using Changer = std::function<void(const std::function<void()>& change)>;

    qdvColorScheme(std::vector<Stop> stops, Changer change) : m_stops(std::move(stops)), m_change(std::move(change)) {}

    void GetItemData(std::int32_t index, float& value, float& red, float& green, float& blue) override;
    std::uint32_t SetItemData(std::int32_t index, float value, float red, float green, float blue) override;
    void ScaleValues(float factor) override;
    void ShiftValues(float offset) override;
    std::uint32_t Add(float value, float red, float green, float blue) override;
    void Remove(std::int32_t index) override;
    std::int32_t GetItemCount() override { return static_cast<std::int32_t>(m_stops.size()); }
    void Clear() override
    {
        m_change([&] { m_stops.clear(); });
    }

    const std::vector<Stop>& GetStops() const { return m_stops; }
    void SetStops(std::vector<Stop> stops); ///< of any order; tells nobody

    /// Returns the colour of the first stop whose value isn't lower. Values above all stops, and those that aren't
    /// numbers, get the last colour. Nothing without stops.
    std::optional<qdvColorData> FindColor(float value) const;

private:
    std::uint32_t Insert(float value, const qdvColorData& color);

    std::vector<Stop> m_stops; ///< ascending
    Changer m_change;
};
} // namespace Verifier

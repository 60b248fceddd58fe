/*
 * Wraps one engine for tests, with zero collision tolerances, volume tracking and a box stock, and
 * builds end mills to cut it with. Questions about volume go either to the difference since the
 * last question or to the engine's own list of removed volumes.
 */
#pragma once

#include "api/qdVerifier.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"

#include <memory>

/// A host with one engine and a box stock, as the tests need it.
class MillingHost
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Frame = MATH::Frame<float>;
    using Tool = misc::qdAutoPointer<const cadcam::qdTool>;

    static constexpr auto kMetric = measures::qdMeasurable::Units::Metric;

    explicit MillingHost(
        const Point& corner = {0, 0, 0}, const Point& oppositeCorner = {100, 60, 40}, float precision = 0.5f)
        : engine(CreateVerifier(), &FreeVerifier)
    {
        engine->SetCollisionTolerance(0);
        engine->SetRapidCollisionTolerance(0);
        engine->EnableVolumeTracking(true);
        engine->SetPrecision(precision);
        engine->SetStockCube(corner, oppositeCorner, corner, corner);
    }

    static Frame At(float x, float y, float z) { return {{x, y, z}, {}}; }

    static Tool MakeEndMill(double diameter, double fluteLength)
    {
        // The shoulder is 20 longer than the flutes and the arbor as thick as the mill:
        // MakeEndMill(10, 30) gets a shoulder of 50.
        return MakeEndMill(diameter, fluteLength, fluteLength + 20, diameter, 4, 50);
    }

    static Tool MakeEndMill(double diameter, double fluteLength, double shoulderLength, double arborDiameter,
        double arborHeight, double holderDiameter)
    {
        constexpr double kHolderHeight = 30;
        return misc::MakeAutoPointer<cadcam::qdEndMill>(diameter,
            cadcam::MakeCylinderHolder(holderDiameter, kHolderHeight, kMetric), shoulderLength, fluteLength,
            cadcam::MakeCylinderArbor(arborDiameter, arborHeight, kMetric), kMetric);
    }

    /// How much the stock has shrunk since the last question.
    float TakeFall()
    {
        // The mark starts at 0, so the first call returns the negative stock volume, about -240000
        // for the default box, and serves to set the mark. Later calls return what went in
        // between.
        const float volume = engine->GetCurrentStockVolume();
        const float fall = m_lastVolume - volume;
        m_lastVolume = volume;
        return fall;
    }

    float GetRemovedVolume() const
    {
        std::vector<float> volumes;
        engine->GetRemovedVolumes(volumes);
        // -1 tells an empty list from a removed volume of 0.
        return volumes.empty() ? -1 : volumes.back();
    }

    std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> engine;

private:
    float m_lastVolume = 0;
};

/*
 * Smooths the borders between triangles of different kinds on a surface, in place. Vertices are
 * first merged by number, then the edges between kinds link the numbers into chains of nodes, and
 * nodes that must not move are marked. Each round first works out all the moves from the same
 * places, then applies them one by one, cutting short or undoing a move that would spoil a
 * triangle. The merged places are written back to the vertices last. The settings come from
 * environment variables, and with SM unset nothing changes.
 */
#pragma once

#include "qdVerifierCore/src/rendering/VertexNumbers.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>

namespace Verifier
{
inline void SmoothBorders(Dual::Surface& surface, float spacing)
{
    using Dual::Vector;
    static const int kRounds = getenv("SM") ? atoi(getenv("SM")) : 0;
    static const float kMost = getenv("SMD") ? atof(getenv("SMD")) : 0.5f;
    if (kRounds == 0)
        return;
    VertexNumbers<Vector> numbers(surface.vertices.size());
    std::vector<std::uint32_t> of;
    // Everything below works on these numbers, so vertices that share a number move as one and no
    // gap opens between their triangles.
    for (const Vector& v : surface.vertices)
        of.push_back(numbers.Find(v, v));
    struct Node
    {
        std::vector<std::uint32_t> tris, next;
        bool isFixed = false;
    };
    std::map<std::uint32_t, Node> nodes;
    struct E
    {
        int count = 0;
        std::uint32_t tri[2];
    };
    std::map<std::pair<std::uint32_t, std::uint32_t>, E> edges;
    for (std::uint32_t t = 0; t < surface.triangles.size(); ++t)
    {
        const auto& c = surface.triangles[t].corners;
        for (int i = 0; i < 3; ++i)
        {
            auto a = of[c[i]], b = of[c[(i + 1) % 3]];
            if (a == b)
                continue;
            // The smaller number comes first in the key, so both triangles at an edge reach the
            // same entry whichever way they run along it.
            E& e = edges[std::minmax(a, b)];
            // Two triangles are kept but all are counted, so that an edge with three can be told
            // from a proper one.
            if (e.count < 2)
                e.tri[e.count] = t;
            ++e.count;
        }
    }
    for (const auto& [ab, e] : edges)
        if (e.count == 2 && surface.triangles[e.tri[0]].kind != surface.triangles[e.tri[1]].kind)
        {
            nodes[ab.first].next.push_back(ab.second);
            nodes[ab.second].next.push_back(ab.first);
        }
    for (const auto& [ab, e] : edges)
        if (e.count != 2)
            for (auto v : {ab.first, ab.second})
                if (auto n = nodes.find(v); n != nodes.end())
                    n->second.isFixed = true;
    for (std::uint32_t t = 0; t < surface.triangles.size(); ++t)
        for (auto v : surface.triangles[t].corners)
            if (auto n = nodes.find(of[v]); n != nodes.end())
                n->second.tris.push_back(t);
    std::vector<Vector>& places = numbers.vertices;
    const std::vector<Vector> old = places;
    const auto getNormal = [&](std::uint32_t t, std::uint32_t v)
    {
        if (!surface.known.empty())
            for (auto c : surface.triangles[t].corners)
                if (of[c] == v)
                    return surface.known[c].normal;
        return surface.triangles[t].normal;
    };
    static const float kAlike = getenv("SMA") ? atof(getenv("SMA")) : 0.9f;
    for (auto& [v, node] : nodes)
    {
        // Ends and junctions of borders have no single line to be drawn towards, so they stay.
        if (node.next.size() != 2)
            node.isFixed = true;
        const Vector first = getNormal(node.tris[0], v);
        // Normals that differ by more than about 26 degrees (cosine 0.9) mean a sharp edge or
        // corner, which smoothing would round off.
        for (auto t : node.tris)
            if (Dot(getNormal(t, v), first) < kAlike)
                node.isFixed = true;
    }
    if (getenv("SMX"))
        for (auto& [v, node] : nodes)
            fprintf(stderr, "node %g %g %g next %zu fixed %d\n", places[v].x, places[v].y, places[v].z, node.next.size(), node.isFixed);
    // The way from the node straight to the line through its two neighbours: with neighbours at
    // (0,0) and (2,0) and the node at (1,1) it is (0,-1).
    const auto getDeviation = [&](std::uint32_t v) -> Vector
    {
        const auto& n = nodes[v];
        if (n.next.size() != 2)
            return Vector();
        const Vector& a = places[n.next[0]];
        const Vector line = Normalized(places[n.next[1]] - a);
        const Vector way = a - places[v];
        return way - line * Dot(way, line);
    };
    static const int kWindow = getenv("SMW") ? atoi(getenv("SMW")) : 2;
    static const float kLeave = getenv("SML") ? atof(getenv("SML")) : 0.1f;
    for (int r = 0; r < kRounds; ++r)
    {
        std::vector<std::pair<std::uint32_t, Vector>> moves;
        for (auto& [v, node] : nodes)
        {
            if (node.isFixed)
                continue;
            const Vector own = getDeviation(v);
            Vector sum = own;
            float length = Length(own);
            if (length == 0)
                continue;
            for (int side = 0; side < 2; ++side)
            {
                std::uint32_t last = v, at = node.next[side];
                for (int i = 0; i < kWindow; ++i)
                {
                    const auto& n = nodes[at];
                    const Vector d = getDeviation(at);
                    sum += d;
                    length += Length(d);
                    if (n.next.size() != 2)
                        break;
                    // The comparison serves as index 0 or 1 and picks the neighbour we did not
                    // come from.
                    const auto next = n.next[n.next[0] == last];
                    last = at;
                    at = next;
                }
            }
            static const float kPlain = getenv("SMP") ? atof(getenv("SMP")) : 0;
            // Deviations that cancel out are a zigzag and get a large weight; those that agree are
            // a true curve and get none. Five alternating ones of length 1 sum to 1, so the weight
            // is 1 - 1/5 = 0.8 and the node goes 0.4 of its way.
            const float weight = std::min((1 + kPlain) * (1 - Length(sum) / length), 1.0f);
            Vector to = places[v] + own * (0.5f * weight);
            if (const float d = Length(to - old[v]); d > kMost * spacing)
                to = old[v] + (to - old[v]) * (kMost * spacing / d);
            moves.push_back({v, to});
        }
        for (auto& [v, to] : moves)
        {
            const Vector was = places[v];
            places[v] = to;
        again:
            for (auto t : nodes[v].tris)
            {
                const auto& c = surface.triangles[t].corners;
                const Vector &a = places[of[c[0]]], &b = places[of[c[1]]], &d = places[of[c[2]]];
                const Vector cross = Cross(b - a, d - a);
                // Rejects a triangle that turns too far from its normal or gets too thin, and a
                // node that leaves the old surface along the normal.
                if (Dot(cross, getNormal(t, v)) < 0.3f * Length(cross) || Length(cross) < 1e-3f * spacing * spacing ||
                    std::abs(Dot(places[v] - old[v], getNormal(t, v))) > kLeave * spacing)
                {
                    static const bool kHalf = getenv("SMH") != nullptr;
                    // With SMH the step is halved and all triangles are tried again: 0.5 of the
                    // spacing may shrink to 0.016, after which the node goes back to where it was.
                    if (kHalf && places[v] != was && Length(places[v] - was) > 0.02f * spacing)
                    {
                        places[v] = (places[v] + was) / 2;
                        goto again;
                    }
                    places[v] = was;
                    if (getenv("SMX") && r == kRounds - 1)
                        fprintf(stderr, "stuck %g %g %g: cross %g turn %g leave %g\n", was.x, was.y, was.z, Length(cross), Dot(cross, getNormal(t, v)) / Length(cross), Dot(to - old[v], getNormal(t, v)) / spacing);
                    break;
                }
            }
        }
    }
    for (std::size_t i = 0; i < of.size(); ++i)
        surface.vertices[i] = places[of[i]];
}
} // namespace Verifier

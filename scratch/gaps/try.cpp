// try OUTDIR [DUMP...]: pictures with the lines that CHOOSE finds (env ALL=1: all strokes)
#include CHOOSE
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <chrono>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
using namespace Verifier;
// These values come straight from the dump. Stroke lengths stay as read and are divided by
// shortest only when gathered for a choice. far is set once the narrow sight gives no sure choice.
struct Piece { geom::TAlignedBox3<float> box, space; float shortest; PictureEdges::Strokes strokes; bool far = false; };
struct V4 { double x, y, z; };
int main(int n, char** w)
{
    const PictureEdges edges; const bool all = std::getenv("ALL");
    double spent = 0;
    std::string lastJob; std::vector<PictureEdges::Strokes> chosen, dropped;
    for (int a = 2; a < n; ++a)
    {
        // For out/part-2.bin the name is part-2 and the job is part. A name without a dash is its
        // own job, since substr then takes the whole of it.
        std::string name = w[a]; name = name.substr(name.rfind('/') + 1); name = name.substr(0, name.rfind('.'));
        const std::string job = name.substr(0, name.rfind('-'));
        FILE* f = std::fopen(w[a], "rb"); if (!f) continue;
        double m[16], p[16]; int v[4], solid, count;
        if (!std::fread(m, 8, 16, f) || !std::fread(p, 8, 16, f) || !std::fread(v, 4, 4, f) || !std::fread(&solid, 4, 1, f) || !std::fread(&count, 4, 1, f)) continue;
        const int W = v[2], H = v[3];
        std::vector<unsigned char> pixels(3 * W * H); std::vector<float> depth(W * H);
        if (!std::fread(pixels.data(), 1, pixels.size(), f) || !std::fread(depth.data(), 4, depth.size(), f)) continue;
        // Dumps of one job share their chosen strokes, so the pieces are read only when the job
        // changes. Views of a job have to follow each other in the arguments, or the choice is
        // made again.
        if (job != lastJob)
        {
            std::vector<Piece> pieces(count);
            for (Piece& q : pieces) { int k = 0; std::size_t r = std::fread(&q.box, sizeof q.box, 1, f) + std::fread(&q.space, sizeof q.space, 1, f) + std::fread(&q.shortest, 4, 1, f) + std::fread(&k, 4, 1, f); q.strokes.resize(k); r = std::fread(q.strokes.data(), sizeof(PictureEdges::Stroke), k, f); }
            const auto start = std::chrono::steady_clock::now();
            const auto sightOf = [&](const Piece& a, const Piece& b) -> std::optional<geom::TAlignedBox3<float>> {
                // With shortest values 0.5 and 1 and a least sharpness of 0.5, the reach is 1 /
                // 0.5 = 2, halved to 1 while the piece is not far. Only the far flag of the first
                // piece counts, so widening one piece leaves the choices for the others alone.
                const float longest = std::max(a.shortest, b.shortest) / edges.GetLeastSharpness();
                const auto sight = a.box.Grown(a.far ? longest : longest / 2);
                return sight.Overlaps(b.box) && b.space.Overlaps(a.space) ? std::optional(sight) : std::nullopt; };
            const auto choose = [&](const Piece& piece) {
                PictureEdges::Strokes strokes; std::size_t first = 0;
                for (const Piece& other : pieces)
                {
                    const auto sight = sightOf(piece, other); if (!sight) continue;
                    // The piece's own strokes go in whole, as one unbroken run that starts at
                    // first, because Choose is told just that start and the run's length. Strokes
                    // of neighbours must also touch the sight.
                    const bool same = &other == &piece; if (same) first = strokes.size();
                    for (const auto& [edge, length, sharpness, faces, colors] : other.strokes)
                        if (same || sight->Overlaps({Minimum(edge[0], edge[1]), Maximum(edge[0], edge[1])}))
                            strokes.push_back({edge, length / other.shortest, sharpness, faces, colors});
                }
                return edges.Choose(strokes, first, piece.strokes.size(), *sightOf(piece, piece)); };
            chosen.clear(), dropped.clear();
            int farCount = 0;
            for (Piece& q : pieces)
            {
                
                // far has to be set before the second call, because sightOf reads it to double the
                // reach. The second answer is kept whether it is sure or not.
                auto c = choose(q); if (!c.isSure) q.far = true, ++farCount, c = choose(q);
                chosen.push_back(std::move(c.strokes));
                if (all) dropped.push_back(q.strokes);
            }
            const double t = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(); spent += t;
            if (std::getenv("TELL")) std::printf("%s %.1f ms %zu pieces, %d far\n", job.c_str(), t * 1000, pieces.size(), farCount);
            lastJob = job;
        }
        std::fclose(f);
        const auto place = [&](const PictureEdges::Point& q) {
            double e[4], c[4]; for (int i = 0; i < 4; ++i) e[i] = m[i] * q.x + m[4 + i] * q.y + m[8 + i] * q.z + m[12 + i];
            for (int i = 0; i < 4; ++i) c[i] = p[i] * e[0] + p[4 + i] * e[1] + p[8 + i] * e[2] + p[12 + i] * e[3];
            return V4{(c[0] / c[3] + 1) / 2 * W, (c[1] / c[3] + 1) / 2 * H, (c[2] / c[3] + 1) / 2}; };
        // eye direction of an orthographic view, in the model
        const PictureEdges::Point eye{float(m[2]), float(m[6]), float(m[10])};
        // With ALL set this runs for 1 and then 0, so the red strokes are painted first and the
        // chosen ones cover them in black.
        for (int red = all; red >= 0; --red)
        for (const auto& strokes : red ? dropped : chosen)
            for (const auto& s : strokes)
            {
                if (solid && std::min(Dot(s.faces[0], eye), Dot(s.faces[1], eye)) <= -0.1f) continue;
                const V4 a = place(s.edge[0]), b = place(s.edge[1]);
                // One step per pixel along the longer axis: 10.4 by 3 pixels takes 11 steps. The
                // minimum of 1 keeps t from dividing by zero when a stroke is seen end on.
                const int steps = std::max(1.0, std::ceil(std::max(std::abs(a.x - b.x), std::abs(a.y - b.y))));
                for (int i = 0; i <= steps; ++i)
                {
                    const double t = double(i) / steps; const int x = std::floor(a.x + (b.x - a.x) * t), y = std::floor(a.y + (b.y - a.y) * t);
                    // The bounds must be tested before the depth buffer is indexed. The small
                    // margin keeps strokes that lie right on a surface from being hidden by it.
                    if (x < 0 || y < 0 || x >= W || y >= H || a.z + (b.z - a.z) * t > depth[y * W + x] + 1e-7) continue;
                    for (int k = 0; k < 3; ++k) pixels[3 * (y * W + x) + k] = red && k == 0 ? 255 : 0;
                }
            }
        stbi_flip_vertically_on_write(1);
        stbi_write_png_compression_level = 1;
        stbi_write_png((std::string(w[1]) + "/" + name + ".png").c_str(), W, H, 3, pixels.data(), 3 * W);
    }
    std::fprintf(stderr, "chosen in %.3f s\n", spent);
}

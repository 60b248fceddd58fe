// at DUMP CX,CY,CZ,EXTENT,TILT,TURN PX PY [R]: triangles in front at and around that pixel
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>
// Read from the dump as raw bytes, 18 floats a triangle, so the order of the fields is the file
// format.
struct V { float p[3], n[3]; }; struct T { V v[3]; };
int main(int c, char** w)
{
    float m[6]; sscanf(w[2], "%f,%f,%f,%f,%f,%f", m, m+1, m+2, m+3, m+4, m+5); float px = atof(w[3]), py = atof(w[4]), r = c > 5 ? atof(w[5]) : 3;
    std::FILE* f = std::fopen(w[1], "rb"); std::vector<T> all; T t; while (std::fread(&t, sizeof t, 1, f) == 1) all.push_back(t);
    // Pixels per unit: the extent fills the height of 948, so an extent of 10 gives 94.8.
    const float a = m[5] * M_PI / 180, b = m[4] * M_PI / 180, k = 948 / m[3];
    // Turns around z, then tilts around x. Rows count downwards, hence the minus; the depth grows
    // towards the viewer.
    auto proj = [&](const float* p, float* o) { float x = p[0]-m[0], y = p[1]-m[1], z = p[2]-m[2]; float X = x*cos(a)-y*sin(a), Y = x*sin(a)+y*cos(a); float Y2 = Y*cos(b)-z*sin(b), Z2 = Y*sin(b)+z*cos(b); o[0] = 632+X*k; o[1] = 474-Y2*k; o[2] = Z2; };
    struct H { float z; int i; float d; }; std::vector<H> hits;
    // Samples every half pixel, 13 by 13 of them for the default radius of 3. The projected
    // corners are computed at the first sample and used again by the others.
    std::vector<int> chosen; for (float dy = -r; dy <= r; dy += 0.5f) for (float dx = -r; dx <= r; dx += 0.5f) { float best = -1e9; int at = -1; static std::vector<std::vector<float>> q; if (q.empty()) for (auto& t : all) { std::vector<float> o(9); for (int i = 0; i < 3; ++i) proj(t.v[i].p, &o[3*i]); q.push_back(o); }
        // Solves for the shares s and u of the second and third corner; all three must be at least
        // 0 for a hit. Triangles seen edge on have no area d to divide by. The largest
        // interpolated depth is in front.
        float X = px+dx, Y = py+dy; for (std::size_t i = 0; i < q.size(); ++i) { auto& o = q[i]; float d = (o[3]-o[0])*(o[7]-o[1])-(o[6]-o[0])*(o[4]-o[1]); if (std::abs(d) < 1e-9) continue; float s = ((X-o[0])*(o[7]-o[1])-(o[6]-o[0])*(Y-o[1]))/d, u = ((o[3]-o[0])*(Y-o[1])-(X-o[0])*(o[4]-o[1]))/d; if (s < 0 || u < 0 || s+u > 1) continue; float z = o[2]+s*(o[5]-o[2])+u*(o[8]-o[2]); if (z > best) best = z, at = i; }
        if (at >= 0 && std::find(chosen.begin(), chosen.end(), at) == chosen.end()) chosen.push_back(at); }
    // The cross product of two sides is twice the area long, and its direction follows the order
    // of the corners, unlike the stored normals printed as light.
    for (int i : chosen) { auto& t = all[i]; float c[3], u[3], v[3]; for (int k = 0; k < 3; ++k) u[k] = t.v[1].p[k]-t.v[0].p[k], v[k] = t.v[2].p[k]-t.v[0].p[k]; c[0]=u[1]*v[2]-u[2]*v[1]; c[1]=u[2]*v[0]-u[0]*v[2]; c[2]=u[0]*v[1]-u[1]*v[0]; float l = std::sqrt(c[0]*c[0]+c[1]*c[1]+c[2]*c[2]); std::printf("triangle %d, area %.4f, normal %.3f %.3f %.3f\n", i, l/2, c[0]/l, c[1]/l, c[2]/l); for (auto& v : t.v) { float o[3]; proj(v.p, o); std::printf("   %.4f %.4f %.4f  light %.3f %.3f %.3f  pixel %.1f %.1f\n", v.p[0], v.p[1], v.p[2], v.n[0], v.n[1], v.n[2], o[0], o[1]); } }
}

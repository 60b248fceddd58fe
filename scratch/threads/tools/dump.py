import sys
p='qdVerifierCore/src/rendering/OpenGLOutput.cpp'
s='#include <cstdio>\n#include <cstdlib>\n#include <string>\n'+open(p).read()
k="    FindCorners(picture, color, isSolid, kSmoothWidth"
assert k in s
s=s.replace(k,'''    if (const char* save = getenv("SAVE"))
    {
        static bool isSaved = false;
        const View view = GetCurrentView();
        if (!isSaved)
        {
            isSaved = true;
            FILE* f = fopen(save, "wb");
            const auto write = [f](const auto& v) { fwrite(&v, sizeof v, 1, f); };
            write(isSolid);
            write(picture.pieces.size());
            for (const StockPicture::Piece& piece : picture.pieces)
            {
                write(piece.box);
                write(piece.triangles->size());
                fwrite(piece.triangles->data(), sizeof(Picture::value_type), piece.triangles->size(), f);
                write(piece.edges->size());
                fwrite(piece.edges->data(), sizeof(PictureEdges::Stroke), piece.edges->size(), f);
            }
            fclose(f);
        }
        FILE* f = fopen((std::string(save) + ".views").c_str(), "ab");
        fwrite(&view.model, sizeof view.model, 1, f), fwrite(&view.projection, sizeof view.projection, 1, f);
        fclose(f);
    }
'''+k)
open(p,'w').write(s)

// crops OUT COLS X Y W H ZOOM FILES...
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <vector>
#include <cstdlib>
// The number of rows is rounded up: 7 files in 3 columns take 3 rows. The sheet starts out black,
// and gaps, files that do not load and places beyond a picture stay so.
int main(int n,char**a){int C=atoi(a[2]),X=atoi(a[3]),Y=atoi(a[4]),W=atoi(a[5]),H=atoi(a[6]);int Z=atoi(a[7]);int f=n-8,R=(f+C-1)/C,ow=C*(W*Z+6),oh=R*(H*Z+6);std::vector<unsigned char>o(3*ow*oh);
for(int i=0;i<f;++i){int w,h,c;auto*p=stbi_load(a[8+i],&w,&h,&c,3);if(!p)continue;int ox=i%C*(W*Z+6),oy=i/C*(H*Z+6);for(int y=0;y<H*Z;++y)for(int x=0;x<W*Z;++x)for(int k=0;k<3;++k){int sx=X+x/Z,sy=Y+y/Z;if(sx<w&&sy<h)o[3*((oy+y)*ow+ox+x)+k]=p[3*(sy*w+sx)+k];}free(p);}
stbi_write_png(a[1],ow,oh,3,o.data(),3*ow);}

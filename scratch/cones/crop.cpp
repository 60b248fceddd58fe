// crop IN OUT X Y W H: enlarges a part to 1200 wide
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <vector>
#include <cstdlib>
int main(int n,char**a){int w,h,c;auto*p=stbi_load(a[1],&w,&h,&c,3);int X=atoi(a[3]),Y=atoi(a[4]),W=atoi(a[5]),H=atoi(a[6]);double f=1200./W;int oh=H*f;std::vector<unsigned char>o(1200*oh*3);for(int y=0;y<oh;++y)for(int x=0;x<1200;++x)for(int k=0;k<3;++k){int sx=X+x/f,sy=Y+y/f;o[3*(y*1200+x)+k]=sx<w&&sy<h?p[3*(sy*w+sx)+k]:0;}stbi_write_png(a[2],1200,oh,3,o.data(),3600);}

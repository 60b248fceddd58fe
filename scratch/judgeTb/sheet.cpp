// sheet OUT.png COLUMNS DIV IN...: pictures made smaller, side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
// Each output pixel is the mean of a block of d x d, and the cells are laid out for pictures of
// 1264 x 948: with d at 4 they are 316 x 237. A picture that doesn't load leaves its cell white.
int main(int n,char**a){int c=atoi(a[2]),d=atoi(a[3]),k=n-4,rows=(k+c-1)/c,w=1264/d,h=948/d,W=c*w,H=rows*h;std::vector<unsigned char>o(3*W*H,255);for(int i=0;i<k;++i){int iw,ih,z;auto*p=stbi_load(a[4+i],&iw,&ih,&z,3);if(!p)continue;for(int y=0;y<h;++y)for(int x=0;x<w;++x)for(int q=0;q<3;++q){int s=0;for(int v=0;v<d;++v)for(int u=0;u<d;++u)s+=p[3*((y*d+v)*iw+x*d+u)+q];o[3*((i/c*h+y)*W+i%c*w+x)+q]=s/d/d;}stbi_image_free(p);}stbi_write_png(a[1],W,H,3,o.data(),3*W);}

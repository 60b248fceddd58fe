/*
 * Finds thin lines that fade or vanish when a multisampled picture is resolved, without needing a
 * window. It draws short black lines five pixels apart at chosen fractions of a pixel, blits them
 * into a plain framebuffer and reads one strip across them. Lines that leave too little darkness
 * there are printed with their position. The first argument sets the samples of the pbuffer; a
 * second one, whatever it says, draws into a renderbuffer of 4 samples instead.
 */
#define GL_GLEXT_PROTOTYPES
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#include <cstdio>
#include <cstdlib>
#include <cmath>
#include <vector>
int main(int c,char**v){ const int samples = c>1?atoi(v[1]):4; constexpr int W=1264,H=948;
 auto d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
 const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8, EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_SAMPLE_BUFFERS, samples>0, EGL_SAMPLES, samples, EGL_NONE};
 const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE}; EGLConfig cf; EGLint n=0;
 // The API must be bound before the context is created, as eglCreateContext makes one for the API
 // bound at that time.
 eglInitialize(d,0,0); eglBindAPI(EGL_OPENGL_API); eglChooseConfig(d,wanted,&cf,1,&n); printf("configs %d\n",n);
 auto x=eglCreateContext(d,cf,EGL_NO_CONTEXT,nullptr); auto s=eglCreatePbufferSurface(d,cf,size); eglMakeCurrent(d,s,s,x);
 GLint sm=0; glGetIntegerv(GL_SAMPLES,&sm); printf("%s, %s, samples %d multisample %d\n",glGetString(GL_RENDERER),glGetString(GL_VERSION),sm,glIsEnabled(GL_MULTISAMPLE));
 // One unit is one pixel, so the fraction of a coordinate is the place within a pixel, with 0.5 at
 // its centre.
 glMatrixMode(GL_PROJECTION); glLoadIdentity(); glOrtho(0,W,0,H,-1,1);
 // Without this, the one pixel wide column read below would be padded to 4 bytes per row, and
 // row[3*j] would miss its pixel.
 std::vector<unsigned char> p(3*W*H); glPixelStorei(GL_PACK_ALIGNMENT,1);

 GLuint fb,rb,mfb,mrb; glGenFramebuffers(1,&fb); glGenRenderbuffers(1,&rb); glBindFramebuffer(GL_FRAMEBUFFER,fb); glBindRenderbuffer(GL_RENDERBUFFER,rb); glRenderbufferStorage(GL_RENDERBUFFER,GL_RGBA8,W,H); glFramebufferRenderbuffer(GL_FRAMEBUFFER,GL_COLOR_ATTACHMENT0,GL_RENDERBUFFER,rb);
 const int own = c>2; GLuint src=0; if(own){ glGenFramebuffers(1,&mfb); glGenRenderbuffers(1,&mrb); glBindFramebuffer(GL_FRAMEBUFFER,mfb); glBindRenderbuffer(GL_RENDERBUFFER,mrb); glRenderbufferStorageMultisample(GL_RENDERBUFFER,4,GL_RGBA8,W,H); glFramebufferRenderbuffer(GL_FRAMEBUFFER,GL_COLOR_ATTACHMENT0,GL_RENDERBUFFER,mrb); src=mfb; }
 glBindFramebuffer(GL_FRAMEBUFFER,src);

 std::vector<unsigned char> row(3*W);
 for (int horizontal : {0,1}) for (float frac : {.0625f,.3125f,.5625f,.625f,.75f,.9375f}) { printf("%s frac %g lost at: ", horizontal?"level":"upright", frac);
   // The previous round left fb bound for reading and drawing; this sets both back to the source.
   // Both ends, 900 and 1200, keep k+2 inside the picture.
   glBindFramebuffer(GL_FRAMEBUFFER,src); glClearColor(1,1,1,1); glClear(GL_COLOR_BUFFER_BIT); glColor3f(0,0,0); const int end=horizontal?900:1200;
   glBegin(GL_LINES); for (int k=5;k<end;k+=5) { const float X=k+frac; if(!horizontal) glVertex2f(X,305.22f),glVertex2f(X,325.22f); else glVertex2f(305.22f,X),glVertex2f(325.22f,X);} glEnd();
   // Blitting resolves the samples, for which both rectangles must have the same size.
   glBindFramebuffer(GL_DRAW_FRAMEBUFFER,fb); glBlitFramebuffer(0,0,W,H,0,0,W,H,GL_COLOR_BUFFER_BIT,GL_NEAREST); glBindFramebuffer(GL_READ_FRAMEBUFFER,fb);
   if(horizontal) glReadPixels(310,0,1,H,GL_RGB,GL_UNSIGNED_BYTE,row.data()); else glReadPixels(0,310,W,1,GL_RGB,GL_UNSIGNED_BYTE,row.data());
   // A fully black pixel adds 255. One with three of four samples covered adds about 191, so a
   // line that leaves no more than that is listed.
   for (int k=5;k<end;k+=5) { int sum=0; for(int j=k-2;j<k+3;j++) sum+=255-row[3*j]; if(sum<200) printf("%d:%d ",k,sum); } printf("\n"); }
 }

// The graphics chip, for the files of this folder and the painter of screens. What is kept on it can be made again
// from tables at any time: a phone takes it away in the background.
#pragma once
#include <GLES3/gl3.h>

#include "engine/picture/draw.h"

namespace M {

struct Gpu {
  static bool Ready();      // makes the context when it is first needed; false: there is none to be had
  static int Generation();  // counts up when everything on the chip was lost
  static void Forget();     // tests lose the context on purpose
  static GLuint Program(const char* name, const std::string& vertex,
                        const std::string& fragment);  // Error: the compiler's
  static void Show(const struct Surface&);             // in the window, if there is one
};

struct OnChip : Counted {  // something with a name that GL gave
  GLuint name = 0;
  int generation = Gpu::Generation();
  void (*free)(GLuint) = nullptr;
  OnChip(GLuint name, void (*free)(GLuint)) : name(name), free(free) {}
  ~OnChip() override {
    if (name && generation == Gpu::Generation()) free(name);
  }
  bool Lives() const { return generation == Gpu::Generation(); }
};
Ptr<OnChip> NewBuffer(), NewTexture(), NewVertexArray(), NewFramebuffer(), NewRenderbuffer();

struct Samples : Counted {  // four a pixel, or as many as the driver has
  const int width, height;
  const Ptr<OnChip> color = NewRenderbuffer(), depth = NewRenderbuffer(), framebuffer = NewFramebuffer();
  Samples(int width, int height);
};
struct Surface : Counted {  // drawn into with these samples, then read as a texture
  const int width, height;
  // Without samples of its own it keeps only its pixels: pictures are filmed one after the other.
  Surface(int width, int height, Ptr<Samples> own = nullptr);
  void Begin() const;    // from here on everything is drawn here
  void Resolve() const;  // the samples become pixels
  void ResolveInto(GLuint framebuffer) const;
  GLuint Texture() const { return texture->name; }
  GLuint Framebuffer() const { return single->name; }
  bool Lives() const { return texture->Lives(); }

 private:
  GLuint Many() const;
  Ptr<Samples> own;
  Ptr<OnChip> texture = NewTexture(), single = NewFramebuffer();
};

Surface& TheScreen();              // of the device's size
GLuint TextureOf(const Picture&);  // brought to the chip when it has changed
Surface& SurfaceOf(Picture&);      // of a picture that a camera draws into
std::string WritePng(int width, int height, std::span<const uint8_t> rgba);
std::vector<uint8_t> ReadPng(std::string_view png, int& width, int& height);  // Error: no picture

}

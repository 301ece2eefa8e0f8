/*
 * Keeps a picture's pixels as bytes, as a texture on the chip or as a surface a camera draws on,
 * and turns PNG files into pictures and back. Writing only fills the bytes and marks them changed;
 * the next request for the texture uploads them, and later ones get the same texture until
 * something is written again. A living surface goes before the bytes, both in reading and as
 * texture. Rows run from the lowest up throughout, as OpenGL has them, so the PNG functions turn
 * the image over.
 */
#include <png.h>

#include <cmath>
#include <cstring>

#include "engine/app/resources.h"
#include "engine/picture/camera.h"
#include "engine/picture/gpu.h"
#include "engine/ui/draw.h"

namespace M {

struct Pixels : Counted {  // what a picture is made of: written by code or read from a file, or drawn by a camera
  // Four bytes a pixel, alpha not multiplied in. It may be empty or too short for the picture's
  // size: whoever reads it fills a copy up with zeros, which is transparent black.
  std::vector<uint8_t> rgba;
  Ptr<OnChip> texture;
  Ptr<Surface> surface;
  bool changed = true;
};

namespace {

Pixels& PixelsOf(const Picture& picture) {
  Ptr<Counted>& pixels = picture.pixels;
  // Made on first need, even through a const picture, so a picture never written can still be
  // read. The cast below holds only while nothing but Pixels is put here.
  if (!pixels) pixels = Make<Pixels>();
  return static_cast<Pixels&>(*pixels);
}

}

Ptr<Picture> Picture::New(int width, int height) {
  auto picture = Make<Picture>();
  picture->width = width;
  picture->height = height;
  return picture;
}

List<Vec4> Picture::Read() const {
  Pixels& pixels = PixelsOf(*this);
  std::vector<uint8_t> read = pixels.rgba;
  read.resize(size_t(width) * height * 4);
  if (pixels.surface && pixels.surface->Lives()) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, pixels.surface->Framebuffer());
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, read.data());
  }
  List<Vec4> colors;
  colors.reserve(read.size() / 4);
  for (size_t i = 0; i < read.size(); i += 4)
    colors.push_back(Vec4(read[i], read[i + 1], read[i + 2], read[i + 3]) / 255.0f);
  return colors;
}

void Picture::Write(std::span<const Vec4> colors) {
  Pixels& pixels = PixelsOf(*this);
  pixels.rgba.resize(size_t(width) * height * 4);
  // Surplus colors are dropped, and with too few the remaining pixels keep what they had. A
  // channel of 0.5 becomes 127.5 and is rounded to 128; 1.2 is held at 255.
  for (size_t i = 0; i < colors.size() && i * 4 < pixels.rgba.size(); ++i)
    for (int c = 0; c < 4; ++c)
      pixels.rgba[i * 4 + c] = static_cast<uint8_t>(std::lround(glm::clamp(colors[i][c], 0.0f, 1.0f) * 255));
  pixels.changed = true;
}

bool IsFilmed(const Picture& picture) {
  const Pixels& pixels = PixelsOf(picture);
  return pixels.surface && pixels.surface->Lives();
}

GLuint TextureOf(const Picture& picture) {
  Pixels& pixels = PixelsOf(picture);
  if (pixels.surface && pixels.surface->Lives()) return pixels.surface->Texture();
  if (pixels.texture && pixels.texture->Lives() && !pixels.changed) return pixels.texture->name;
  if (!pixels.texture || !pixels.texture->Lives()) pixels.texture = NewTexture();
  std::vector<uint8_t> shown = pixels.rgba;  // multiplied with its alpha, like everything that screens are painted with
  shown.resize(size_t(picture.width) * picture.height * 4);
  // Red 200 with alpha 128 becomes 25600 / 255, so 100. Alpha itself must stay as it is, since
  // each of the three colors needs it.
  for (size_t i = 0; i < shown.size(); i += 4)
    for (int c = 0; c < 3; ++c) shown[i + c] = static_cast<uint8_t>(shown[i + c] * shown[i + 3] / 255);
  glBindTexture(GL_TEXTURE_2D, pixels.texture->name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, picture.width, picture.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, shown.data());
  glGenerateMipmap(GL_TEXTURE_2D);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  pixels.changed = false;
  return pixels.texture->name;
}

Surface& SurfaceOf(Picture& picture) {
  Pixels& pixels = PixelsOf(picture);
  // A picture that changed its size gets a new surface, and what was drawn on the old one is lost
  // to it. Don't keep the reference beyond the next call.
  if (!pixels.surface || !pixels.surface->Lives() || pixels.surface->width != picture.width ||
      pixels.surface->height != picture.height)
    pixels.surface = Make<Surface>(picture.width, picture.height);
  return *pixels.surface;
}

// ---------------------------------------------------------------- files

std::string WritePng(int width, int height, std::span<const uint8_t> rgba) {  // the first row is the lowest
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  image.format = PNG_FORMAT_RGBA;
  image.width = width;
  image.height = height;
  image.flags = PNG_IMAGE_FLAG_FAST;
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::string file(size, '\0');
  // The negative row length tells libpng that the buffer begins with the bottom row. `size` goes
  // in as the upper bound and comes back as the bytes really written, hence the cut below.
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, rgba.data(), -width * 4, nullptr))
    throw Error(image.message);
  file.resize(size);
  return file;
}

std::vector<uint8_t> ReadPng(std::string_view png, int& width, int& height) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, png.data(), png.size())) throw Error(image.message);
  // Set between the two calls: the first fills in the file's own format, and this asks for
  // conversion. A gray image of 2 by 2 thus needs 16 bytes, not 4.
  image.format = PNG_FORMAT_RGBA;
  width = static_cast<int>(image.width);
  height = static_cast<int>(image.height);
  std::vector<uint8_t> rgba(PNG_IMAGE_SIZE(image));
  if (!png_image_finish_read(&image, nullptr, rgba.data(), -width * 4, nullptr)) throw Error(image.message);
  return rgba;
}

Ptr<Picture> ReadPicture(std::string_view png) {
  auto picture = Make<Picture>();
  PixelsOf(*picture).rgba = ReadPng(png, picture->width, picture->height);
  return picture;
}

// Where there is no file, a sprite of that name serves: data may run ahead of art.
template <> Ptr<Picture> Resources::Load<Picture>(std::string_view path) {
  static auto& loaded = *new Dict<std::string, Ptr<Picture>>;
  Ptr<Picture>& picture = loaded[std::string(path)];
  if (picture) return picture;
  if (auto file = Resources::Text(path)) {
    // Assigned only once reading succeeded: a broken file leaves null in the cache, so the next
    // call tries again, and no sprite steps in for it.
    Quietly("Picture", [&] { picture = ReadPicture(*file); });
  } else if (auto size = Sprites::Size(path)) {
    picture = Picture::New(static_cast<int>(size->x), static_cast<int>(size->y));
    picture->sprite = path;
  }
  return picture;
}

}

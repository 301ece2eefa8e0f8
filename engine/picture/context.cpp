/*
 * Opens the connection to the graphics chip and owns what is drawn into. OpenPicture notes what is
 * wanted; the first Gpu::Ready makes a window through SDL, or a context without any surface
 * through EGL. Drawing goes into a Surface's samples, which are resolved into its texture or
 * straight into the window by Gpu::Show. All of it shares one Context, whose generation goes up
 * when the things on the chip are lost, and needs Gpu::Ready to have succeeded before any other
 * call to the chip.
 */
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <SDL.h>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/picture/gpu.h"
#include "engine/ui/paint/sprites.h"

namespace M {

namespace {

struct Context {
  // Neither `made` nor `failed`: not tried yet. At most one of them is set by Gpu::Ready.
  bool wantsWindow = false, made = false, failed = false;
  std::optional<bool> takesSamples;  // the window does, without a copy between; none: not tried yet
  int generation = 1;
  Vec2 size{0};
  SDL_Window* window = nullptr;
  SDL_GLContext ofWindow = nullptr;
  EGLDisplay display = EGL_NO_DISPLAY;
  EGLContext alone = EGL_NO_CONTEXT;
  Ptr<Surface> screen;
};
Context& TheContext() {
  // Never destroyed, so nothing in it is released at exit, when the graphics library may already
  // be gone.
  static Context& context = *new Context;
  return context;
}

constexpr int frame = 40;  // the window's own, above it

SDL_Rect FreeRoom(Vec2 otherwise) {  // what panels leave of the display
  SDL_Rect room{};
  const bool isKnown = SDL_GetDisplayUsableBounds(0, &room) == 0;
  if (std::string_view(SDL_GetCurrentVideoDriver()) == "wayland") room.h -= frame;  // it tells of no panel
  if (isKnown && room.w > 0 && room.h > frame) return room;
  // The frame is added here because MakeWindow takes it off again: with no known display the
  // window gets its full size.
  return {0, 0, static_cast<int>(otherwise.x), static_cast<int>(otherwise.y) + frame};
}

void ShowIcon(SDL_Window* window) {
  const Sprite* sprite = Sprite::Named("app");
  if (!sprite) return;
  // Always 128 pixels wide: a sprite 64 wide is drawn at a scale of 2.
  Bitmap icon = sprite->Draw(Vec2(128 / sprite->size.x), 0, 0);
  std::vector<uint8_t> rows;  // from above, and colours that aren't multiplied with their alpha
  for (int y = icon.height - 1; y >= 0; --y)
    for (int i = 0; i < icon.width * 4; ++i) {
      const uint8_t* pixel = &icon.rgba[(size_t(y) * icon.width + i / 4) * 4];
      // A red of 64 at alpha 128 becomes 64 * 255 / 128 = 127. Where alpha is 0 the colour stays
      // as it is, since there is nothing to divide by.
      rows.push_back(i % 4 == 3 || !pixel[3] ? pixel[i % 4] : std::min(pixel[i % 4] * 255 / pixel[3], 255));
    }
  // The surface only points into `rows`, which must outlive it; SDL copies the icon for the
  // window.
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(rows.data(), icon.width, icon.height, 32, icon.width * 4,
                                                            SDL_PIXELFORMAT_RGBA32);
  SDL_SetWindowIcon(window, surface);
  SDL_FreeSurface(surface);
}

void MakeWindow(Context& context) {
  const SDL_Rect room = FreeRoom(context.size);  // as large as it allows, with the same proportions
  // Never enlarges. A wanted 1080 by 1920 in a room of 1920 by 1080 is scaled by (1080 - 40) /
  // 1920, to 585 by 1040.
  const Vec2 size =
      glm::round(context.size * std::min({1.0f, room.w / context.size.x, (room.h - frame) / context.size.y}));
  const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
  const std::string player = App::Setting("player").value_or("");  // one more beside the first: at the right edge
  const int x = room.x + (room.w - width) / (player.empty() ? 2 : 1), y = room.y + (room.h - frame - height) / 2;
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  // SDL reads these when it makes the window and the context, so they have to be set before both.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  for (auto part : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE, SDL_GL_ALPHA_SIZE})
    SDL_GL_SetAttribute(part, 8);  // as what is drawn into
  context.window = SDL_CreateWindow(("Honeytide" + (player.empty() ? "" : ": " + player)).c_str(), x, y, width, height,
                                    SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
  context.ofWindow = context.window ? SDL_GL_CreateContext(context.window) : nullptr;
  if (!context.ofWindow) throw Error(std::string("no window to draw in: ") + SDL_GetError());
  ShowIcon(context.window);
  SDL_GL_SetSwapInterval(1);
  int wide = 0, high = 0;
  // Asked for in pixels, which on a dense display are more than the window's own units.
  SDL_GL_GetDrawableSize(context.window, &wide, &high);
  Device::SetResolution(Vec2(wide, high));
}

void MakeAlone(Context& context) {  // in software, on a machine without a screen
  auto getDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
  if (getDisplay) context.display = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
  if (context.display == EGL_NO_DISPLAY || !eglInitialize(context.display, nullptr, nullptr))
    throw Error("no graphics here");
  eglBindAPI(EGL_OPENGL_ES_API);
  // A surface type of 0 accepts any configuration; left out, EGL would insist on one that can draw
  // to windows.
  const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0, EGL_NONE};
  const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
  EGLConfig config = nullptr;
  EGLint count = 0;
  eglChooseConfig(context.display, wanted, &config, 1, &count);
  context.alone = eglCreateContext(context.display, count ? config : nullptr, EGL_NO_CONTEXT, version);
  // Current without a surface, so there is no default framebuffer: everything has to be drawn into
  // one of our own.
  if (context.alone == EGL_NO_CONTEXT ||
      !eglMakeCurrent(context.display, EGL_NO_SURFACE, EGL_NO_SURFACE, context.alone))
    throw Error("no graphics without a window");
}

}

// With a window, failure shows here at once as an Error; without one, nothing is opened until
// somebody calls Gpu::Ready. Clearing `failed` allows another try after a failure.
void OpenPicture(Vec2 size, bool window) {
  TheContext().size = size;
  TheContext().wantsWindow = window;
  TheContext().failed = false;
  if (window && !Gpu::Ready())
    throw Error("the graphics driver has no OpenGL ES 3: LIBGL_ALWAYS_SOFTWARE=1 ./run draws without it");
}

void ClosePicture() {
  Context& context = TheContext();
  // Let go while the context still exists, so that its names can still be deleted there.
  context.screen = nullptr;
  ++context.generation;
  if (context.ofWindow) SDL_GL_DeleteContext(context.ofWindow);
  if (context.window) SDL_DestroyWindow(context.window);
  if (context.alone != EGL_NO_CONTEXT) {
    eglMakeCurrent(context.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(context.display, context.alone);
  }
  // All back to the start except the generation. If that began at 1 again, names from an earlier
  // context could pass for living ones.
  context = {.generation = context.generation};
}

// Tries once and remembers the outcome, so a machine without graphics isn't asked again in every
// frame. An Error from either way of opening ends in Quietly and becomes false.
bool Gpu::Ready() {
  Context& context = TheContext();
  if (context.made || context.failed) return context.made;
  context.failed = !Quietly("Picture", [&] {
    if (context.wantsWindow)
      MakeWindow(context);
    else
      MakeAlone(context);
  });
  return context.made = !context.failed;
}
int Gpu::Generation() { return TheContext().generation; }
// For a context whose contents are gone. The generation rises before the screen is let go, the
// other way round than in ClosePicture, where the names still belong to a living context.
void Gpu::Forget() {
  ++TheContext().generation;
  TheContext().screen = nullptr;
}

namespace {

// The first call is a trial: the blit is made, and the error it leaves decides for all later
// frames until ClosePicture. False means that the caller must copy by way of the texture.
bool ResolvesStraight(Context& context, const Surface& screen) {
  const bool isTried = context.takesSamples.has_value();
  if (isTried && !*context.takesSamples) return false;
  // Takes away an older error, which would otherwise be blamed on the blit.
  if (!isTried) (void)glGetError();
  screen.ResolveInto(0);
  if (!isTried) context.takesSamples = glGetError() == GL_NO_ERROR;
  return *context.takesSamples;
}

}

void Gpu::Show(const Surface& screen) {
  Context& context = TheContext();
  if (!context.window) return screen.Resolve();
  int width = 0, height = 0;
  SDL_GL_GetDrawableSize(context.window, &width, &height);
  // Samples can't be stretched while they are resolved, so the straight way is tried only when the
  // sizes match.
  if (width != screen.width || height != screen.height || !ResolvesStraight(context, screen)) {
    screen.Resolve();
    // Resolve has left the samples bound for both reading and drawing, so both are set anew.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Framebuffer());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, screen.width, screen.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_LINEAR);
  }
  SDL_GL_SwapWindow(context.window);
}

// Made again when the resolution changes or its names are lost, so a caller should ask each frame
// and not keep the reference. It has samples of its own and stays out of the list in
// Surface::Many.
Surface& TheScreen() {
  Ptr<Surface>& screen = TheContext().screen;
  const int width = std::max(1, static_cast<int>(Device::Screen().x)),
            height = std::max(1, static_cast<int>(Device::Screen().y));
  if (!screen || !screen->Lives() || screen->width != width || screen->height != height)
    screen = Make<Surface>(width, height, Make<Samples>(width, height));
  return *screen;
}

GLuint Gpu::Program(const char* name, const std::string& vertex, const std::string& fragment) {
  // Shaders and programs are asked in the same way, only by different functions. The driver's log,
  // cut to what fits, goes into the Error.
  auto check = [name](GLuint made, GLenum what, auto ask, auto getLog) {
    GLint good = 0;
    ask(made, what, &good);
    if (good) return;
    char why[2000] = "";
    getLog(made, sizeof why, nullptr, why);
    throw Error(std::string("shader ") + name + ": " + why);
  };
  GLuint program = glCreateProgram();
  for (auto& [type, source] : {std::pair(GL_VERTEX_SHADER, &vertex), std::pair(GL_FRAGMENT_SHADER, &fragment)}) {
    GLuint shader = glCreateShader(type);
    const char* text = source->c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    check(shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog);
    glAttachShader(program, shader);
    // Only marked for deletion: an attached shader stays until the program lets go of it.
    glDeleteShader(shader);
  }
  glLinkProgram(program);
  check(program, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog);
  return program;
}

// ---------------------------------------------------------------- things on the chip

namespace {

// The two functions are template arguments, so the lambda needs no capture to know how its name is
// removed.
template <auto make, auto remove> Ptr<OnChip> New() {
  GLuint name = 0;
  make(1, &name);
  return Make<OnChip>(name, [](GLuint name) { remove(1, &name); });
}

}

Ptr<OnChip> NewBuffer() { return New<glGenBuffers, glDeleteBuffers>(); }
Ptr<OnChip> NewTexture() { return New<glGenTextures, glDeleteTextures>(); }
Ptr<OnChip> NewVertexArray() { return New<glGenVertexArrays, glDeleteVertexArrays>(); }
Ptr<OnChip> NewFramebuffer() { return New<glGenFramebuffers, glDeleteFramebuffers>(); }
Ptr<OnChip> NewRenderbuffer() { return New<glGenRenderbuffers, glDeleteRenderbuffers>(); }

Samples::Samples(int width, int height) : width(width), height(height) {
  GLint samples = 0;
  glGetIntegerv(GL_MAX_SAMPLES, &samples);
  // Four at most, even if the chip offers 8 or 16. Colour and depth must get the same number, or
  // the framebuffer isn't complete.
  samples = std::min(samples, 4);
  glBindRenderbuffer(GL_RENDERBUFFER, color->name);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_RGBA8, width, height);
  glBindRenderbuffer(GL_RENDERBUFFER, depth->name);
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, GL_DEPTH24_STENCIL8, width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer->name);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, color->name);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depth->name);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) throw Error("nothing to draw into");
}

Surface::Surface(int width, int height, Ptr<Samples> own) : width(width), height(height), own(std::move(own)) {
  glBindTexture(GL_TEXTURE_2D, texture->name);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
  // Without this the texture would expect smaller levels, which it doesn't have, and couldn't be
  // sampled.
  for (auto side : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER}) glTexParameteri(GL_TEXTURE_2D, side, GL_LINEAR);
  for (auto side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T}) glTexParameteri(GL_TEXTURE_2D, side, GL_CLAMP_TO_EDGE);
  glBindFramebuffer(GL_FRAMEBUFFER, single->name);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->name, 0);
}

// Surfaces without their own samples share them with others of the same size. What is drawn into
// one must therefore be resolved before another of that size begins, or before four other sizes
// push the samples out.
GLuint Surface::Many() const {
  constexpr size_t sizes = 4;  // more than a page shows at once
  if (own) return own->framebuffer->name;
  static auto& latest = *new List<Ptr<Samples>>;
  // Samples from a lost context would still fit by size, so they go first.
  std::erase_if(latest, [](auto& one) { return !one->framebuffer->Lives(); });
  const auto fits = [&](auto& one) { return one->width == width && one->height == height; };
  auto found = std::find_if(latest.begin(), latest.end(), fits);
  if (found == latest.end()) {
    // The list is kept with the latest used in front, so the last is the one unused for longest.
    if (latest.size() == sizes) latest.pop_back();
    found = latest.insert(latest.end(), Make<Samples>(width, height));
  }
  // Brings the found one to the front and keeps the order of the rest: A, B, C with C found
  // becomes C, A, B.
  std::rotate(latest.begin(), found, found + 1);
  return latest[0]->framebuffer->name;
}

// Clears nothing: shared samples still hold what was drawn there last.
void Surface::Begin() const {
  glBindFramebuffer(GL_FRAMEBUFFER, Many());
  glViewport(0, 0, width, height);
}
void Surface::ResolveInto(GLuint framebuffer) const {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, Many());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
  // Resolving samples demands equal rectangles, and only colour is carried over; depth stays
  // behind.
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}
void Surface::Resolve() const {
  ResolveInto(single->name);
  // Binds the samples again, so that drawing can go on after a resolve in between.
  glBindFramebuffer(GL_FRAMEBUFFER, Many());
}

}

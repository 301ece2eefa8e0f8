/*
 * Collects triangles in one list and draws them together from a single buffer. Add queues, Flush
 * draws, and Begin sets the matrix and the depth mode for what follows. Since Flush reads matrix,
 * mode and texture at the moment of drawing, whatever changes one of them has to flush first.
 */
#include "engine/ui/paint/brush.h"

#include <glm/gtc/type_ptr.hpp>

#include "engine/picture/gpu.h"

namespace M {

namespace {

constexpr const char* vertex = R"(#version 300 es
layout(location = 0) in vec3 aPos; layout(location = 1) in vec2 aUv; layout(location = 2) in vec4 aColor;
uniform mat4 uView;
out vec2 vUv; out vec4 vColor;
void main() { vUv = aUv; vColor = aColor; gl_Position = uView * vec4(aPos, 1.0); })";

constexpr const char* fragment = R"(#version 300 es
precision mediump float;
uniform sampler2D uTexture;
in highp vec2 vUv; in vec4 vColor;
out vec4 color;
void main() { color = texture(uTexture, vUv) * vColor; })";

struct Tools {
  int generation = 0;
  GLuint program = 0;
  GLint view = 0;
  Ptr<OnChip> array, buffer;
  glm::mat4 toScreen{1};
  bool inWorld = false;
  uint32_t texture = 0;
  std::vector<Dab> dabs;
};

Tools& TheTools() {
  static Tools& tools = *new Tools;
  // A new generation replaces everything at once: the chip's objects are made again, and the
  // matrix and what was queued are dropped.
  if (tools.generation == Gpu::Generation()) return tools;
  tools = {.generation = Gpu::Generation()};
  tools.program = Gpu::Program("paint", vertex, fragment);
  tools.view = glGetUniformLocation(tools.program, "uView");
  tools.array = NewVertexArray();
  tools.buffer = NewBuffer();
  glBindVertexArray(tools.array->name);
  glBindBuffer(GL_ARRAY_BUFFER, tools.buffer->name);
  auto part = [](GLuint location, int count, GLenum type, size_t offset) {
    glEnableVertexAttribArray(location);
    // Bytes are normalised, so 255 arrives in the shader as 1; the pointer refers to the buffer
    // bound above.
    glVertexAttribPointer(location, count, type, type != GL_FLOAT, sizeof(Dab), reinterpret_cast<void*>(offset));
  };
  part(0, 3, GL_FLOAT, offsetof(Dab, pos));
  part(1, 2, GL_FLOAT, offsetof(Dab, uv));
  part(2, 4, GL_UNSIGNED_BYTE, offsetof(Dab, color));
  return tools;
}

}

void Brush::Begin(const glm::mat4& toScreen, bool inWorld) {
  Flush();
  TheTools().toScreen = toScreen;
  TheTools().inWorld = inWorld;
}

void Brush::Add(uint32_t texture, std::span<const Dab> polygon) {
  if (polygon.size() < 3) return;
  Tools& tools = TheTools();
  if (tools.texture != texture) Flush();
  tools.texture = texture;
  // A fan from corner 0: a quad becomes 0 1 2 and 0 2 3, which covers the right area only if the
  // polygon is convex.
  for (size_t i = 2; i < polygon.size(); ++i)
    for (size_t corner : {size_t(0), i - 1, i}) tools.dabs.push_back(polygon[corner]);
}

void Brush::Flush() {
  Tools& tools = TheTools();
  if (tools.dabs.empty()) return;
  if (tools.inWorld)
    glEnable(GL_DEPTH_TEST);
  else
    glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  // No depth is written, so see-through areas don't hide what is drawn behind them later.
  glDepthMask(GL_FALSE);
  glEnable(GL_BLEND);
  // Fits colours already multiplied with their alpha, as Easel::Paint makes them.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glUseProgram(tools.program);
  glUniformMatrix4fv(tools.view, 1, GL_FALSE, glm::value_ptr(tools.toScreen));
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, tools.texture);
  glBindVertexArray(tools.array->name);
  glBindBuffer(GL_ARRAY_BUFFER, tools.buffer->name);
  glBufferData(GL_ARRAY_BUFFER, tools.dabs.size() * sizeof(Dab), tools.dabs.data(), GL_STREAM_DRAW);
  glDrawArrays(GL_TRIANGLES, 0, static_cast<GLsizei>(tools.dabs.size()));
  glDepthMask(GL_TRUE);
  tools.dabs.clear();
}

}

// One shader for everything in the world: light and ink of the look, poses, dissolving.
#pragma once
#include "engine/picture/gpu.h"

namespace M {

constexpr const char* worldVertex = R"(#version 300 es
precision highp float; precision highp int;
layout(location = 0) in vec3 aPos;
layout(location = 1) in vec4 aNormal;    // w: shines by itself
layout(location = 2) in vec4 aHull;      // w: carries ink
layout(location = 3) in vec4 aColor;
layout(location = 4) in uint aJoint;
layout(location = 5) in vec4 iX; layout(location = 6) in vec4 iY; layout(location = 7) in vec4 iZ;   // rows, to the world
layout(location = 8) in vec4 iTint;
layout(location = 9) in vec4 iMore;      // first texel of its pose or -1, how much of it is there, sways, ink
uniform mat4 uView; uniform float uInk, uTime; uniform vec3 uEye;
uniform highp sampler2D uPoses;
out vec3 vNormal, vAt; out vec4 vColor; out float vGlow, vHas; flat out float vWhole;

vec4 Texel(int i) { return texelFetch(uPoses, ivec2(i % 1020, i / 1020), 0); }

void main() {
  vec3 at = aPos, normal = aNormal.xyz, hull = aHull.xyz;
  if (iMore.x >= 0.0) {
    int first = int(iMore.x) + int(aJoint) * 3;
    vec4 x = Texel(first), y = Texel(first + 1), z = Texel(first + 2);
    at = vec3(dot(x, vec4(at, 1.0)), dot(y, vec4(at, 1.0)), dot(z, vec4(at, 1.0)));
    normal = vec3(dot(x.xyz, normal), dot(y.xyz, normal), dot(z.xyz, normal));
    hull = vec3(dot(x.xyz, hull), dot(y.xyz, hull), dot(z.xyz, hull));
  }
  vAt = at;
  at = vec3(dot(iX, vec4(at, 1.0)), dot(iY, vec4(at, 1.0)), dot(iZ, vec4(at, 1.0)));
  normal = normalize(vec3(dot(iX.xyz, normal), dot(iY.xyz, normal), dot(iZ.xyz, normal)));
  hull = normalize(vec3(dot(iX.xyz, hull), dot(iY.xyz, hull), dot(iZ.xyz, hull)) + 1e-6);
  at.x += iMore.z * sin(uTime * 1.7 + at.x * 0.6 + at.z * 0.4) * max(aPos.y, 0.0);
  vNormal = normal; vColor = aColor * iTint; vGlow = aNormal.w; vHas = aHull.w; vWhole = iMore.y;
  gl_Position = uView * vec4(at + (hull - uEye * 0.7) * uInk * iMore.w * aHull.w, 1.0);
  if (uInk > 0.0 && aHull.w < 0.5) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
})";

constexpr const char* worldFragment = R"(#version 300 es
precision highp float;
uniform vec3 uSun, uEye, uSunColor, uShade, uBounce, uRim, uInkColor, uK; uniform float uInk;
in vec3 vNormal, vAt; in vec4 vColor; in float vGlow, vHas; flat in float vWhole;
out vec4 color;

float Grain(vec3 p) { return fract(sin(dot(floor(p * 9.0), vec3(12.99, 78.23, 37.72))) * 43758.5); }

void main() {
  float left = 1.0;
  if (vWhole < 1.0) {
    left = vWhole - Grain(vAt) * 0.999;
    if (left < 0.0) discard;
  }
  if (uInk > 0.0) { color = vec4(uInkColor, vColor.a); return; }
  vec3 n = normalize(vNormal);
  float sun = smoothstep(uK.x, uK.y, dot(n, uSun));
  float edge = clamp(1.0 - dot(n, uEye), 0.0, 1.0);
  float rim = edge * edge * edge * max(n.y, 0.0) * uK.z * vHas;
  vec3 light = mix(uShade, uSunColor, sun) + uBounce * max(-n.y, 0.0);
  color = vec4(mix(vColor.rgb * light + uRim * rim, vColor.rgb, vGlow), vColor.a);
  if (left < 0.08) color.rgb = vec3(1.0, 0.85, 0.5);
})";

}

// One source for everything in the world; what a thing doesn't need is left out by switches, so that it costs nothing:
// INK the second pass, FADES dissolving, WIND plants, LAMPS point lights, GLASS what is seen through.
#pragma once

namespace M {

// Takes a corner from its joint to the thing, to the world and to the screen. Joint 2 of a pose
// beginning at texel 6 reads texels 12 to 14. vAt is kept before the step into the world, so the
// pattern of dissolving sticks to a moving thing. Wind comes before lamps and ink, so both follow
// the bent place. A push p counts 4p(1-p): nothing at 0 and 1, most at 0.5. With ink, corners that
// carry none go to 2, 2, 2, outside the screen. iUpright changes depth alone, multiplied by w
// because the chip divides by it afterwards.
constexpr const char* worldVertex = R"(
precision highp float; precision highp int;
layout(location = 0) in vec3 aPos;
layout(location = 1) in vec4 aNormal;    // w: shines by itself
layout(location = 2) in vec4 aHull;      // w: carries ink
layout(location = 3) in vec4 aColor;
layout(location = 4) in uint aJoint;
layout(location = 5) in vec4 iX; layout(location = 6) in vec4 iY; layout(location = 7) in vec4 iZ;   // rows, to the world
layout(location = 8) in vec4 iTint;
layout(location = 9) in vec4 iMore;      // first texel of its pose or -1, how much of it is there, how high it is
                                         // (or, of glass: only adds light), ink
layout(location = 10) in vec2 aUv;
layout(location = 11) in float iUpright; // how much nearer, for each unit of height, it counts as it's hidden
uniform mat4 uView; uniform vec3 uEye;
uniform highp sampler2D uPoses;
out vec3 vNormal, vAt, vLamp; out vec4 vColor; out float vGlow, vHas; flat out vec2 vMore;

vec4 Texel(int i) { return texelFetch(uPoses, ivec2(i % 1020, i / 1020), 0); }

#ifdef WIND
uniform float uTime; uniform int uPushes, uMasses;
uniform vec4 uPush[8], uMass[16]; uniform float uPushed[8];
vec3 Bent(vec3 at, float high) {         // the higher above its root, the further
  vec3 bent = at;
  bent.x += 0.04 * sin(uTime * 1.7 + at.x * 0.6 + at.z * 0.4) * high;
  for (int i = 0; i < uPushes; ++i) {    // grows and eases off again, or plants would snap back
    vec3 away = at - uPush[i].xyz;
    float near = max(0.0, 1.0 - length(away) / uPush[i].w), push = clamp(uPushed[i], 0.0, 1.0);
    bent.xz += normalize(away.xz + 1e-4) * near * 4.0 * push * (1.0 - push) * high * 0.6;
  }
  for (int i = 0; i < uMasses; ++i) {
    vec3 away = at - uMass[i].xyz;
    float near = max(0.0, 1.0 - length(away) / uMass[i].w);
    bent.xz += normalize(away.xz + 1e-4) * near * high * 0.4;
    bent.y -= near * high * 0.6;
  }
  return bent;
}
#endif

#ifdef LAMPS
uniform int uLamps; uniform vec4 uLampAt[4], uLampColor[4];
vec3 Lit(vec3 at, vec3 normal) {
  vec3 light = vec3(0.0);
  for (int i = 0; i < uLamps; ++i) {
    vec3 to = uLampAt[i].xyz - at;
    float near = max(0.0, 1.0 - length(to) / uLampAt[i].w);
    light += uLampColor[i].rgb * near * near * (0.4 + 0.6 * max(dot(normalize(to), normal), 0.0));
  }
  return light;
}
#endif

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
#ifdef WIND
  at = Bent(at, max(aPos.y * length(iY.xyz), 0.0));
#endif
  vNormal = normal; vColor = aColor * iTint; vGlow = aNormal.w; vHas = aHull.w; vMore = iMore.yz;
  vLamp = vec3(0.0);
#ifdef LAMPS
  vLamp = Lit(at, normal);
#endif
#ifdef GLASS
  vColor.a *= 1.0 - aUv.y;               // bands round areas fade towards the top
#endif
#ifdef INK
  hull = normalize(vec3(dot(iX.xyz, hull), dot(iY.xyz, hull), dot(iZ.xyz, hull)) + 1e-6);
  at += (hull - uEye * 0.7) * iMore.w * aHull.w;
#endif
  gl_Position = uView * vec4(at, 1.0);
  if (iUpright > 0.0) {
    vec4 hidden = uView * vec4(at + uEye * iUpright * at.y, 1.0);
    gl_Position.z = hidden.z / hidden.w * gl_Position.w;
  }
#ifdef INK
  if (aHull.w < 0.5) gl_Position = vec4(2.0, 2.0, 2.0, 1.0);
#endif
})";

constexpr const char* worldFragment = R"(
precision highp float;
uniform vec3 uSun, uEye, uSunColor, uShade, uBounce, uRim, uInkColor, uK;
in vec3 vNormal, vAt, vLamp; in vec4 vColor; in float vGlow, vHas; flat in vec2 vMore;
out vec4 color;

void main() {
#ifdef FADES
  float grain = fract(sin(dot(floor(vAt * 7.0), vec3(12.99, 78.23, 37.72))) * 43758.5);
  float left = vMore.x * 1.15 - clamp(vAt.y / vMore.y, 0.001, 1.0) - grain * 0.15;   // it goes from head to foot
  if (left <= 0.0) discard;
#endif
#ifdef INK
  color = vec4(uInkColor, vColor.a);
#ifdef FADES
  if (left < 0.16 && vMore.x < 1.0) color.rgb = vec3(1.0, 0.75, 0.4);                // one looks into it
#endif
#else
  vec3 n = normalize(vNormal);
  float sun = smoothstep(uK.x, uK.y, dot(n, uSun));
  float edge = clamp(1.0 - dot(n, uEye), 0.0, 1.0);
  float rim = edge * edge * edge * max(n.y, 0.0) * uK.z * vHas;
  vec3 light = mix(uShade, uSunColor, sun) + uBounce * max(-n.y, 0.0) + vLamp;
#ifdef GLASS
  float shines = max(vGlow, vMore.y);
#else
  float shines = vGlow;
#endif
  color = vec4(mix(vColor.rgb * light + uRim * rim, vColor.rgb, shines), vColor.a);
#ifdef FADES
  if (left < 0.06 && vMore.x < 1.0) color.rgb = vec3(1.0, 0.88, 0.6);
#endif
#ifdef GLASS
  color = vec4(color.rgb * color.a, color.a * (1.0 - vMore.y));
#endif
#endif
})";

}

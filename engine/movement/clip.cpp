/*
 * Turns rows of written motions into clips and samples them at a time. Get builds a clip once per
 * name, with a full pose for each key, and At blends the two keys around the wanted time through
 * Blend.
 */
#include "engine/movement/clip.h"

#include <algorithm>

namespace M {

namespace {

namespace json = boost::json;

struct ClipRow {
  float length = 0;
  bool loop = false;
  List<json::value> calls;  // [time, "Method"]
  List<json::value> keys;   // [time, {"joint": [x, y, z], "joint.move": [x, y, z], "joint.size": [x, y, z]}]
  FIELDS(ClipRow, length, loop, calls, keys)
};

void Write(Pose& pose, std::string_view joint, const json::value& written) {
  // "arm.move" splits into the joint "arm" and what to set; without a dot the value is the turn.
  const size_t dot = joint.find('.');
  const std::string_view what = dot == joint.npos ? "" : joint.substr(dot);
  const size_t number = static_cast<size_t>(JointNumber(joint.substr(0, dot)));
  if (pose.size() <= number) pose.resize(number + 1);
  JointTurn& turned = pose[number];
  FromJson(what == ".move" ? turned.move : what == ".size" ? turned.size : turned.turn, written);
}

Ptr<const Clip> Build(const ClipRow& row) {
  auto clip = Make<Clip>();
  clip->length = row.length;
  clip->loop = row.loop;
  for (const json::value& call : row.calls)
    clip->calls.emplace_back(call.at(0).to_number<float>(), call.at(1).as_string().c_str());
  Pose pose;  // a joint that a key leaves out stays as it was
  for (const json::value& key : row.keys) {
    for (auto& [joint, turn] : key.at(1).as_object()) Write(pose, joint, turn);
    clip->keys.emplace_back(key.at(0).to_number<float>(), pose);
  }
  // At relies on there being at least one key.
  if (clip->keys.empty()) throw Error("a motion without keys");
  // Joints first named by a later key are at rest in the earlier ones.
  for (auto& key : clip->keys) key.second.resize(pose.size());
  return clip;
}

}

Ptr<const Clip> Clip::Get(const std::string& name) {
  static const auto& rows = *new auto(ReadRows<ClipRow>("motion"));
  static auto& clips = *new std::unordered_map<std::string, Ptr<const Clip>>;
  auto [place, isNew] = clips.try_emplace(name);
  // A failed name stays in the map as null, so it is tried only once.
  if (isNew)
    Quietly("Clip", [&] {
      if (!rows.Has(name)) throw Error("no motion " + name);
      place->second = Build(rows.At(name));
    });
  return place->second;
}

void Clip::At(float time, Pose& pose) const {
  time = loop && length > 0 ? std::fmod(time, length) : std::min(time, length);
  // Keys must be in ascending order of time.
  auto after = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key.first > time; });
  const auto& before = after == keys.begin() ? *after : *(after - 1);
  const bool atEnd = after == keys.end();
  // A loop blends its last key back into its first: with length 2 and a last key at 1.5, time 1.75
  // is halfway.
  const auto& next = !atEnd ? *after : loop ? keys.front() : before;
  const float from = before.first, to = atEnd ? length : next.first;
  pose = next.second;
  Blend(before.second, pose, to > from ? std::clamp((time - from) / (to - from), 0.0f, 1.0f) : 0);
}

void Blend(const Pose& from, Pose& to, float share) {
  // Joints missing on either side count as at rest.
  to.resize(std::max(from.size(), to.size()));
  for (size_t i = 0; i < to.size(); ++i) {
    const JointTurn rest, &start = i < from.size() ? from[i] : rest;
    to[i].turn = glm::mix(start.turn, to[i].turn, share);
    to[i].move = glm::mix(start.move, to[i].move, share);
    to[i].size = glm::mix(start.size, to[i].size, share);
  }
}

}

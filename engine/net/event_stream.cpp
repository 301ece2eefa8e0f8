/*
 * Turns a long HTTP answer into events on the main thread. The network thread feeds bytes to an
 * EventReader, which keeps unfinished lines between calls, and every finished event is posted with
 * the stream's id. The id is looked up on arrival, so events for a closed stream go nowhere.
 */
#include "engine/net/wire.h"

namespace M {

namespace {

// Cuts the text of a stream into events: lines "event: name" and "data: text", ended by an empty line.
class EventReader {
 public:
  template <class F> void Read(std::string_view bytes, F&& onEvent) {
    for (char c : bytes) {
      // "\r\n" is one line end, even when the two bytes come in different reads.
      const bool sameEnd = c == '\n' && before == '\r';
      before = c;
      if (sameEnd) continue;
      if (c != '\n' && c != '\r') {
        line += c;
      } else if (!line.empty()) {
        TakeLine();
        line.clear();
      } else {
        // An event without data is not told, but its name is forgotten all the same.
        if (data) onEvent(name, *data);
        name.clear();
        data.reset();
      }
    }
  }

 private:
  void TakeLine() {
    // Without a colon the whole line is the field and the value is empty.
    const size_t colon = std::min(line.find(':'), line.size());
    std::string_view field = std::string_view(line).substr(0, colon), value = std::string_view(line).substr(colon);
    if (value.starts_with(':')) value.remove_prefix(1);
    if (value.starts_with(' ')) value.remove_prefix(1);
    if (field == "event") name = value;
    // Several data lines make one text: "data: a" and "data: b" give a and b with a line break
    // between.
    if (field == "data") data = data ? *data + "\n" + std::string(value) : std::string(value);
  }
  std::string line, name;
  std::optional<std::string> data;
  char before = 0;
};

std::unordered_map<uint64_t, EventStream*>& OpenStreams() {  // main thread only
  static auto& open = *new std::unordered_map<uint64_t, EventStream*>;
  return open;
}
Ptr<EventStream> StreamOf(uint64_t id) {
  auto found = OpenStreams().find(id);
  return found == OpenStreams().end() ? nullptr : found->second;
}

}

Ptr<EventStream> EventStream::Open(Request request) {
  request.headers["Accept"] = "text/event-stream";
  auto reader = std::make_shared<EventReader>();
  auto take = [reader](uint64_t id, std::string_view bytes) {
    reader->Read(bytes, [id](const std::string& name, const std::string& data) {
      Post([id, name, data] {
        if (auto stream = StreamOf(id)) stream->onEvent(name, data);
      });
    });
  };
  auto done = [](uint64_t id, Reply reply) {
    Post([id, reply = std::move(reply)] {
      auto stream = StreamOf(id);
      if (!stream) return;
      // Removed before the listener hears of it, so a Close from there aborts nothing.
      OpenStreams().erase(id);
      stream->id = 0;
      stream->onEnd(reply);
    });
  };
  auto stream = Make<EventStream>();
  stream->id = Wire::Start({.request = std::move(request), .done = done, .take = take});
  OpenStreams().emplace(stream->id, stream.Get());
  return stream;
}

void EventStream::Close() {
  if (OpenStreams().erase(id)) Wire::Abort(id);
  id = 0;
}

}

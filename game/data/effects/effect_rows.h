// Gathers the effects of one source from rows of the sheets. What is missing or broken is logged once and costs only
// itself: a character without its other effects could not even walk.
#pragma once
#include "game/data/effects/effect_values.h"

class EffectRows {
 public:
  const std::string source;
  EffectDataMap map;
  explicit EffectRows(std::string source) : source(std::move(source)) {}

  void Add(const std::string& effect);
  void Add(const std::string& effect, float value);  // which a table beside it has
  void Add(EffectValueData effect, float times);
  void AddSetEffects(const List<KeyValueData>& rows);  // the others mean something else
  void AddByLevel(const List<KeyValueData>& effects, const List<List<float>>& values, int level);
  void Original(const std::string& type, float value);
  void AddMonster(const std::string& key);  // what its row makes of it

  template <class Row, class F> void Of(const std::string& key, F add) {  // gets the row of that key
    Try(key, [&] {
      const Ptr<Row> row = Row::GetDataWithoutError(key);
      if (!row) throw Error("no row of " + std::string(TypeName<Row>()));
      add(*row);
    });
  }
  void Try(const std::string& key, const std::function<void()>& add);
};

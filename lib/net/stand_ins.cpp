#include "lib/net/stand_ins.h"

namespace M {

StandIns& TheStandIns() {
  static StandIns& all = *new StandIns;
  return all;
}

}

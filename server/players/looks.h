// How players look. What can be chosen stands in the sheet: the rows of a part, in their order.
#pragma once
#include "engine/base/value.h"

namespace server {

class Luck;
class Sheets;

using Look = M::Dict<std::string, int>;  // GENDER and other parts, each a choice

Look DrawLook(Luck&, const Sheets&);
void CheckLook(const Look&, const Sheets&);  // refuses what nobody can choose

}
